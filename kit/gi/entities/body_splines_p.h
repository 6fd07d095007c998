#pragma once

#include "kit/ge/nurb_curve.h"
#include "kit/ge/nurb_surface.h"
#include "kit/gi/entities/body_records_p.h"

#include <functional>

// B-splines in the records of bodies, behind a word "nubs" or "nurbs". What is damaged comes out empty.

bool isSpline(const BodyRecord::Word& word);
/// Of two coordinates in the parameters of a surface, or of three in space.
OdGeNurbCurve3d splineAt(const BodyRecord& record, const BodyRecord::Word& word, int coordinates = 3);
OdGeNurbSurface surfaceSplineAt(const BodyRecord& record, const BodyRecord::Word& word);

/// Places along some neighbouring curves at the same parameter.
using SampleRow = std::array<OdGePoint3d, 5>;
/// Parameters between which the curves don't leave their chords further than `deviation`. They are smooth between the
/// `breaks`, of which the first and the last are in the result.
std::vector<double> flatSteps(const std::vector<double>& breaks, double deviation,
                              const std::function<SampleRow(double)>& rowAt);
