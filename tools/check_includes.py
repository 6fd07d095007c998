#!/usr/bin/python3
"""Fails when an include points upward, or when the kit uses widgets."""

import re
import sys
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent

# The kit from bottom to top. Folders in one row don't see each other.
KIT_ROWS = [["base"], ["ge"], ["text"], ["db"], ["dwg", "dxf"], ["gi"], ["gs"], ["ed"], ["plot"], ["runtime"]]
KIT_RANK = {folder: rank for rank, row in enumerate(KIT_ROWS) for folder in row}

MAY_USE = {
    "platform": set(),
    "ribbon": set(),
    "kit": set(),
    "core": {"kit", "ribbon", "platform"},
    "launcher": {"core", "platform"},
    "tools": {"kit"},
}
WIDGETS = re.compile(r"Q(\w*Widgets?|Application|\w*Dialog|MessageBox)\b")
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]', re.MULTILINE)


def fault(source, target):
    """Why `source` may not include `target`, both as path parts, or None."""
    if target[0] not in MAY_USE:
        return "includes start at the root of the repository"
    if target[-1].endswith("_p.h") and source[:2] != target[:2] and source[:-1] != target[:-1]:
        return "that header is private to its folder"
    if source[0] != target[0]:
        return None if target[0] in MAY_USE[source[0]] else f"{source[0]}/ may not use {target[0]}/"
    if source[0] == "kit" and source[1] != target[1] and "fuzz" not in source:
        if KIT_RANK[target[1]] >= KIT_RANK[source[1]]:
            return f"kit/{target[1]} is not below kit/{source[1]}"
    return None


def faults_of(path):
    source = path.relative_to(ROOT).parts
    for bracket, name in INCLUDE.findall(path.read_text(encoding="utf-8")):
        if bracket == "<":
            why = "the kit uses no widgets" if source[0] == "kit" and WIDGETS.match(name) else None
        else:
            why = None if name.endswith(".moc") else fault(source, tuple(name.split("/")))
        if why:
            yield f"{'/'.join(source)}: {name}: {why}"


def main():
    sources = [path for room in MAY_USE for path in (ROOT / room).rglob("*") if path.suffix in (".h", ".cpp")]
    faults = [line for path in sorted(sources) for line in faults_of(path)]
    for line in faults:
        print(line)
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
