#!/usr/bin/env python3
"""Makes the built-in fonts in resources/fonts from free stroke data.

    apt-get install hershey-fonts-data unicode-data && npm install hanzi-writer-data
    tools/fonts/make_fonts.py node_modules/hanzi-writer-data
"""

import argparse
import bz2
import pathlib
import re

import font_files
import hangul
import hanzi
from glyphs import UNITS, Glyph, add_composed, box_drawing, read_drawn, read_hershey

ROOT = pathlib.Path(__file__).resolve().parents[2]
ASCII = [chr(code) for code in range(32, 127)]
HERSHEY_NOTICE = "From the Hershey fonts, see hershey.txt"
ARPHIC_NOTICE = ("Changed 2026-12-26 from the Arphic Kai strokes in hanzi-writer-data 2.0.1: centre lines simplified, "
                 "straightened and joined. Arphic Public License, see ARPHICPL.TXT")

# Advances that texts written in "simplex" count on, where they are not Hershey's.
SIMPLEX_ADVANCES = dict(zip(" !\"#$%&'1:;<>@AT[\\]^_`t{|}~", (
    19, 13, 15, 19, 20, 22, 26, 9, 16, 15, 14, 20, 20, 24, 22, 18, 15, 22, 12, 20, 24, 9, 14, 12, 7, 11, 26)))

# Hershey's letters stand in the middle of their advance; drawings expect them to begin at its start.
SIMPLEX_SHIFT = 2 / UNITS

# Hershey file: {index of the first glyph: the characters from there on}
LATIN_EXTRAS = {
    "greeks": {33: "ΑΒΓΔΕΖΗΘΙΚΛΜΝΞΟΠΡΣΤΥΦΧΨΩ", 65: "αβγδεζηθικλμνξοπρστυφχψω"},
    "mathlow": {2: "∓×·", 6: "≦≧", 31: "≠≡", 62: "∝∞", 66: "√", 68: "⊂∪⊃∩∈→↑←↓∂∇", 80: "∫", 86: "∃ℵ÷∥⊥", 92: "∠",
                94: "∴"},
    "symbolic": {73: "§†‡", 86: "ς"},
}
HIRAGANA = {33: "あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむめもやいゆえよらりるれろわゐうゑをん",
            88: "がぎぐげござじずぜぞだぢづでどばびぶべぼぱぴぷぺぽ"}
LINE_TYPE_SHAPES = {130: "TRACK1", 131: "ZIG", 132: "BOX", 133: "CIRC1", 134: "BAT"}


def picked(glyphs, runs):
    return {character: glyphs[index] for first, run in runs.items() for index, character in enumerate(run, first)}


def latin_font(hershey):
    font = dict(zip(ASCII, hershey("rowmans")))
    for name, runs in LATIN_EXTRAS.items():
        font |= picked(hershey(name), runs)
    for section in ("accents", "latin", "cyrillic"):
        font |= read_drawn(section, font)
    for capital in "ВГДЖЗИКЛМНПТЦЧШЩЪЫЬЭЮЯЄҐЉЊЏ":
        font[capital.lower()] = font[capital].moved(.82, 14 / UNITS)
    font["‖"], font["ϕ"] = font["∥"], font["φ"]
    for character, advance in SIMPLEX_ADVANCES.items():
        font[character] = font[character].centred(advance / UNITS)
    add_composed(font, (0xA0, 0x24F), (0x370, 0x4FF), (0x1E00, 0x1EFF), (0x2000, 0x217F), (0x2460, 0x24EA))
    return font


def kana(hershey):
    katakana = {first + 80: "".join(chr(ord(c) + 0x60) for c in run) for first, run in HIRAGANA.items()}
    font = {c: glyph.moved(.85, .85, 0, .07).centred(1) for c, glyph in
            picked(hershey("japanese"), HIRAGANA | katakana).items()}
    for small in "ぁぃぅぇぉっゃゅょゎァィゥェォッャュョヮ":
        font[small] = font[chr(ord(small) + 1)].moved(.75, .75).centred(1)
    return font


def wide_signs(latin, ideographs):
    """What East Asian fonts hold besides their script."""
    font = latin | ideographs | read_drawn("wide", latin) | box_drawing()
    add_composed(font, (0x3220, 0x3229), (0x3280, 0x3289), (0x3380, 0x33DD), (0xFF01, 0xFF5E), (0xFFE0, 0xFFE5))
    return {c: glyph for c, glyph in font.items() if c not in latin and c not in ideographs}


def korean_shapes():
    """A syllable calls its letters, which thousands share, as subshapes."""
    shapes, numbers = {}, {}
    for code in hangul.SYLLABLES:
        letters = [font_files.instructions(Glyph(strokes, 0)) for strokes in hangul.letters_of(code)]
        calls = [font_files.call(numbers.setdefault(letter, 0xF000 + len(numbers))) for letter in letters]
        shapes[code] = b"".join(calls) + font_files.instructions(Glyph([], hangul.ADVANCE))
    return shapes | {number: letter for letter, number in numbers.items()}


def vietnamese_font(latin):
    table = (ROOT / "kit/text/vietnamese_codes.cpp").read_text()
    return {chr(int(code)): latin[chr(int(letter, 16))] for letter, code in re.findall(r"\{0x(\w+), (\d+)\}", table)}


def read_made_ideographs(ideographs):
    """{character: glyph or one that reads the same} by ideographs.txt, as far as the parts are known."""
    boxes = {"|": ((0, 0, .33, 1), (.38, 0, 1, 1)), "/": ((0, .62, 1, 1), (0, 0, 1, .56))}
    same, composed = {}, {}
    for line in (pathlib.Path(__file__).parent / "ideographs.txt").read_text("utf-8").splitlines():
        kind, *entries = line.split() or [""]
        for character, *parts in entries if kind in ("=", "|", "/") else ():
            if character in ideographs or not all(part in ideographs for part in parts):
                continue
            if kind == "=":
                same[character] = parts[0]
            else:
                halves = [ideographs[part].fitted(*box).strokes for part, box in zip(parts, boxes[kind])]
                composed[character] = Glyph(halves[0] + halves[1], 1)
    return same, composed


def readable_variants(known, variants_file):
    """{character without strokes: one that reads the same}: the simplified form, else another way to write it."""
    found = {}
    with bz2.open(variants_file, "rt", encoding="utf-8") as file:
        rows = [line.split("\t") for line in file if line.startswith("U+")]
    for kind in ("kSimplifiedVariant", "kZVariant", "kTraditionalVariant", "kSemanticVariant"):
        for code, row_kind, values in rows:
            character = chr(int(code[2:], 16))
            if row_kind != kind or character in known or character in found or ord(character) > 0xFFFF:
                continue
            others = [chr(int(value, 16)) for value in re.findall(r"U\+(\w+)", values)]
            found |= {character: other for other in others[:1] if other in known}
    return found


def shapes_of(font):
    return {ord(character): font_files.instructions(glyph) for character, glyph in font.items()}


def make_fonts(hershey, hanzi_folder, variants_file):
    """{file name: contents}"""
    latin = latin_font(hershey)
    ideographs = {path.stem: Glyph(hanzi.strokes_of_file(path), 1) for path in hanzi_folder.glob("?.json")}
    same, composed = read_made_ideographs(ideographs)
    ideographs |= composed
    traditional = {c: glyph for c, glyph in ideographs.items() if c.encode("cp950", "ignore")}
    simplified = {c: glyph for c, glyph in ideographs.items() if c.encode("gb2312", "ignore") or c not in traditional}
    signs = wide_signs(latin, ideographs) | kana(hershey)
    variants = readable_variants(ideographs, variants_file) | same
    simplified_calls, traditional_calls = (
        {ord(character): font_files.call(ord(other)) for character, other in variants.items()
         if other in font and (font is simplified or other not in simplified)} for font in (simplified, traditional))
    serif = {c: glyph for c, glyph in zip(ASCII, hershey("timesr")) if c not in "^_`"}
    reinforcement = read_drawn("reinforcement", latin)
    simplex = {c: glyph.moved(dx=-SIMPLEX_SHIFT) for c, glyph in latin.items()}
    line_types = {ord(c): font_files.instructions(glyph, 40) for c, glyph in read_drawn("line types", {}).items()}
    unifont = font_files.unifont
    return {
        "simplex.shx": unifont(HERSHEY_NOTICE, shapes_of(simplex)),
        "complex.shx": unifont(HERSHEY_NOTICE, shapes_of(serif)),
        "vn_bk1.shx": unifont(HERSHEY_NOTICE, shapes_of(vietnamese_font(simplex))),
        "gdt.shx": unifont(HERSHEY_NOTICE, shapes_of(read_drawn("tolerances", latin))),
        "tssdeng.shx": unifont(HERSHEY_NOTICE, shapes_of(reinforcement)),
        "hztxt.shx": unifont(f"{ARPHIC_NOTICE}. Kana and signs: {HERSHEY_NOTICE}", shapes_of(simplified | signs) | simplified_calls),
        "chineset.shx": unifont(ARPHIC_NOTICE, shapes_of(traditional) | traditional_calls),
        "korea.shx": unifont("Hangul", korean_shapes()),
        "ltypeshp.shx": unifont("Line type shapes", line_types, LINE_TYPE_SHAPES, above=40),
        "Corbelund.font": font_files.glyph_file({"\x85": reinforcement["\x85"]}),
    }


def main():
    parser = argparse.ArgumentParser(description=__doc__, formatter_class=argparse.RawDescriptionHelpFormatter)
    parser.add_argument("hanzi", type=pathlib.Path, help="the folder of the package hanzi-writer-data")
    parser.add_argument("--hershey", type=pathlib.Path, default="/usr/share/hershey-fonts")
    parser.add_argument("--variants", type=pathlib.Path, default="/usr/share/unicode/Unihan_Variants.txt.bz2")
    options = parser.parse_args()
    fonts = make_fonts(lambda name: read_hershey(options.hershey / f"{name}.jhf"), options.hanzi, options.variants)
    for name, contents in fonts.items():
        (ROOT / "resources/fonts" / name).write_bytes(contents)
        print(f"{name}: {len(contents)} bytes")


if __name__ == "__main__":
    main()
