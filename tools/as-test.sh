#!/usr/bin/env bash
# tools/as-test.sh PROGRAM ARGUMENT...: runs a test program with what it expects around it.
root=$(cd "$(dirname "$0")/.." && pwd)
source "$root/tools/no-proxy.sh"
export QZK_SOURCE=$root QZK_CONTENT=$root/build/content QZK_SHOTS=$root/build/shots
export UBSAN_OPTIONS=halt_on_error=1:print_stacktrace=1
# The leak check misreads the thread-local storage of libraries that Java loads, and crashes now and then.
export ASAN_OPTIONS=intercept_tls_get_addr=0
export SDL_NO_SIGNAL_HANDLERS=1 # else it goes on when it is interrupted
exec "$@"
