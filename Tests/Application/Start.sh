#!/usr/bin/env bash
# Start.sh PROGRAM PROJECT: opens the project on a display of its own, and quits once the window is there. Fails when no
# window comes, or when the program ends with anything but success: a crash, a leak, an undefined operation.
set -eu
export HOME=$(mktemp -d) QT_QPA_PLATFORM=xcb MESA_SHADER_CACHE_DISABLE=true
export XDG_RUNTIME_DIR=$HOME
export QT_NO_XDG_DESKTOP_PORTAL=1 # without a bus Qt 6.8 leaks its question
trap 'rm -rf "$HOME"' EXIT
# The message bus of the desktop keeps a buffer until the very end.
echo leak:libdbus-1 >"$HOME/suppressions"
export LSAN_OPTIONS=suppressions=$HOME/suppressions:print_suppressions=0

xvfb-run -a -s '-screen 0 1280x800x24' bash -euc '
    "$0" -new "$1" &
    trap "kill $! 2>/dev/null || true" EXIT
    window=$(timeout 60 xdotool search --sync --onlyvisible --name " - Lumivex\$" | tail -n 1)
    sleep 3 # some pictures
    xdotool windowfocus --sync "$window" key ctrl+q
    wait $!' "$@"
