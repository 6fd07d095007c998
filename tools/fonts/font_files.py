"""Writes glyphs as a Unicode SHX font or as a glyph file."""

import math
import struct

END, PEN_DOWN, PEN_UP, SUBSHAPE, STEPS = 0, 1, 2, 7, 9
ABOVE, BELOW = 105, 35      # units from the baseline to the top of capitals and to the bottom of descenders


def steps_through(pen, points):
    """The instruction that leads the pen through the points; a step holds a signed byte each way."""
    data = b""
    for x, y in points:
        pieces = math.ceil(max(abs(x - pen[0]), abs(y - pen[1])) / 127)
        for left in range(pieces, 0, -1):
            step = round((x - pen[0]) / left), round((y - pen[1]) / left)
            data += struct.pack("bb", *step)
            pen = pen[0] + step[0], pen[1] + step[1]
    return bytes([STEPS]) + data + b"\0\0" if data else b""


def instructions(glyph, units=ABOVE):
    data, pen = b"", (0, 0)
    for stroke in glyph.strokes:
        points = [(round(x * units), round(y * units)) for x, y in stroke]
        data += bytes([PEN_UP]) + steps_through(pen, points[:1])
        data += bytes([PEN_DOWN]) + steps_through(points[0], points[1:])
        pen = points[-1]
    return data + bytes([PEN_UP]) + steps_through(pen, [(round(glyph.advance * units), 0)]) + bytes([END])


def call(number):
    return struct.pack(">BH", SUBSHAPE, number)


def unifont(title, shapes, names=None, above=ABOVE):
    """`shapes` maps numbers to instructions."""
    description = title.encode("ascii") + bytes([0, above, BELOW, 0, 0, 0, 0])
    data = [b"AutoCAD-86 unifont 1.0\r\n\x1a", struct.pack("<IH", len(shapes) + 1, len(description)), description]
    for number, body in sorted(shapes.items()):
        record = (names or {}).get(number, "").encode("ascii") + b"\0" + body
        data += [struct.pack("<HH", number, len(record)), record]
    return b"".join(data)


def glyph_file(font):
    entries = b""
    for character, glyph in sorted(font.items()):
        xs, ys = zip(*((x * ABOVE, y * ABOVE) for stroke in glyph.strokes for x, y in stroke))
        outline = struct.pack("<H", len(xs)) + b"".join(struct.pack("<ff", *point) for point in zip(xs, ys))
        outline += struct.pack(f"<{len(glyph.strokes) + 1}H", len(glyph.strokes), *map(len, glyph.strokes))
        metrics = glyph.advance * ABOVE, 0, min(xs), min(ys), max(xs), max(ys)
        record = struct.pack("<6fH", *metrics, len(outline)) + outline + bytes(4)
        entries += struct.pack("<HH", ord(character), len(record)) + record
    return b"WFFONT10" + struct.pack("<ii", len(font), len(entries)) + entries
