#!/usr/bin/env bash
# Starts the development server and the game built by ./run. With --check the game plays itself, in a fresh world.
set -euo pipefail
cd "$(dirname "$0")/.."
root=$PWD
built=$root/build/release
java=$(echo /usr/lib/jvm/java-17-openjdk-*/bin/java)

check=
world=$root/build/world # players, certificates, and the device's own files
if [ "${1:-}" = --check ]; then
    check=yes
    world=$(mktemp -d)
    export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy
fi
mkdir -p "$world/certs" "$world/device"

server=
game=
end() {
    for process in $game $server; do
        kill "$process" 2>/dev/null && wait "$process" || true
    done
    [ -z "$check" ] || rm -rf "$world"
}
trap end EXIT
trap 'exit 130' INT TERM

: >"$world/server.port"
"$built/server/gameserver" --state "$world/players.json" --certs "$world/certs" --content "$root/build/content" --control 0 \
    >"$world/server.port" 2>"$world/server.log" &
server=$!
until read -r _ port control <"$world/server.port" 2>/dev/null; do
    kill -0 "$server" 2>/dev/null || { cat "$world/server.log"; exit 1; }
    sleep 0.05
done

export QZK_CONFIG=$world/settings.json
export QZK_WRITABLE=$world/device
sed "s|\"server.endpoint\": .*|\"server.endpoint\": \"https://localhost:$port/api/\",\n    \"server.trust\": \"$world/certs/ca.pem\",|" \
    content/config/settings.json >"$QZK_CONFIG"

folders=("$built/Classes/libqzk.so" "$root/build/content" "$world/device")
jars=$built/app/app.jar

# The game asks to be started anew with this code.
readonly restart=75
play() {
    local code
    while true; do
        code=0
        ${check:+timeout -k 5 300} "$java" -Xss16m "$@" "${folders[@]}" &
        game=$!
        wait "$game" || code=$?
        game=
        [ "$code" -eq "$restart" ] || return "$code"
    done
}

if [ -z "$check" ]; then
    play -cp "$jars" com.zandorav.qzk.App
    exit
fi

shots=$root/build/shots
mkdir -p "$shots"
rm -f "$shots"/first-*.png "$shots"/again-*.png
jars+=:$built/tests/play/checkplayer.jar
for road in first again; do
    log=$root/build/check-$road.log
    export QZK_CRASH_LOG=$root/build/check-$road-game.log
    play -Dcontrol="$control" -cp "$jars" com.zandorav.qzk.CheckPlayer "$road" "$built/Classes/libcheckplayer.so" "$shots" >"$log" 2>&1 || {
        echo "check: the road \"$road\" ended early"
        grep '^check:' "$log" || tail -n 20 "$log"
        exit 1
    }
    grep '^check:' "$log" || true
done
echo "check: got there; pictures in build/shots"
