"""Turns the brush strokes of hanzi-writer-data into the straight single strokes of a drafting font."""

import json
import math
import re

# The data have a square of 1024 units, x from 0, y up from -124 to 900. All lengths below are in these units.
HEIGHT, BASELINE, LEFT, WIDTH = 880, -60, 42, 940       # the part of the square that becomes the character's cell

TOLERANCE = 16                  # simplification
BRUSH = 140                     # what comes before the first long piece only shows the brush
LONG = 105                      # a long piece
HOOK = math.radians(58)         # an end piece that turns more can be a hook,
HOOK_RISE = 50                  # if it rises or falls so much
FLAT = math.radians(17)         # rising strokes up to this angle become horizontal
UPRIGHT = math.radians(17)      # and vertical ones
BOX = math.radians(24)          # the same for the right side of boxes
BEND = math.radians(10)         # smaller changes of direction are dropped
NEAR = 60                       # points nearer than this become one
REACH = 80                      # surplus that is cut off where strokes meet; at the lower
FOOT = .36                      # end of a box's side also this part of its length
GAP = 170                       # gap that is closed at the right side of boxes


# ---------------------------------------------------------------- geometry

def sub(a, b):
    return a[0] - b[0], a[1] - b[1]


def along(a, b, t):
    return a[0] + (b[0] - a[0]) * t, a[1] + (b[1] - a[1]) * t


def angle(a, b):
    return math.atan2(b[1] - a[1], b[0] - a[0])


def turn(a, b, c):
    """Change of direction at b, -pi to pi."""
    return (angle(b, c) - angle(a, b) + math.pi) % (2 * math.pi) - math.pi


def extent(line):
    return sum(map(math.dist, line, line[1:]))


def project(p, a, b):
    """Position of p's foot on the line ab: 0 at a, 1 at b."""
    d = sub(b, a)
    return ((p[0] - a[0]) * d[0] + (p[1] - a[1]) * d[1]) / (d[0] ** 2 + d[1] ** 2 or 1)


def crossing(a, b, c, d):
    """Where the endless lines ab and cd meet; None if nearly parallel."""
    u, v, w = sub(b, a), sub(d, c), sub(c, a)
    area = u[0] * v[1] - u[1] * v[0]
    if abs(area) <= .2 * math.hypot(*u) * math.hypot(*v):
        return None
    return along(a, b, (w[0] * v[1] - w[1] * v[0]) / area)


def simplify(line, tolerance):
    """Douglas-Peucker."""
    if len(line) < 3:
        return line
    a, b = line[0], line[-1]
    gaps = [math.dist(p, along(a, b, min(1, max(0, project(p, a, b))))) for p in line[1:-1]]
    worst = max(gaps)
    if worst <= tolerance:
        return [a, b]
    middle = gaps.index(worst) + 1
    return simplify(line[:middle + 1], tolerance)[:-1] + simplify(line[middle:], tolerance)


def inside(p, polygon):
    hit = False
    for a, b in zip(polygon, polygon[1:] + polygon[:1]):
        if (a[1] > p[1]) != (b[1] > p[1]) and p[0] < along(a, b, (p[1] - a[1]) / (b[1] - a[1]))[0]:
            hit = not hit
    return hit


def flatten(path):
    """Polygon of an SVG path with M, L, Q, C and Z."""
    points = []
    for command, numbers in re.findall(r"([MLQC])([^A-Z]*)", path):
        values = list(map(float, numbers.split()))
        control = list(zip(values[::2], values[1::2]))
        if command in "ML":
            points += control
            continue
        curve = points[-1:] + control
        for i in range(1, 5):
            level = curve
            while len(level) > 1:
                level = [along(a, b, i / 4) for a, b in zip(level, level[1:])]
            points += level
    return points


# ---------------------------------------------------------------- one stroke

def trim(line, tail=False):
    """Replaces the short pieces where the brush is set down by lengthening the next one.
    For the tail, the line comes reversed."""
    walked = 0
    for i, (a, b) in enumerate(zip(line, line[1:])):
        if math.dist(a, b) > LONG:
            break
        walked += math.dist(a, b)
        if walked > BRUSH:
            return line
    else:
        return line
    if i == 0:
        return line
    dx, dy = abs(line[0][0] - line[1][0]), abs(line[0][1] - line[1][1])
    bend = (angle(a, b) - angle(*line[:2]) + math.pi) % (2 * math.pi) - math.pi
    if abs(bend) > HOOK and (dy > HOOK_RISE if tail else dx > max(NEAR, 2 * dy)):
        return line                         # a hook, or the flat start of a corner
    return [along(a, b, min(0, project(line[0], a, b)))] + line[i + 1:]


def sharpen(line):
    """Replaces a short piece between two longer ones by a sharp corner."""
    i = 1
    while i + 2 < len(line):
        a, b, c, d = line[i - 1:i + 3]
        short = math.dist(b, c)
        if short < 100 and short < min(math.dist(a, b), math.dist(c, d)) \
                and abs(turn(a, b, c) + turn(b, c, d)) > math.radians(50):
            corner = crossing(a, b, c, d)
            if corner and math.dist(corner, b) < 110 and math.dist(corner, c) < 110:
                line = line[:i] + [corner] + line[i + 2:]
                continue
        i += 1
    return line


def unbend(line, limit):
    """Drops points where the direction hardly changes."""
    i = 1
    while i + 1 < len(line):
        if abs(turn(*line[i - 1:i + 2])) < limit:
            del line[i]
        else:
            i += 1
    return line


def merge(line):
    """Replaces neighbours within a line by their middle."""
    i = 1
    while i + 2 < len(line):
        if math.dist(*line[i:i + 2]) < NEAR:
            line[i:i + 2] = [along(*line[i:i + 2], .5)]
        else:
            i += 1
    return line


def clean(line):
    line = unbend(simplify([tuple(p) for p in line], TOLERANCE), BEND)
    line = trim(line)
    line = trim(line[::-1], tail=True)[::-1]
    return unbend(sharpen(merge(line)), BEND)


def axis_of(line, i):
    """1 if piece i shall be horizontal, 0 if vertical, else None."""
    a, b = line[i:i + 2]
    direction = angle(a, b)
    last = i == len(line) - 2
    corner = not last and turn(a, b, line[i + 2]) < -HOOK
    if math.dist(a, b) < 50:
        return None
    if -FLAT / 2 < direction < FLAT * (1.5 if corner else 1):
        return 1
    side = last and i > 0 and turn(line[i - 1], a, b) < -HOOK
    return 0 if abs(direction + math.pi / 2) < (BOX if side else UPRIGHT) else None


def straighten(line):
    """Makes nearly horizontal and nearly vertical pieces exactly so."""
    axes = [axis_of(line, i) for i in range(len(line) - 1)]
    line = [list(p) for p in line]
    for axis in (0, 1):
        start = None
        for i, found in enumerate(axes + [None]):
            if found == axis and start is None:
                start = i
            elif found != axis and start is not None:
                middle = (line[start][axis] + line[i][axis]) / 2
                for point in line[start:i + 1]:
                    point[axis] = middle
                start = None
    return [tuple(p) for p in line]


# ---------------------------------------------------------------- one character

def contacts(lines, outlines):
    """Ends that touch another stroke: (stroke, end, other stroke). An end is 0 or -1."""
    found = []
    for i, line in enumerate(lines):
        for end, before in ((0, 1), (-1, -2)):
            a, b = line[before], line[end]
            length = math.dist(a, b) or 1
            gap = 0
            for step in range(0, 90, 10):
                tip = along(a, b, 1 + step / length)
                others = [j for j in range(len(lines)) if j != i and inside(tip, outlines[j])]
                if others:
                    found += [(i, end, j) for j in others]
                    break
                gap += not inside(tip, outlines[i])
                if gap > 2:
                    break
    return found


def join(lines, touching):
    """Moves ends onto the strokes that they touch, and cuts off what sticks out there."""
    moves, cuts = {}, {}
    closing = {i for i, end, _ in touching if end == 0} & {i for i, end, _ in touching if end}
    for i, end, j in touching:
        a, b = lines[i][-2 if end else 1], lines[i][end]
        pieces = []
        for k, (c, d) in enumerate(zip(lines[j], lines[j][1:])):
            foot = along(c, d, min(1, max(0, project(b, c, d))))
            pieces.append((math.dist(b, foot), k, foot))
        _, k, foot = min(pieces)
        c, d = lines[j][k:k + 2]
        meet = crossing(a, b, c, d)
        if not meet or math.dist(meet, b) > GAP:
            meet = foot
            if math.dist(meet, b) > NEAR / 3:
                continue
        moves[i, end] = meet
        length = math.dist(c, d)
        bottom = i in closing and c[1] - d[1] > abs(c[0] - d[0])
        if k == 0 and math.dist(meet, c) < min(REACH, length / 2):
            cuts.setdefault((j, 0), []).append((math.dist(meet, c), meet))
        if k == len(lines[j]) - 2 and \
                math.dist(meet, d) < min(max(REACH, FOOT * length * bottom), length / 2):
            cuts.setdefault((j, -1), []).append((math.dist(meet, d), meet))
    before = [line[:] for line in lines]
    for (i, end), found in cuts.items():
        lines[i][end] = min(found)[1]
    for (i, end), meet in moves.items():
        lines[i][end] = meet
    for i, line in enumerate(before):
        if extent(lines[i]) < extent(line) / 2:         # a dot that would vanish
            lines[i] = line


def open_boxes(lines, touching):
    """Horizontal strokes in a box that touch only its left side: they shall touch the right
    side too."""
    pairs = {(i, j) for i, _, j in touching} | {(j, i) for i, _, j in touching}
    ends = {i for i, end, _ in touching if end == -1}
    for i, end, left in touching:
        (x0, y0), (x, y) = lines[i][-2:]
        if end == 0 and i not in ends and y0 == y and x0 < x:
            for j, line in enumerate(lines):
                if (left, j) in pairs and j != i and any(
                        a[0] == b[0] and b[1] - REACH < y < a[1] and x < a[0] < x + GAP
                        for a, b in zip(line, line[1:])):
                    yield i, -1, j


def glyph(data):
    """Polylines of a character of hanzi-writer-data."""
    lines = [clean(line) for line in data["medians"]]
    touching = contacts(lines, [flatten(path) for path in data["strokes"]])
    lines = [unbend(straighten(line), .02) for line in lines]
    touching += list(open_boxes(lines, touching))
    join(lines, touching)
    return lines


def strokes_of_file(path):
    """Polylines in a cell of 1 x 1, y up from the baseline."""
    with open(path, encoding="utf-8") as file:
        lines = glyph(json.load(file))
    return [[((x - LEFT) / WIDTH, (y - BASELINE) / HEIGHT) for x, y in line] for line in lines]
