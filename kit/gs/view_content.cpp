#include "kit/gs/view_content.h"

#include "kit/db/records/objects.h"
#include "kit/db/records/symbols.h"
#include "kit/gs/scene/scene.h"

namespace gs {
namespace {

std::vector<Item> itemsOf(const Block& block, const std::unordered_set<OdDbObjectId>& entities) {
    // Under the cursor there is one, and comparing with it is far cheaper than hashing.
    const OdDbObjectId only = entities.size() == 1 ? *entities.begin() : OdDbObjectId();
    std::vector<Item> items;
    for (const Batch& batch : block.batches) {
        if (batch.isPending())
            continue;
        Item item{&batch, block.id};
        for (uint32_t i = 0; i < batch.entities.size(); ++i) {
            if (only.isNull() ? entities.count(batch.entities[i]) > 0 : batch.entities[i] == only)
                item.entities.push_back(i);
        }
        if (!item.entities.empty())
            items.push_back(std::move(item));
    }
    return items;
}

OdDbObjectId blockShownBy(OdDbObjectId id) {
    if (const auto* layout = id.data<LayoutData>())
        return layout->block;
    return id.data<BlockRecordData>() ? id : id.ownerId();
}

} // namespace

ViewContent::~ViewContent() {
    keepFaces(false);
    for (const OdGsModelPtr& model : m_models)
        model->m_views.erase(std::find(model->m_views.begin(), model->m_views.end(), &m_view));
}

void ViewContent::use(OdGsModel& model) {
    if (std::find(m_models.begin(), m_models.end(), &model) != m_models.end())
        return;
    m_models.emplace_back(&model);
    model.m_views.push_back(&m_view);
    model.m_scene->keepFacesFor(this, m_keepsFaces);
}

ViewContent::Space& ViewContent::spaceOf(OdDbObjectId block, OdGsModel& model) {
    for (Space& space : m_spaces) {
        if (space.block == block && space.model == &model)
            return space;
    }
    model.m_scene->block(block);
    return m_spaces.emplace_back(Space{&model, block});
}

void ViewContent::add(const OdGiDrawable& drawable, OdGsModel& model) {
    use(model);
    const OdDbObjectId id = drawable.id();
    if (id.isNull()) {
        if (!m_transientOf.count(&drawable)) {
            m_transientOf[&drawable] = m_transients.insert(m_transients.end(), {&drawable, &model});
            makeStale(m_transients.back());
        }
        noteChange(model);
        return;
    }
    const OdDbObjectId block = blockShownBy(id);
    if (!block.data<BlockRecordData>())
        return;
    Space& space = spaceOf(block, model);
    if (id.data<EntityData>())
        space.entities.insert(id);
    else
        space.whole = true;
    if (id.data<LayoutData>() && block != id.database()->getModelSpaceId())
        space.layout = id;
    ++m_spacesRevision;
}

bool ViewContent::erase(const OdGiDrawable* drawable, OdDbObjectId id) {
    if (const auto known = m_transientOf.find(drawable); known != m_transientOf.end()) {
        // Its destructor may come back here, so it must go last.
        const OdGiDrawablePtr last = known->second->drawable;
        noteChange(*known->second->model);
        m_transients.erase(known->second);
        m_transientOf.erase(known);
        return true;
    }
    const OdDbObjectId block = blockShownBy(id);
    bool found = false;
    for (Space& space : m_spaces) {
        if (space.block != block)
            continue;
        if (id == block || id.data<LayoutData>()) {
            found |= std::exchange(space.whole, false);
            space.layout = {};
        }
        found |= space.entities.erase(id) > 0;
    }
    m_spacesRevision += found;
    return found;
}

void ViewContent::eraseAll() {
    const std::list<Transient> last = std::exchange(m_transients, {});
    m_transientOf.clear();
    m_staleTransients.clear();
    m_spaces.clear();
    ++m_spacesRevision;
    ++m_transientsRevision;
    ++m_restingRevision;
}

void ViewContent::keepFaces(bool keeps) {
    m_keepsFaces = keeps;
    for (const OdGsModelPtr& model : m_models)
        model->m_scene->keepFacesFor(this, keeps);
}

void ViewContent::makeStale(Transient& transient) {
    if (!std::exchange(transient.stale, true))
        m_staleTransients.push_back(transient.drawable);
}

void ViewContent::noteChange(const OdGsModel& modelOfTransient) {
    ++m_transientsRevision;
    m_restingRevision += modelOfTransient.renderType() == OdGsModel::kMain;
}

bool ViewContent::markModified(const OdGiDrawable* drawable) {
    const auto known = m_transientOf.find(drawable);
    if (known == m_transientOf.end())
        return false;
    makeStale(*known->second);
    noteChange(*known->second->model);
    return true;
}

void ViewContent::markTransients(const TransientTest& affected, bool directOnly) {
    for (Transient& transient : m_transients) {
        if (directOnly && transient.model->renderType() != OdGsModel::kDirect)
            continue;
        if (!transient.stale && affected(transient.batch, transient.viewDependent)) {
            makeStale(transient);
            noteChange(*transient.model);
        }
    }
}

void ViewContent::markAllTransients(bool directOnly) {
    markTransients([](const Batch&, bool) { return true; }, directOnly);
}

bool ViewContent::refresh(const OdGiVectorizerOptions& forTransients, QDeadlineTimer deadline) {
    bool isWhole = true;
    if (m_refreshed != drawingRevision()) {
        for (const OdGsModelPtr& model : m_models)
            isWhole &= model->m_scene->refresh(deadline);
        for (Space& space : m_spaces) {
            const Block& block = space.model->m_scene->block(space.block);
            space.items = space.whole || space.entities.empty() ? std::vector<Item>() : itemsOf(block, space.entities);
            for (size_t i = 0; space.whole && i < block.batches.size(); ++i) {
                if (!block.batches[i].isPending())
                    space.items.push_back({&block.batches[i], block.id});
            }
        }
        markTransients([](const Batch& batch, bool) { return !batch.blocks.empty(); });
        if (isWhole)
            m_refreshed = drawingRevision();
    }
    refreshTransients(forTransients);
    return isWhole;
}

void ViewContent::refreshTransients(const OdGiVectorizerOptions& options) {
    if (m_staleTransients.empty())
        return;
    BatchBuilder builder;
    OdGiVectorizer vectorizer(builder, options);
    // What becomes stale by this drawing waits for the next.
    for (size_t left = m_staleTransients.size(); left > 0 && !m_staleTransients.empty(); --left) {
        // Taken out first: one that raises is not asked again at every paint.
        const auto known = m_transientOf.find(m_staleTransients.front());
        m_staleTransients.pop_front();
        if (known == m_transientOf.end() || !std::exchange(known->second->stale, false))
            continue;
        Transient& transient = *known->second;
        transient.viewDependent = vectorizer.draw(*transient.drawable);
        builder.endEntity({});
        transient.batch = builder.take();
        transient.model->m_scene->complete(transient.batch);
    }
}

std::vector<Item> ViewContent::drawingItems() const {
    std::vector<Item> items;
    for (const Space& space : m_spaces)
        items.insert(items.end(), space.items.begin(), space.items.end());
    return items;
}

std::vector<Item> ViewContent::transientItems(OdGsModel::RenderType type) const {
    std::vector<Item> items;
    for (const Transient& transient : m_transients) {
        if (transient.model->renderType() == type && !transient.batch.primitives.empty())
            items.push_back({&transient.batch, {}, transient.drawable});
    }
    return items;
}

void ViewContent::forEachHighlight(const std::function<void(std::vector<Item>, const Highlights&)>& use) const {
    for (const Space& space : m_spaces) {
        Scene& scene = *space.model->m_scene;
        std::unordered_set<OdDbObjectId> lit;
        for (const OdDbObjectId id : scene.highlights().outermost()) {
            if (id.ownerId() == space.block && (space.whole || space.entities.count(id)))
                lit.insert(id);
        }
        if (!lit.empty())
            use(itemsOf(scene.block(space.block), lit), scene.highlights());
    }
}

OdDbObjectId ViewContent::sheetLayout() const {
    for (const Space& space : m_spaces) {
        if (space.layout.isValid())
            return space.layout;
    }
    return {};
}

uint64_t ViewContent::drawingRevision() const {
    uint64_t revision = m_spacesRevision;
    for (const OdGsModelPtr& model : m_models)
        revision += model->m_scene->revision();
    return revision;
}

uint64_t ViewContent::overlayRevision() const {
    uint64_t revision = m_transientsRevision;
    for (const OdGsModelPtr& model : m_models)
        revision += model->m_scene->highlights().revision();
    return revision;
}

} // namespace gs
