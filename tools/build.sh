#!/usr/bin/env bash
# tools/build.sh PRESET TARGET...: installs what is missing, configures, and builds.
set -euo pipefail
cd "$(dirname "$0")/.."
tools/setup.sh

preset=$1
shift
tools/drop-moved.sh "$preset"
log=$(cmake --preset "$preset" 2>&1) || { echo "$log" >&2; exit 1; }
cmake --build --preset "$preset" --target "$@"
