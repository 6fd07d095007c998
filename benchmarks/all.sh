#!/usr/bin/env bash
# Runs every benchmark, one after the other, and keeps what each says in build/release/benchmark-results. Takes a quarter
# of an hour on an idle machine, and means nothing on a busy one. Needs ./test run once, and ../shared.
set -euo pipefail
cd "$(dirname "$0")/.."
shared=$(realpath "${WRENFEL_SHARED:-../shared}")
if [ ! -d "$shared/tools/drawings" ]; then
    echo "The drawings are made by tools that aren't part of this repository. WRENFEL_SHARED says where they are." >&2
    exit 1
fi
. tools/prepare.sh
install_packages bench display
build_preset release WrenfelCAD drawing \
    $(find benchmarks -mindepth 1 -maxdepth 1 -type d -printf '%f_benchmark ')

bin=$PWD/build/release/bin
drawings=$PWD/build/release/benchmark-drawings
results=$PWD/build/release/benchmark-results
mkdir -p "$drawings" "$results"

make_drawing() { # FILE GENERATOR OPTIONS...
    [ -f "$drawings/$1" ] || /usr/bin/python3 "$shared/tools/drawings/$2.py" "${@:3}" --out "$drawings/$1"
}
make_drawing segments.dxf make_drawings --kind segments
make_drawing plan.dxf make_drawings --kind plan
make_drawing inserts.dxf make_drawings --kind inserts
make_drawing million.dxf make_drawings --kind inserts --count 10000
make_drawing floors.dxf make_plan --floors 99
make_drawing floor.dxf make_plan
make_drawing symbols.dxf make_symbols --copies 60 --tiles 180000
make_drawing tables make_tables --large
[ -d "$drawings/revision" ] ||
    /usr/bin/python3 "$shared/tools/drawings/make_revision.py" "$drawings/plan.dxf" "$drawings/revision"
large=("$drawings"/{segments,plan,inserts}.dxf)

measure() { # NAME COMMAND...
    echo "$1" >&2
    local home
    home=$(mktemp -d)
    HOME=$home XDG_RUNTIME_DIR=$home WRENFEL_SHARED=$shared "${@:2}" >"$results/$1.txt" 2>"$results/$1.log" ||
        echo "  ended with $?, see $results/$1.log" >&2
    rm -r "$home"
}
on_screen() { xvfb-run -a -s '-screen 0 1920x1080x24 -noreset' "$@"; }

search_symbols() {
    /usr/bin/python3 -c '
import json, sys
for search in json.load(open(sys.argv[1]))["searches"]: print(*search["window"])' "$drawings/symbols.json" |
        while read -r -a window; do
            "$bin/symbols_benchmark" "$drawings/symbols.dxf" "${window[@]}" | tail -n 1
        done
}
extract_tables() {
    local TIMEFORMAT='%R s, %U s of processors'
    for name in many-50 many-200 busy; do
        echo $name
        time QT_QPA_PLATFORM=offscreen "$bin/WrenfelCAD" "/excel=$HOME/$name.xlsx" "$drawings/tables/$name.dxf"
    done 2>&1
}

measure startup on_screen benchmarks/startup/measure.sh
measure picture "$bin/picture_benchmark" "${large[@]}"
measure dwg benchmarks/dwg/compare.sh
measure dxf "$bin/dxf_benchmark" "${large[@]}"
measure snap on_screen "$bin/snap_benchmark" "${large[@]}"
measure outlines "$bin/outlines_benchmark"
measure layers on_screen "$bin/layers_benchmark" "$drawings/floor.dxf"
measure layers-large on_screen "$bin/layers_benchmark" "$drawings/plan.dxf"
measure ribbon on_screen "$bin/ribbon_benchmark"
measure measure on_screen "$bin/measure_benchmark" "$drawings/plan.dxf"
measure changes on_screen "$bin/measure_benchmark" --changes "$drawings/million.dxf"
measure find on_screen "$bin/find_benchmark" "$drawings/floors.dxf"
measure symbols search_symbols
measure quantity "$bin/quantity_benchmark"
measure quantity_panel on_screen "$bin/quantity_panel_benchmark"
measure properties on_screen "$bin/properties_benchmark"
measure compare "$bin/compare_benchmark"
measure compare-plan "$bin/compare_benchmark" "$drawings"/revision/{old,new}.dxf
measure tables extract_tables
for drawing in segments plan inserts; do
    measure "plot-$drawing" "$bin/plot_benchmark" "$drawings/$drawing.dxf" Model "$results/$drawing.pdf" --on-a0
done
measure plot-sheet "$bin/plot_benchmark" "$shared/samples/plans/desk.dwg" Layout1 "$results/sheet.pdf"
for drawing in segments plan inserts; do
    measure "screen-$drawing" /usr/bin/python3 "$shared/tools/speed/watch_gui.py" -- \
        "$bin/WrenfelCAD" "$drawings/$drawing.dxf"
done
