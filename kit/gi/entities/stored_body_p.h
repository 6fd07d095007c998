#pragma once

#include "kit/ge/curve.h"
#include "kit/gi/entities/body_records_p.h"
#include "kit/gi/path.h"

/// How the records of a solid modeller's body hang together.
class StoredBody {
public:
    StoredBody(const QByteArray& body, bool binary) : m_records(readBodyRecords(body, binary)) {}

    const std::vector<BodyRecord>& records() const { return m_records; }
    OdGeMatrix3d transform() const;

    /// The linked records of a type, in order. Their places among the links differ between versions.
    std::vector<const BodyRecord*> linked(const BodyRecord& record, std::string_view type) const;

    static bool isEdge(const BodyRecord& record) { return record.is("edge") && !record.is("coedge"); }
    /// Whether a part runs or faces against what it lies on. Old versions write that as a number.
    static bool isReversed(const BodyRecord& part) {
        return part.words.empty() ? part.number(0) == 1 : part.words[0].text == "reversed";
    }

    /// A part of a curve, in the direction of the curve.
    struct Stretch {
        std::unique_ptr<OdGeCurve3d> curve; ///< Null where it can't be told.
        OdGeInterval range;

        OdGiPath path() const;
    };
    Stretch stretchOf(const BodyRecord& edge) const;

private:
    std::vector<BodyRecord> m_records;
};
