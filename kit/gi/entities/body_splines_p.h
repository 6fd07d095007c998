#pragma once

#include "kit/ge/nurb_curve.h"
#include "kit/ge/nurb_surface.h"
#include "kit/gi/entities/body_records_p.h"

#include <functional>
#include <memory>
#include <unordered_map>

/// Reads them from one body, each once, however many edges and faces refer to it.
class BodySplines {
public:
    using Word = BodyRecord::Word;

    explicit BodySplines(const BodyRecords& body) : body(body) {}

    /// The words at which those of a part begin that belong to itself, and "nullbs" for those that aren't stored.
    const std::vector<const Word*>& within(const BodyRecords::Part& part);
    static bool isStored(const Word& word) { return word.text == "nubs" || word.text == "nurbs"; }

    // Null for what is damaged.

    /// Of two coordinates in the parameters of a surface, or of three in space.
    std::shared_ptr<const OdGeNurbCurve3d> curve(const BodyRecords::Part& part, const Word& word, int coordinates = 3);
    std::shared_ptr<const OdGeNurbSurface> surface(const BodyRecords::Part& part, const Word& word);

    const BodyRecords& body;

private:
    std::unordered_map<const Word*, std::vector<const Word*>> m_words; ///< By the brace of their part.
    std::unordered_map<const Word*, std::shared_ptr<const OdGeNurbCurve3d>> m_curves;
    std::unordered_map<const Word*, std::shared_ptr<const OdGeNurbSurface>> m_surfaces;
};

/// Places along some neighbouring curves at the same parameter.
using SampleRow = std::array<OdGePoint3d, 5>;
/// Parameters between which the curves don't leave their chords further than `deviation`. They are smooth between the
/// `breaks`, of which the first and the last are in the result.
std::vector<double> flatSteps(const std::vector<double>& breaks, double deviation,
                              const std::function<SampleRow(double)>& rowAt);
