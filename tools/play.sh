#!/usr/bin/env bash
# Starts the development server and the game built by ./run.
#   --as NAME         in a fresh world, as a prepared player: new, beginner, grown or largest
#   --check [FILTER]  without a window: the app comes up and ends cleanly, then the roads of tests/play are played
#   --time            tells how long starts take
set -euo pipefail
cd "$(dirname "$0")/.."
root=$PWD
source tools/no-proxy.sh
built=$root/build/${PRESET:-release}
java=/usr/lib/jvm/default-java/bin/java

mode=${1:-}
newcomers=new
case $mode in
'') ;;
--as) newcomers=${2:?which player: new, beginner, grown or largest?} ;;
--check | --time) export SDL_VIDEODRIVER=offscreen SDL_AUDIODRIVER=dummy ;;
*) echo "usage: ./run [--as NAME | --check [FILTER] | --time]" >&2 && exit 2 ;;
esac

world=$root/build/world # players, certificates, and the device's own files
[ -z "$mode" ] || world=$(mktemp -d)
mkdir -p "$world/certs" "$world/device"
exec {held}>"$world.lock" # also by the server and the game, for as long as any of them runs
flock -n "$held" || { echo "The game is running already." >&2; exit 1; }
[ -z "$mode" ] || printf 'gdpr_consent_tag\t2\n' >"$world/device/settings" # no question on the way

end() {
    local running # the game or the roads
    running=$(jobs -p)
    kill $running 2>/dev/null || true
    exec {line}>&-
    [ -z "$running" ] || wait $running || true # without a name it would wait for the server, too
    for ((tenths = 0; tenths < 50; ++tenths)); do
        kill -0 "$server" 2>/dev/null || break
        sleep 0.1
    done
    [ "$tenths" -lt 50 ] ||
        echo "The village isn't saved yet. Is the disk full? Make some room: it is tried again for five minutes." >&2
    wait "$server" 2>/dev/null || true # it may have been heard of already
    [ -z "$mode" ] || rm -rf "$world" "$world.lock"
}

# One that is killed comes back at the same place, and the game signs in anew.
serve() {
    trap '' INT TERM HUP
    local port=0 control=0 code=0
    while
        "$built/server/gameserver" --state "$world/players.json" --certs "$world/certs" --content "$root/build/content" \
            --newcomers "$newcomers" --port "$port" --control "$control" --until 0 >"$world/server.port" || code=$?
        [ "$code" -gt 128 ] && read -r _ port control <"$world/server.port"
    do
        code=0
    done
}
: >"$world/server.port"
# The server ends after the game, whoever is interrupted or killed: when nobody holds this pipe any more.
exec {line}> >(serve 2>"$root/build/server.log")
server=$!
trap end EXIT
trap 'exit 130' INT TERM HUP
until read -r _ port control <"$world/server.port"; do
    kill -0 "$server" 2>/dev/null || { cat "$root/build/server.log"; exit 1; }
    sleep 0.05
done

trust=$(sed 's/[&|\]/\\&/g' <<<"$world/certs/ca.pem") # a folder may be named "R&D"
sed "s|\"server.endpoint\": .*|\"server.endpoint\": \"https://localhost:$port/api/\",\n    \"server.trust\": \"$trust\",|" \
    content/config/settings.json >"$world/settings.json"

log=$root/build/game.log
launch() {
    : >"$log"
    QZK_CONFIG=$world/settings.json QZK_WRITABLE=$world/device QZK_CRASH_LOG=$log \
        "$java" -Xss16m --enable-native-access=ALL-UNNAMED -cp "$built/app/app.jar" com.zandorav.qzk.App \
        "$built/Classes/libqzk.so" "$root/build/content" "$world/device" &
    game=$!
}

await_line() {
    local deadline=$((SECONDS + 120))
    until grep -qF "$1" "$log"; do
        kill -0 "$game" 2>/dev/null && ((SECONDS < deadline)) ||
            { tail "$log"; echo "The app didn't get as far as \"$1\", see build/game.log"; exit 1; } >&2
        sleep 0.02
    done
}

# Until the village shows. Tells the seconds until the player could play, and the memory.
come_home() {
    local began code=0
    began=$(date +%s%3N)
    launch
    await_line "Game ready"
    awk -v name="$1" -v ms=$(($(date +%s%3N) - began)) 'BEGIN { print "start_" name, ms / 1000, "s" }'
    await_line "Screen Home"
    sleep 1
    [ "$1" = cold ] || awk '/^VmRSS/ { printf "memory %.0f MB at most 350\n", $2 / 1024 }' "/proc/$game/status"
    kill "$game"
    wait "$game" || code=$?
    [ "$code" -eq 143 ] || { echo "The app ended with $code when it was asked to, see build/game.log" >&2; exit 1; }
}

play_roads() {
    local runs=() shards failed=
    shards=$(nproc)
    for ((shard = 0; shard < shards; ++shard)); do
        GTEST_TOTAL_SHARDS=$shards GTEST_SHARD_INDEX=$shard tools/as-test.sh "$built/tests/roads" --gtest_filter="$1" \
            >"$world/roads-$shard.log" 2>&1 &
        runs+=($!)
    done
    for run in "${runs[@]}"; do
        wait "$run" || failed=yes
    done
    cat "$world"/roads-*.log >build/check.log
    sed -nE 's/^\[ +(OK|FAILED) +\] (.* ms\))$/check: \1 \2/p' build/check.log | sort -u
    [ -z "$failed" ] || { echo "check: a road ended early, see build/check.log"; exit 1; }
}

case $mode in
--check)
    come_home cold >/dev/null
    echo "check: the app comes up and ends"
    play_roads "${2:-*}"
    echo "check: got there; pictures in build/shots"
    ;;
--time)
    come_home cold
    come_home warm
    ;;
*)
    echo "The game's log is build/game.log; the server takes commands at localhost:$control."
    readonly restart=75 # the game's exit code when it wants to be started anew
    code=$restart
    while [ "$code" -eq "$restart" ]; do
        launch
        wait "$game" && code=0 || code=$?
    done
    exit "$code"
    ;;
esac
