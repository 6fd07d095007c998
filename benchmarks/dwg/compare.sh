#!/usr/bin/env bash
# Reads a drawing of a million segments and two real ones with our reader and with LibreDWG's, in one run.
# Needs the release preset built, and ./test run once, which installs LibreDWG.
set -euo pipefail
cd "$(dirname "$0")/../.."
shared=${WRENFEL_SHARED:-../shared}
bin=build/release/bin
work=build/release/benchmark-drawings

mkdir -p $work
[ -f $work/segments.dxf ] ||
    /usr/bin/python3 "$shared/tools/drawings/make_drawings.py" --kind segments --count 1000000 --out $work/segments.dxf
for version in 2000 2018; do
    $bin/drawing convert $work/segments.dxf $work/segments-$version.dwg --version $version
done

for file in $work/segments-{2000,2018}.dwg "$shared"/samples/plans/{desk,chair}.dwg; do
    $bin/dwg_benchmark "$file"
    taskset -c 0 $bin/dwg_benchmark "$file" | sed 's/^[^ ]* *[^ ]* MB/  on one core                    /'
    node tests/dwg/libredwg_judge.mjs --time "$file" | sed -E 's/.*"milliseconds":([0-9]+).*/  LibreDWG (npm build): \1 ms/'
done
