#!/usr/bin/env bash
# tools/drop-moved.sh PRESET: drops a build that came along when the project's folder was copied or moved, since all in
# it names the old place.
cd "$(dirname "$0")/.."
home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "build/$1/CMakeCache.txt" 2>/dev/null) || exit 0
[ "$home" -ef . ] || rm -r "build/$1"
