#!/usr/bin/python3
"""Checks that each OD_FIELDS(...) in kit/db/records lists all members of its struct; --fix writes the lists."""

import re
import sys
from pathlib import Path

RECORDS = Path(__file__).resolve().parent.parent / "kit/db/records"
LIST = re.compile(r"(?<!#define )OD_FIELDS\(([^)]*)\)")
NO_MEMBER = re.compile(r"(static|using|enum|struct|template)\b")


def without_nesting(text, opening, closing):
    pattern = re.compile(f"{re.escape(opening)}[^{re.escape(opening + closing)}]*{re.escape(closing)}")
    count = 1
    while count:
        text, count = pattern.subn("\0", text)
    return text


def members_before(text):
    """The data members of the struct that is still open at the end of `text`."""
    text = re.sub(r"//.*", "", text)
    body = without_nesting(text, "{", "}").rpartition("{")[2]
    body = re.sub(r"\)(\s*const)?\s*\0", ");", body)
    names = []
    for statement in map(str.strip, body.split(";")):
        if not statement or NO_MEMBER.match(statement) or "(" in statement.partition("=")[0]:
            continue
        for declarator in without_nesting(without_nesting(statement, "(", ")"), "<", ">").split(","):
            names.append(re.findall(r"\w+", declarator.partition("=")[0])[-1])
    return names


def completed(text):
    def complete(match):
        members = members_before(text[: match.start()])
        return match[0] if re.findall(r"\w+", match[1]) == members else f"OD_FIELDS({', '.join(members)})"

    return LIST.sub(complete, text)


def main():
    failed = False
    for path in sorted(RECORDS.glob("*.h")):
        text = path.read_text(encoding="utf-8")
        if completed(text) == text:
            continue
        if "--fix" in sys.argv:
            path.write_text(completed(text), encoding="utf-8")
        else:
            print(f"{path}: a list of fields is incomplete; run {sys.argv[0]} --fix")
            failed = True
    return int(failed)


if __name__ == "__main__":
    sys.exit(main())
