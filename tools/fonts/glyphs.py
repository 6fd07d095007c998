"""Glyphs as polylines at text height 1, their sources, and the rules that make new ones from those at hand."""

import math
import pathlib
import unicodedata
from typing import NamedTuple

UNITS = 21      # height of capitals in the Hershey fonts and in our drawn glyphs


class Glyph(NamedTuple):
    strokes: list
    advance: float

    def moved(self, scale_x=1, scale_y=1, dx=0, dy=0):
        strokes = [[(x * scale_x + dx, y * scale_y + dy) for x, y in stroke] for stroke in self.strokes]
        return Glyph(strokes, self.advance * scale_x)

    def centred(self, advance):
        """In a cell of another width; squeezed if it has to be."""
        scale = min(1, advance / self.advance)
        return Glyph(self.moved(scale, 1, (advance - self.advance * scale) / 2).strokes, advance)

    def plus(self, strokes):
        return Glyph(self.strokes + strokes, self.advance)

    def top(self):
        return max(y for stroke in self.strokes for _, y in stroke)


    def fitted(self, left, bottom, right, top):
        """The same strokes, filling a box."""
        points = [point for stroke in self.strokes for point in stroke]
        (x0, x1), (y0, y1) = ((min(values), max(values)) for values in zip(*points))
        sx, sy = (right - left) / (x1 - x0 or 1), (top - bottom) / (y1 - y0 or 1)
        return self.moved(sx, sy, left - x0 * sx, bottom - y0 * sy)


def arc(x, y, radius, start=0, end=360):
    steps = max(2, round(abs(end - start) / (15 if radius > .2 else 30)))
    angles = (math.radians(start + (end - start) * i / steps) for i in range(steps + 1))
    return [(x + radius * math.cos(a), y + radius * math.sin(a)) for a in angles]


def in_a_row(glyphs):
    row = Glyph([], 0)
    for glyph in glyphs:
        row = Glyph(row.strokes + glyph.moved(dx=row.advance).strokes, row.advance + glyph.advance)
    return row


def read_hershey(path):
    """The glyphs of a .jhf file, in its order."""
    glyphs = []
    for record in pathlib.Path(path).read_text("ascii").splitlines():
        pairs = [(ord(a) - ord("R"), ord(b) - ord("R")) for a, b in zip(record[8::2], record[9::2])]
        (left, right), strokes = pairs[0], [[]]
        for x, y in pairs[1:]:
            if (x, y) == (-50, 0):      # " R" lifts the pen
                strokes.append([])
            else:
                strokes[-1].append(((x - left) / UNITS, (9 - y) / UNITS))
        glyphs.append(Glyph([stroke for stroke in strokes if stroke], (right - left) / UNITS))
    return glyphs


def read_drawn(section, known):
    """The glyphs of one section of drawn.txt, which explains its notation. They may build on `known` ones."""
    text = pathlib.Path(__file__).with_name("drawn.txt").read_text("utf-8")
    drawn = {}
    for line in text.split(f"\n[{section}]\n")[1].split("\n\n")[0].splitlines():
        names, advance, *parts = line.split(None, 2)
        strokes = []
        for part in "".join(parts).split(";"):
            strokes += strokes_of_part(part.split(), {**known, **drawn})
        for character in [chr(int(names[2:], 16))] if names.startswith("U+") else names:
            drawn[character] = Glyph(strokes, float(advance) / UNITS)
    return drawn


def strokes_of_part(words, known):
    if not words:
        return []
    if words[0] == "o":
        x, y, radius, *angles = map(float, words[1:])
        return [arc(x / UNITS, y / UNITS, radius / UNITS, *angles)]
    if words[0].startswith("@"):
        scale_x, scale_y, dx, dy = map(float, words[1:]) if words[1:] else (1, 1, 0, 0)
        return known[words[0][1:]].moved(scale_x, scale_y, dx / UNITS, dy / UNITS).strokes
    return [[tuple(float(value) / UNITS for value in word.split(",")) for word in words]]


def accented(letter, marks, font):
    """A letter with accents, which are drawn around x = 0: those above from y = 0 up, the others in their place."""
    above = [mark for mark in marks if unicodedata.combining(mark) == 230]
    glyph = font["ı" if letter in "iі" and above else letter]
    for mark in marks:
        if mark in above:
            place = glyph.advance / 2, glyph.top() + 2 / UNITS
        elif mark == "\u031b":      # the horn
            place = glyph.advance - 4 / UNITS, glyph.top() - 3 / UNITS
        else:
            place = glyph.advance / 2, 0
        glyph = glyph.plus(font[mark].moved(1, 1, *place).strokes)
    return glyph


def composed(character, font):
    """The glyph that Unicode's decomposition of a character describes; None if there is none or a part is missing."""
    words = unicodedata.decomposition(character).split()
    tag = words[0] if words and words[0].startswith("<") else None
    parts = unicodedata.normalize("NFKD" if tag else "NFD", character)
    if not words or any(part not in font for part in parts):
        return None
    if not tag:
        return accented(parts[0], parts[1:], font)
    if any(unicodedata.combining(part) for part in parts):
        return None
    direct = [chr(int(word, 16)) for word in words[1:]]
    row = in_a_row(font[part] for part in (direct if all(part in font for part in direct) else parts))
    if tag in ("<super>", "<sub>"):
        return row.moved(.6, .6, 0, .5 if tag == "<super>" else -.2)
    if tag == "<fraction>":
        over, under = (in_a_row(font[digit] for digit in side) for side in parts.split("⁄"))
        return in_a_row([over.moved(.5, .5, 0, .5), font["⁄"], under.moved(.5, .5)])
    if tag == "<circle>":
        return Glyph(row.centred(1.3).moved(.55, .55, .19, .225).strokes + [arc(.55, .5, .5)], 1.1)
    if tag == "<wide>":
        return row.centred(1)
    return row.centred(min(row.advance, 1.5))


def add_composed(font, *ranges):
    for character in (chr(code) for first, last in ranges for code in range(first, last + 1)):
        if character not in font and (glyph := composed(character, font)):
            font[character] = glyph


def box_drawing():
    """The thin and thick lines, corners and crossings of U+2500 to U+254B, from their names."""
    arms = {"LEFT": [(0, .5)], "RIGHT": [(1, .5)], "UP": [(.5, 1)], "DOWN": [(.5, 0)]}
    arms["HORIZONTAL"], arms["VERTICAL"] = arms["LEFT"] + arms["RIGHT"], arms["UP"] + arms["DOWN"]
    return {chr(code): Glyph([[(.5, .5), end] for word in unicodedata.name(chr(code)).split()
                              for end in arms.get(word, [])], 1) for code in range(0x2500, 0x254C)}
