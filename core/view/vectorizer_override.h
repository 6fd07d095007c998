#pragma once

#include "kit/gi/vectorizer_override.h"

#include <functional>

class OdGsView;

/// The display switches of a Gs view, and the colours of a comparison. Grey wins over those.
class WfVectorizerOverride : public OdGiSwitchOverride {
public:
    /// May replace the colour of an entity. Called from many threads at once.
    using Coloring = std::function<void(const OdGiEntityPath&, OdCmEntityColor&)>;

    bool colorsByPath() const override { return comparisonColoring && !gray; }
    void overridePathColor(const OdGiEntityPath& path, OdCmEntityColor& color) override {
        comparisonColoring(path, color);
    }

    Coloring comparisonColoring;
};

/// The override of a Gs view. One that has none gets a copy of `initial`.
WfVectorizerOverride& installVectorizerOverride(OdGsView& view, const WfVectorizerOverride& initial = {});

/// An empty function gives the entities their own colours back.
void setComparisonColoring(OdGsView& view, WfVectorizerOverride::Coloring coloring);
