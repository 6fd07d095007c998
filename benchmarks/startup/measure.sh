#!/usr/bin/env bash
# Start-up times in milliseconds, as medians of eleven runs in an empty home. Needs xdotool, an X display with no other
# window, and the target startup_benchmark of the release preset:
#     xvfb-run -s '-screen 0 1920x1080x24 -noreset' benchmarks/startup/measure.sh
set -euo pipefail
bin=$(cd "$(dirname "$0")/../../build/release/bin" && pwd)
HOME=$(mktemp -d)
trap 'rm -r "$HOME"' EXIT
export XDG_RUNTIME_DIR=$HOME
unset XDG_CONFIG_HOME XDG_DATA_HOME

now() { date +%s%3N; }
median() { for _ in {1..11}; do "$@"; done | sort -n | sed -n 6p; }

start_and_wait() {
    "$bin/WrenfelCAD" >&2 &
    until xdotool search --onlyvisible --pid $! >/dev/null; do sleep 0.005; done
}

first_start() {
    local begin=$(now)
    start_and_wait
    echo $(($(now) - begin))
    kill $!
    wait $! || true
}

second_start() {
    local begin=$(now)
    "$bin/WrenfelCAD"
    echo $(($(now) - begin))
}

echo "modules and settings  $(median "$bin/startup_benchmark")"
echo "to a visible window   $(median first_start)"
start_and_wait
echo "a second start        $(median second_start)"
kill $!
