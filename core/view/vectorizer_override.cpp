#include "core/view/vectorizer_override.h"

#include "kit/gs/view.h"

WfVectorizerOverride& installVectorizerOverride(OdGsView& view, const WfVectorizerOverride& initial) {
    if (!dynamic_cast<WfVectorizerOverride*>(view.vectorizerOverride()))
        view.setVectorizerOverride(std::make_unique<WfVectorizerOverride>(initial));
    return static_cast<WfVectorizerOverride&>(*view.vectorizerOverride());
}

void setComparisonColoring(OdGsView& view, WfVectorizerOverride::Coloring coloring) {
    installVectorizerOverride(view).comparisonColoring = std::move(coloring);
    view.invalidate();
}
