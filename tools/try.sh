#!/usr/bin/env bash
# Quick turns, without sanitizers.
#   tools/try.sh FOLDER [FILTER]     builds and runs the tests of tests/FOLDER, or those that the filter names
#   tools/try.sh --compile FILE...   only compiles these sources
#   tools/try.sh --build TARGET...   only builds
set -euo pipefail
cd "$(dirname "$0")/.."
preset=${PRESET:-dev}
built=build/$preset

# Says only what went wrong.
build() {
    ninja -C "$built" -j"${JOBS:-$(nproc)}" -k 4 --quiet "$@" 2>&1 |
        sed -E '/^(ninja: (Entering|no work)|-- |\/.*\/tools\/cached.sh |: && )/d'
}

tools/drop-moved.sh "$preset"
[ "$built/build.ninja" -nt CMakePresets.json ] || cmake --preset "$preset" >/dev/null
case $1 in
--compile)
    shift
    build $(realpath -s "$@" | sed 's/$/^/')
    ;;
--build)
    shift
    build "$@"
    ;;
*)
    folder=${1#tests/}
    folder=${folder%/}
    program=test_${folder//\//_}
    build "$program"
    exec tools/as-test.sh "$built/tests/$program" --gtest_brief=1 --gtest_filter="${2:-*}" "${@:3}"
    ;;
esac
