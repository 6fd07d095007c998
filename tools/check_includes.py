#!/usr/bin/python3
"""Fails when an include points upward or sideways, when folders include each other in a ring, or when an include brings
widgets to where none belong."""

import re
import sys
from graphlib import CycleError, TopologicalSorter
from pathlib import Path

ROOT = Path(__file__).resolve().parent.parent

# From bottom to top. Folders in one row don't see each other; a folder's sub-folders belong to it unless they have a
# place of their own.
FLOORS = {
    "kit": [["base"], ["ge"], ["text"], ["db"], ["dwg", "dxf"], ["gi"], ["gs"], ["ed"], ["plot"], ["runtime"]],
    "core": [
        ["services", "spreadsheet"],
        ["drawing", "widgets"],
        ["measure/symbols", "compare/engine", "tables/recognition"],
        ["host"],
        ["quantity/model"],
        ["quantity/marks"],
        ["view"],
        ["selection"],
        ["console"],
        ["filecmds", "quantity/panel"],
        ["properties"],
        ["layers"],
        ["measure", "compare", "tables", "print", "customization", "reporting"],
        ["mainwindow"],
        ["app"],
    ],
}
PLACES = {room: {folder: rank for rank, row in enumerate(rows) for folder in row} for room, rows in FLOORS.items()}

# Engines take plain data and give plain data: no widgets, no services, no settings.
ENGINES = {"core/" + folder for folder in FLOORS["core"][2]}
ENGINES_MAY_USE = {"core/drawing"}
WITHOUT_WIDGETS = {"core/drawing", "core/quantity/model"} | ENGINES

MAY_USE = {
    "platform": set(),
    "ribbon": set(),
    "kit": set(),
    "core": {"kit", "ribbon", "platform"},
    "launcher": {"core", "platform"},
    "tools": {"kit"},
}
WIDGETS = re.compile(r"(Q(\w*Widgets?|Application|\w*Dialog|MessageBox)\b|core/widgets/|ribbon/)")
INCLUDE = re.compile(r'^\s*#\s*include\s*([<"])([^>"]+)[>"]', re.MULTILINE)


def place(path):
    """The longest listed folder that holds the file, as 'room/folder', or its room."""
    for length in range(len(path) - 1, 1, -1):
        folder = "/".join(path[1:length])
        if folder in PLACES.get(path[0], {}):
            return f"{path[0]}/{folder}"
    return path[0]


def rank(folder):
    room, _, name = folder.partition("/")
    return PLACES[room].get(name)


def fault(source, target):
    """Why `source` may not include `target`, both as path parts, or None."""
    if target[0] not in MAY_USE:
        return "includes start at the root of the repository"
    if target[-1].endswith("_p.h") and source[:2] != target[:2] and source[:-1] != target[:-1]:
        return "that header is private to its folder"
    if source[0] != target[0]:
        return None if target[0] in MAY_USE[source[0]] else f"{source[0]}/ may not use {target[0]}/"
    here, there = place(source), place(target)
    if source[0] not in FLOORS or here == there or "fuzz" in source:
        return None
    if rank(there) is None or rank(here) is None:
        return f"{here if rank(here) is None else there} has no floor: give it one in tools/check_includes.py"
    if rank(there) >= rank(here):
        return f"{there} is not below {here}"
    if here in ENGINES and there not in ENGINES_MAY_USE:
        return "an engine knows drawings only"
    return None


def are_face_and_part(one, other):
    """In the kit a folder is the face of its sub-folders, and the two may know each other."""
    return one.startswith("kit/") and (one.startswith(other + "/") or other.startswith(one + "/"))


def ring(includes):
    """One include for each step of a way that leads from a folder back to itself, or none."""
    steps = {}
    for source, names in includes.items():
        for bracket, target in names:
            here, there = source.rpartition("/")[0], target.rpartition("/")[0]
            if bracket == '"' and there and here != there and not are_face_and_part(here, there):
                steps.setdefault(here, {})[there] = f"{source}: {target}"
    try:
        TopologicalSorter(steps).prepare()
    except CycleError as error:
        # Each folder in the list is included by the next.
        folders = error.args[1]
        return [steps[here][there] for there, here in zip(folders, folders[1:])]
    return []


def faults_of(name, includes):
    source = tuple(name.split("/"))
    without_widgets = source[0] == "kit" or place(source) in WITHOUT_WIDGETS
    for bracket, name in includes:
        why = None
        if bracket == '"' and not name.endswith(".moc"):
            why = fault(source, tuple(name.split("/")))
        if not why and without_widgets and WIDGETS.match(name):
            why = f"{place(source)} uses no widgets"
        if why:
            yield f"{'/'.join(source)}: {name}: {why}"


def main():
    sources = [path for room in MAY_USE for path in (ROOT / room).rglob("*") if path.suffix in (".h", ".cpp")]
    includes = {path.relative_to(ROOT).as_posix(): INCLUDE.findall(path.read_text(encoding="utf-8"))
                for path in sorted(sources)}
    faults = [line for source, names in includes.items() for line in faults_of(source, names)]
    faults += [f"{step}: part of a ring of folders" for step in ring(includes)]
    for line in faults:
        print(line)
    return 1 if faults else 0


if __name__ == "__main__":
    sys.exit(main())
