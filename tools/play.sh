#!/usr/bin/env bash
# Starts the development server and the game built by ./run. In a fresh world, without a window, the game plays itself
# with --check, and with --time it tells how long starts take.
set -euo pipefail
cd "$(dirname "$0")/.."
root=$PWD
built=$root/build/release
java=$(echo /usr/lib/jvm/java-17-openjdk-*/bin/java)

mode=${1:-}
world=$root/build/world # players, certificates, and the device's own files
if [ -n "$mode" ]; then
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
    [ -z "$mode" ] || rm -rf "$world"
}
trap end EXIT
trap 'exit 130' INT TERM

: >"$world/server.port"
"$built/server/gameserver" --state "$world/players.json" --certs "$world/certs" --content "$root/build/content" --control 0 \
    >"$world/server.port" 2>"$world/server.log" &
server=$!
until read -r _ port control <"$world/server.port"; do
    kill -0 "$server" 2>/dev/null || { cat "$world/server.log"; exit 1; }
    sleep 0.05
done

export QZK_CONFIG=$world/settings.json
export QZK_WRITABLE=$world/device
sed "s|\"server.endpoint\": .*|\"server.endpoint\": \"https://localhost:$port/api/\",\n    \"server.trust\": \"$world/certs/ca.pem\",|" \
    content/config/settings.json >"$QZK_CONFIG"

readonly restart=75 # the game's exit code when it wants to be started anew
play() {
    local code
    while true; do
        code=0
        ${mode:+timeout -k 5 300} "$java" -Xss16m "$@" "$built/Classes/libqzk.so" "$root/build/content" "$world/device" &
        game=$!
        wait "$game" || code=$?
        game=
        [ "$code" -eq "$restart" ] || return "$code"
    done
}

shots=$root/build/shots
play_road() {
    QZK_CRASH_LOG=$root/build/check-$1-game.log play -Dcontrol="$control" \
        -cp "$built/app/app.jar:$built/tests/play/checkplayer.jar" com.zandorav.qzk.CheckPlayer \
        "$1" "$built/Classes/libcheckplayer.so" "$shots" >"$root/build/check-$1.log" 2>&1
}

case $mode in
--check)
    mkdir -p "$shots"
    for road in killed first again offline restart banned; do
        rm -f "$shots/$road"-*.png
        play_road "$road" && result=ok || result=failed
        grep '^check:' "build/check-$road.log" || true
        [ $result = ok ] || { echo "check: the road \"$road\" ended early, see build/check-$road*.log"; exit 1; }
    done
    echo "check: got there; pictures in build/shots"
    ;;
--time)
    printf 'gdpr_consent_tag\t2\n' >"$world/device/settings" # no question on the way
    for road in cold warm; do
        play_road "$road" || { tail "build/check-$road.log"; exit 1; }
        grep -E '^(start|memory)' "build/check-$road.log"
    done
    ;;
*)
    play -cp "$built/app/app.jar" com.zandorav.qzk.App
    ;;
esac
