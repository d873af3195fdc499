#!/usr/bin/env bash
# Installs the Debian packages the project needs; says and does nothing when all are there.
set -euo pipefail
cd "$(dirname "$0")"

needs=$(paste -sd, packages.txt)
dpkg-checkbuilddeps -d "$needs" /dev/null 2>/dev/null && exit # where the command is missing, packages are, too

as_root=()
if [ "$(id -u)" -ne 0 ]; then
    command -v sudo >/dev/null || { echo "Packages are missing. As root, run $PWD/setup.sh" >&2; exit 1; }
    as_root=(sudo)
fi
echo "Installing what is missing…"
"${as_root[@]}" apt-get update -qq
"${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get satisfy -y -qq --no-install-recommends "$needs" >/dev/null
