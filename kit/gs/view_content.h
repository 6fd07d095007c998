#pragma once

#include "kit/db/drawable.h"
#include "kit/gi/vectorizer.h"
#include "kit/gs/model.h"
#include "kit/gs/paint/shot.h"
#include "kit/gs/scene/batch_builder.h"

#include <QDeadlineTimer>
#include <deque>
#include <list>
#include <unordered_set>

namespace gs {

class Highlights;

/// What was added to one view, and the items that it comes to.
class ViewContent {
public:
    explicit ViewContent(OdGsView& view) : m_view(view) {}
    ~ViewContent();

    void add(const OdGiDrawable& drawable, OdGsModel& model);
    bool erase(const OdGiDrawable* drawable, OdDbObjectId id);
    void eraseAll();
    /// Whether the items shall have faces.
    void keepFaces(bool keeps);

    /// False when it is not a transient drawable of this view.
    bool markModified(const OdGiDrawable* drawable);
    using TransientTest = std::function<bool(const Batch&, bool viewDependent)>;
    void markTransients(const TransientTest& affected, bool directOnly = false);
    void markAllTransients(bool directOnly = false);

    /// Makes whatever geometry is missing. The items below are good from here to the next change of a database.
    /// False when the deadline came first, and they are only a part of the drawing.
    bool refresh(const OdGiVectorizerOptions& forTransients, QDeadlineTimer deadline);
    std::vector<Item> drawingItems() const;
    /// Those that were added with a model of this type.
    std::vector<Item> transientItems(OdGsModel::RenderType type) const;
    /// Calls `use` for each model in which something of this view is lit.
    void forEachHighlight(const std::function<void(std::vector<Item>, const Highlights&)>& use) const;
    /// The paper layout whose sheet is shown, or null.
    OdDbObjectId sheetLayout() const;

    // These only grow, and do so whenever what they stand for may look different.
    uint64_t drawingRevision() const;
    uint64_t overlayRevision() const;
    /// Of the transient drawables of main models.
    uint64_t restingRevision() const { return m_restingRevision; }

private:
    /// A block, whole or some of its entities.
    struct Space {
        OdGsModel* model;
        OdDbObjectId block;
        OdDbObjectId layout;
        bool whole = false;
        std::unordered_set<OdDbObjectId> entities;
        std::vector<Item> items;
    };
    struct Transient {
        OdGiDrawablePtr drawable;
        OdGsModel* model;
        Batch batch;
        bool stale = false, viewDependent = false;
    };

    void use(OdGsModel& model);
    void makeStale(Transient& transient);
    void noteChange(const OdGsModel& modelOfTransient);
    Space& spaceOf(OdDbObjectId block, OdGsModel& model);
    void refreshTransients(const OdGiVectorizerOptions& options);

    OdGsView& m_view;
    std::vector<OdGsModelPtr> m_models;
    bool m_keepsFaces = false;
    std::vector<Space> m_spaces;
    std::list<Transient> m_transients;
    std::unordered_map<const OdGiDrawable*, std::list<Transient>::iterator> m_transientOf;
    /// A look through all at each paint would take longer than the paint. Some may have been erased since.
    std::deque<const OdGiDrawable*> m_staleTransients;
    uint64_t m_spacesRevision = 1, m_transientsRevision = 1, m_restingRevision = 1, m_refreshed = 0;
};

} // namespace gs
