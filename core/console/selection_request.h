#pragma once

#include "core/console/command_context.h"

/// One run of the prompt "Select objects:": clicks, windows, fences, polygons, keywords and handles, pass after pass.
class SelectionRequest {
public:
    /// Without `keywords` the usual ones are offered; a caller's own end the request with OdEdKeyword.
    SelectionRequest(CommandContextImpl& context, const QString& prompt, OdEd::Options options,
                     const OdEdKeywords& keywords, OdEdSSetTracker* tracker);

    OdDbSelectionSetPtr run(const OdDbSelectionSet* defaultSet);

private:
    using Mode = OdDbVisualSelection::Mode;

    /// False when the request is over.
    bool runPass();
    bool endsAtEmptyAnswer() const;
    void merge(const OdDbSelectionSet& picked, OdEd::Options ignored = 0);

    // These answer null when they have nothing to merge.
    OdDbSelectionSetPtr pickAtPoint();
    OdDbSelectionSetPtr pickByKeyword(int keyword);
    OdDbSelectionSetPtr pickByText(const QString& text);
    OdDbSelectionSetPtr pickRectangle(Mode mode, std::optional<OdGePoint3d> first = {});
    OdDbSelectionSetPtr pickAlongPoints(Mode mode);
    OdDbSelectionSetPtr visibleEntities(bool lastOnly) const;
    OdDbSelectionSetPtr selectInView(const OdGePoint3dArray& points, Mode mode) const;

    CommandContextImpl& m_context;
    OdDbUserIO& m_io;
    const QString m_prompt;
    OdEd::Options m_options;
    const bool m_hasOwnKeywords;
    const OdEdKeywords m_keywords;
    OdEdSSetTracker* m_tracker;
    OdDbSelectionSetPtr m_result;
};
