/*
 * Passes a record, whether read or written, to the exchange overload for its concrete data type.
 */
#pragma once

#include "kit/dwg/fields/curves.h"
#include "kit/dwg/fields/dimensions.h"
#include "kit/dwg/fields/modeler.h"
#include "kit/dwg/fields/objects.h"
#include "kit/dwg/fields/rendering.h"
#include "kit/dwg/fields/shapes.h"
#include "kit/dwg/fields/symbols.h"
#include "kit/dwg/fields/texts.h"
#include "kit/dwg/fields/views.h"
#include "kit/dwg/objects/carried.h"

namespace dwg {

/// The fields of the record's own kind.
template <class Io> void exchangeKind(Io& io, Of<Io, ObjectData>& record) {
    // The check is made at compile time, so HeaderData needs no exchange overload and none of its
    // fields are moved here.
    visitRecord(record, [&io](auto& d) {
        if constexpr (!std::is_same_v<std::decay_t<decltype(d)>, HeaderData>)
            exchange(io, d);
    });
}

} // namespace dwg
