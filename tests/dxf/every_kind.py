"""Has ezdxf write a drawing with every kind of entity that it knows. every_kind_test.cpp expects these values."""

import sys

import ezdxf
from ezdxf.enums import TextEntityAlignment
from ezdxf.math import Vec2
from ezdxf.render import forms, mleader

drawing = ezdxf.new("R2018", setup=True)
model = drawing.modelspace()
drawing.layers.add("墙", color=3, linetype="DASHED", lineweight=35).lock()

model.add_line((1, 2, 3), (4, 5, 6), dxfattribs={
    "layer": "墙", "true_color": 0x102030, "lineweight": 50, "ltscale": 2, "linetype": "CENTER", "thickness": 7})
model.add_circle((1, 2, 3), 4, dxfattribs={"extrusion": (0, 0, -1), "color": 5})
model.add_arc((1, 2), 3, 30, 120)
model.add_ellipse((1, 2), (3, 4), 0.5, 1, 2)
model.add_ray((1, 2), (0, 1))
model.add_xline((3, 4), (1, 0))
model.add_point((7, 8, 9))
model.add_lwpolyline([(0, 0, 1, 2, 0), (5, 0, 0, 0, 0.5), (5, 5, 0, 0, 0)], close=True, dxfattribs={"elevation": 3})
model.add_polyline2d([(0, 0, 1), (4, 0, 0)], format="xyb")
model.add_polyline3d([(0, 0, 0), (1, 2, 3)])
model.add_polymesh((2, 3))
model.add_polyface().append_face([(0, 0, 0), (1, 0, 0), (1, 1, 1)])
model.add_rational_spline([(0, 0), (1, 2), (3, 2), (4, 0)], [1, 2, 3, 1])
model.add_helix(radius=2, pitch=1.5, turns=4)
model.add_solid([(0, 0), (2, 0), (0, 2), (2, 3)])
model.add_trace([(0, 0), (2, 0), (0, 1), (2, 1)])
model.add_3dface([(0, 0, 0), (1, 0, 1), (1, 1, 2)])
model.add_shape("BOX", (1, 2), 3)
model.add_mline([(0, 0), (10, 0), (10, 10)], dxfattribs={"scale_factor": 2})
forms.cube().render_mesh(model)
model.add_text("平面 %%d", height=2, rotation=90, dxfattribs={"width": 0.8}).set_placement(
    (3, 4), align=TextEntityAlignment.TOP_RIGHT)
model.add_mtext("图" * 300, dxfattribs={"insert": (5, 6), "char_height": 2, "width": 40}).set_bg_color(2, scale=2)

pattern = model.add_hatch()
pattern.set_pattern_fill("ANSI31", scale=2)
pattern.paths.add_polyline_path([(0, 0, 0), (9, 0, 0.25), (9, 9, 0)])
edges = pattern.paths.add_edge_path()
edges.add_line((1, 1), (2, 1))
edges.add_arc((2, 2), 1, 270, 360)
edges.add_ellipse((2, 2), (1, 0), 0.5, 0, 90)
edges.add_spline(control_points=[(2, 2.5), (1.5, 3), (1, 2), (1, 1)], knot_values=[0, 0, 0, 0, 1, 1, 1, 1])
fill = model.add_hatch()
fill.paths.add_polyline_path([(0, 0), (10, 0), (10, 10), (0, 10)])
fill.paths.add_polyline_path([(2, 2), (6, 2), (4, 6)])
fill.set_gradient((1, 2, 3), (4, 5, 6), rotation=90)

door = drawing.blocks.new("Door", base_point=(1, 1))
door.add_attdef("NO", (0, 0), "0", dxfattribs={"prompt": "Number?"})
model.add_blockref("Door", (2, 3), dxfattribs={"xscale": -2, "rotation": 180}).add_attrib("NO", "17", (2, 3))
model.add_blockref("Door", (0, 0)).grid((2, 3), (4, 5))

for dimension in (model.add_linear_dim((0, 3), (0, 0), (4, 1), angle=90),
                  model.add_angular_dim_2l((3, 3), ((0, 0), (5, 0)), ((0, 1), (0, 5))),
                  model.add_angular_dim_3p((3, 3), (0, 0), (5, 0), (0, 6)),
                  model.add_arc_dim_3p((3, 3), (0, 0), (2, 0), (0, 2)),
                  model.add_radius_dim((1, 1), radius=2, angle=0),
                  model.add_diameter_dim((1, 1), radius=2, angle=0),
                  model.add_ordinate_x_dim((3, 4), (0, 2))):
    dimension.render()
model.add_leader([(0, 0), (2, 2), (4, 2)])
model.new_entity("TOLERANCE", {"insert": (1, 2), "content": "0.1%%vA"})
leader = model.add_multileader_mtext("Standard")
leader.set_content("note")
leader.add_leader_line(mleader.ConnectionSide.left, [Vec2(-9, -8)])
leader.build(Vec2(5, 5))

model.add_image(drawing.add_image_def("plan.png", (640, 320)), (1, 2), (64, 32)).set_boundary_path([(0, 0), (9, 0), (0, 9)])
model.add_wipeout([(0, 0), (4, 4)])
model.add_underlay(drawing.add_underlay_def("plan.pdf", "pdf", "2"), (1, 2), scale=3)
drawing.layout("Layout1").add_viewport((5, 6), (8, 4), (20, 30), 40).frozen_layers = ["墙"]
drawing.saveas(sys.argv[1])
