#include "kit/db/audit.h"

#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database_p.h"
#include "kit/db/records/all.h"

#include <QSet>

#include <unordered_set>

namespace {

OdString hexHandle(OdDbObjectId id) {
    return QString::number(qulonglong(id.handle()), 16).toUpper();
}

class Auditor {
public:
    Auditor(OdDbDatabase& database, OdDbAuditInfo& info)
        : m_database(database), m_header(database.header()), m_info(info) {}

    void run() {
        const OdDbUndoBlock step(m_database);
        const OdDbObjectIdArray objects = m_database.allObjects();
        for (size_t table = 0; table < kSymbolTableCount; ++table)
            checkNames(OdDbTableType(table));
        for (const OdDbObjectId block : m_database.symbols(OdDbTableType::Block))
            checkMembers(block);
        for (const OdDbObjectId id : objects) {
            if (id.data<EntityData>())
                checkEntity(id);
            if (id.data<DictionaryData>())
                checkDictionary(id);
            if (id.isValid())
                checkExtension(id);
        }
        checkBlockRings();
        checkOwnerRings(objects);
        m_info.printInfo(QString("%1 objects audited").arg(objects.size()));
        m_info.printInfo(QString("Total errors found %1 fixed %2").arg(m_info.numErrors()).arg(m_info.numFixes()));
    }

private:
    /// Reports a fault, and tells whether to mend it.
    bool found(OdDbObjectId id, const OdString& value, const char* validation, const OdString& remedy) {
        m_info.errorsFound(1);
        m_info.errorsFixed(m_info.fixErrors());
        m_info.printError(id, value, validation, remedy);
        return m_info.fixErrors();
    }

    void eraseIf(bool isFaulty, OdDbObjectId id, const OdString& value, const char* validation) {
        if (isFaulty && id.isValid() && found(id, value, validation, "Erased"))
            (void)m_database.erase(id);
    }

    void checkNames(OdDbTableType table) {
        QSet<QString> names;
        for (const OdDbObjectId id : m_database.symbols(table)) {
            const SymbolData& record = *id.data<SymbolData>();
            const auto* style = record.as<TextStyleData>();
            if ((style && style->isShapeFile) || record.is<ViewportRecordData>())
                continue;
            const bool isRepeated = names.contains(record.name.toCaseFolded());
            names.insert(record.name.toCaseFolded());
            if (!isRepeated && !record.name.isEmpty())
                continue;
            const OdString name =
                unusedName(m_database, table, record.name.startsWith('*') ? record.name.left(2) : record.name + "_");
            if (found(id, "Name \"" + record.name + '"', isRepeated ? "Repeated" : "Empty", name))
                m_database.edit<SymbolData>(id)->name = name;
        }
    }

    void checkMembers(OdDbObjectId block) {
        OdDbObjectIdArray members;
        for (const OdDbObjectId id : block.data<BlockRecordData>()->entities) {
            const bool belongs =
                id.isErased() || (id.data<EntityData>() && id.ownerId() == block && m_listed.insert(id).second);
            if (belongs || !found(block, "Entity " + hexHandle(id), "Missing, repeated or of another block", "Removed"))
                members.push_back(id);
        }
        if (members.size() != block.data<BlockRecordData>()->entities.size())
            m_database.edit<BlockRecordData>(block)->entities = std::move(members);
    }

    template <class Target, class Data>
    void checkReference(OdDbObjectId id, OdDbObjectId Data::*field, const char* what, OdDbObjectId remedy) {
        const auto* data = id.data<Data>();
        if (data && !(data->*field).template data<Target>() &&
            found(id, what, "Missing", remedy.isNull() ? "ByLayer" : symbolName(remedy)))
            (*m_database.edit<Data>(id)).*field = remedy;
    }

    template <class Data> void checkPositive(OdDbObjectId id, double Data::*field, const char* what, double remedy) {
        const auto* data = id.data<Data>();
        if (data && !(data->*field > 0 && std::isfinite(data->*field)) &&
            found(id, QString("%1 %2").arg(what).arg(data->*field), "Above 0", QString::number(remedy)))
            (*m_database.edit<Data>(id)).*field = remedy;
    }

    template <class... Data> void checkNormal(OdDbObjectId id) {
        const auto check = [&](const auto* data) {
            if (data && !(data->normal.length() > 1e-12) && found(id, "Normal", "Has a direction", "0,0,1"))
                m_database.edit<std::decay_t<decltype(*data)>>(id)->normal = OdGeVector3d::kZAxis;
        };
        (check(id.data<Data>()), ...);
    }

    void checkEntity(OdDbObjectId id) {
        const EntityData& entity = *id.data<EntityData>();
        checkReference<LayerData>(id, &EntityData::layer, "Layer", m_header.layerZero);
        if (!entity.linetype.isNull())
            checkReference<LinetypeData>(id, &EntityData::linetype, "Line type", {});
        checkReference<TextStyleData>(id, &TextData::style, "Text style", m_header.vars.textstyle);
        checkReference<TextStyleData>(id, &MTextData::style, "Text style", m_header.vars.textstyle);
        checkReference<DimStyleData>(id, &DimensionData::style, "Dimension style", m_header.vars.dimstyle);
        checkReference<DimStyleData>(id, &LeaderData::style, "Dimension style", m_header.vars.dimstyle);
        checkReference<DimStyleData>(id, &ToleranceData::style, "Dimension style", m_header.vars.dimstyle);
        checkPositive(id, &TextData::height, "Height", m_header.vars.textsize > 0 ? m_header.vars.textsize : 1);
        checkNormal<CircularData, EllipseData, PolylineData, Polyline2dData, QuadrangleData, HatchData, TextData,
                    MTextData, BlockReferenceData>(id);

        if (const auto* reference = entity.as<BlockReferenceData>())
            eraseIf(!reference->block.data<BlockRecordData>() && !entity.is<TableData>(), id, "Block", "Missing");
        if (const auto* circle = entity.as<CircularData>())
            eraseIf(!std::isfinite(circle->radius) || !circle->center.isFinite(), id, "Centre or radius", "A number");
        if (const auto* line = entity.as<LineData>())
            eraseIf(!line->start.isFinite() || !line->end.isFinite(), id, "End point", "A number");
        if (const auto* spline = entity.as<SplineData>())
            eraseIf(spline->controlPoints.empty() && spline->fitPoints.empty(), id, "Points", "At least one");
        if (id.isValid())
            checkIsListed(id);
    }

    /// An entity that no block lists would never be shown or saved.
    void checkIsListed(OdDbObjectId id) {
        const ObjectData& entity = *id.data();
        const bool isPart = entity.is<VertexData>() || entity.is<FaceRecordData>() || entity.is<AttributeData>() ||
                            entity.is<SequenceEndData>() || entity.is<BlockBeginData>() || entity.is<BlockEndData>();
        if (isPart || entity.owner.isValid() != bool(entity.owner.data<BlockRecordData>())) {
            eraseIf(!entity.owner.isValid(), id, "Owner", "Missing");
            return;
        }
        if (m_listed.count(id) || !found(id, "Owner", "Lists the entity", "Appended"))
            return;
        const OdDbObjectId block = entity.owner.isValid() ? entity.owner : m_header.modelSpace;
        rawRecord<BlockRecordData>(block)->entities.push_back(id);
        m_database.edit<ObjectData>(id)->owner = block;
    }

    void checkDictionary(OdDbObjectId id) {
        std::vector<DictionaryData::Entry> entries;
        for (const DictionaryData::Entry& entry : id.data<DictionaryData>()->entries) {
            const bool isMissing = !entry.object.isValid() && !entry.object.isErased();
            const bool holdsRoot = entry.object == id || entry.object == m_header.namedObjects;
            if ((isMissing || holdsRoot) &&
                found(id, "Entry \"" + entry.name + '"', isMissing ? "Missing" : "Holds itself", "Removed"))
                continue;
            entries.push_back(entry);
            if (entry.object.isValid() && !holdsRoot && !entry.object.ownerId().isValid() &&
                found(entry.object, "Owner", "Missing", hexHandle(id)))
                m_database.edit<ObjectData>(entry.object)->owner = id;
        }
        if (entries.size() != id.data<DictionaryData>()->entries.size())
            m_database.edit<DictionaryData>(id)->entries = std::move(entries);
    }

    void checkExtension(OdDbObjectId id) {
        const OdDbObjectId dictionary = id.data()->extra->extensionDictionary;
        if (!dictionary.isNull() && !dictionary.isErased() && !dictionary.data<DictionaryData>() &&
            found(id, "Extension dictionary", "Missing", "Removed"))
            m_database.edit<ObjectData>(id)->extra.ensure().extensionDictionary = {};
    }

    /// Depth first with a stack of its own: blocks may nest deeper than calls can.
    void checkBlockRings() {
        enum State { Unseen, Open, Done };
        std::unordered_map<OdDbObjectId, State> states;
        std::vector<std::pair<OdDbObjectId, size_t>> path;
        const auto enter = [&](OdDbObjectId block) {
            if (states[block] == Unseen) {
                states[block] = Open;
                path.emplace_back(block, 0);
            }
        };
        for (const OdDbObjectId root : m_database.symbols(OdDbTableType::Block)) {
            for (enter(root); !path.empty();) {
                const OdDbObjectIdArray& entities = path.back().first.data<BlockRecordData>()->entities;
                if (path.back().second == entities.size()) {
                    states[path.back().first] = Done;
                    path.pop_back();
                    continue;
                }
                const OdDbObjectId id = entities[path.back().second++];
                const auto* reference = id.data<BlockReferenceData>();
                if (!reference || !reference->block.data<BlockRecordData>())
                    continue;
                eraseIf(states[reference->block] == Open, id, "Block \"" + symbolName(reference->block) + '"',
                        "Holds itself");
                enter(reference->block);
            }
        }
    }

    /// Objects that own each other in a ring hang on nothing.
    void checkOwnerRings(const OdDbObjectIdArray& objects) {
        std::unordered_map<OdDbObjectId, OdDbObjectId> reachedFrom;
        for (const OdDbObjectId start : objects) {
            if (start.data<EntityData>())
                continue;
            OdDbObjectId id = start;
            while (id.isValid() && reachedFrom.emplace(id, start).second)
                id = id.ownerId();
            if (id.isValid() && reachedFrom[id] == start && found(id, "Owner", "Owns itself in a ring", "Removed"))
                m_database.edit<ObjectData>(id)->owner = {};
        }
    }

    OdDbDatabase& m_database;
    const HeaderData& m_header;
    OdDbAuditInfo& m_info;
    std::unordered_set<OdDbObjectId> m_listed;
};

} // namespace

void OdAuditInfo::printError(const OdString& name, const OdString& value, const OdString& validation,
                             const OdString& defaultValue) {
    setLastInfo({name, value, validation, defaultValue, true});
}

void OdAuditInfo::printInfo(const OdString& text) {
    setLastInfo({text});
}

void OdDbAuditInfo::printError(OdDbObjectId object, const OdString& value, const OdString& validation,
                               const OdString& defaultValue) {
    const OdString name = object.isValid() ? odDbClassOf(*object.data())->name() : "Object";
    printError(OdString(name + '(' + hexHandle(object) + ')'), value, validation, defaultValue);
}

void OdDbDatabase::auditDatabase(OdDbAuditInfo* info) {
    if (!info || header().modelSpace.isNull())
        throw OdError(eInvalidInput);
    Auditor(*this, *info).run();
}
