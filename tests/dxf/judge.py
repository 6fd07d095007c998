"""Has ezdxf read and audit DXF files, and prints what it found in each as one line of JSON."""

import collections
import json
import logging
import sys

import ezdxf
from ezdxf.tools.text import caret_decode

POINTS = {"LINE": "end", "CIRCLE": "center", "ARC": "center", "ELLIPSE": "center", "INSERT": "insert",
          "TEXT": "insert", "MTEXT": "insert", "POINT": "location"}


def plain(text):
    return caret_decode(ezdxf.decode_dxf_unicode(text))


def describe(path):
    drawing = ezdxf.readfile(path)
    model = list(drawing.modelspace())
    found = {
        "counts": collections.Counter(entity.dxftype() for entity in model),
        "layers": {entity.dxf.handle: plain(entity.dxf.layer) for entity in model if entity.dxf.is_supported("layer")},
        "points": {entity.dxf.handle: list(entity.dxf.get(POINTS[entity.dxftype()]))[:2]
                   for entity in model if entity.dxftype() in POINTS},
        "texts": {entity.dxf.handle: plain(entity.dxf.text if entity.dxftype() == "TEXT" else entity.text)
                  for entity in model if entity.dxftype() in ("TEXT", "MTEXT")},
    }
    auditor = drawing.audit()
    found["errors"] = [error.message for error in auditor.errors]
    found["fixes"] = [fix.message for fix in auditor.fixes]
    return found


logging.disable(logging.WARNING)
for name in sys.argv[1:]:
    try:
        print(json.dumps(describe(name)))
    except Exception as error:  # Whatever ezdxf raises is its verdict.
        print(json.dumps({"errors": [repr(error)]}))
