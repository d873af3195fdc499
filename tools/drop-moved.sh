#!/usr/bin/env bash
# tools/drop-moved.sh PRESET: drops what would stop the next build.
cd "$(dirname "$0")/.."
cache=build/$1/CMakeCache.txt
home=$(sed -n 's/^CMAKE_HOME_DIRECTORY:INTERNAL=//p' "$cache" 2>/dev/null) || exit 0
# A build that came along when the project's folder was copied or moved: all in it names the old place.
[ "$home" -ef . ] || exec rm -r "build/$1"
# One whose compiler, its tools or a library went when the system was upgraded.
sed -nE 's/^[^/]+:(FILEPATH|STRING)=\//\//p' "$cache" | xargs -d '\n' ls >/dev/null 2>&1 || exec rm -r "build/$1"
# A precompiled header is older than a system header that an update has exchanged. Packages keep their files' times.
find "build/$1" -name '*.pch' | while read -r made; do
    [ -z "$(find /usr/include /usr/lib/llvm-* -cnewer "$made" -print -quit)" ] || rm "$made"
done
