/*
 * Turns the bits of described classes into groups and back, running one description in either
 * direction through a GroupIo. Towards groups, describeBits() reads what the reader has left and
 * then puts the reader back. Towards bits, canMakeBits() runs the description without a writer and
 * makeBits() runs it again with one, so makeBits() needs a yes for the same name, contents and
 * version.
 */
#include "kit/dwg/groups/group_forms.h"

#include "kit/base/dxf_code.h"
#include "kit/dwg/groups/descriptions_p.h"
#include "kit/dwg/io/field_reader.h"
#include "kit/dwg/io/field_writer.h"

#include <unordered_map>

namespace dwg {
namespace {

// One name may have several descriptions, told apart by use and version range. The map keeps
// pointers into the lists, so these must outlive it.
const Description* findDescription(const OdString& dxfName, Description::Use use, DwgVersion version) {
    static const auto byName = [] {
        std::unordered_multimap<QString, const Description*> all;
        for (OdSpan<const Description> list : {smallClasses(), renderingClasses(), scaleContextClasses(),
                                               dynamicBlockClasses(), tableStyleClasses(), tableClasses()})
            for (const Description& one : list)
                all.emplace(one.dxfName, &one);
        return all;
    }();
    for (auto [next, end] = byName.equal_range(dxfName); next != end; ++next)
        if (const Description* one = next->second; one->use == use && version >= one->since && version <= one->until)
            return one;
    return nullptr;
}

const OdResBufChain& chainOf(const CarriedData& contents, Description::Use use) {
    return use == Description::Groups ? contents.groups : contents.streams->values;
}

// Fills the chain only if the description ends exactly where the data does; an overrun, leftover
// data or Damage leaves it as it was.
void readChain(FieldReader& io, const Description& description, OdResBufChain& chain) {
    const InStreams start = io.in;
    try {
        GroupIo groups(io);
        description.describe(groups);
        if (!io.in.overrun() && io.in.data.left() == 0)
            chain = groups.groups();
    } catch (const Damage&) {
        // another form than ours: the bits are all that we keep
    }
    // Done after a failure too, so that a second description starts from the same place.
    io.in = start;
}

// An id under a text code gives way to the symbol's name, or to an empty text if it leads to no
// symbol.
void putNamesForIds(OdResBufChain& groups) {
    for (OdResBuf& group : groups) {
        if (group.holds<OdDbObjectId>() && OdDxfCode::isText(OdDxfCode::type(group.restype()))) {
            const auto* symbol = group.getObjectId().data<SymbolData>();
            group.value() = symbol ? symbol->name : OdString();
        }
    }
}

// Values go first; groups are tried only if the values are empty, lack a description or don't fit
// completely.
const Description* usableDescription(const OdString& dxfName, const CarriedData& contents, DwgVersion version) {
    for (Description::Use use : {Description::Values, Description::Groups}) {
        const Description* description = findDescription(dxfName, use, version);
        if (!description || chainOf(contents, use).empty())
            continue;
        try {
            GroupIo trial(chainOf(contents, use), version, nullptr);
            description->describe(trial);
            if (trial.tookAll())
                return description;
        } catch (const Damage&) {
            // groups that make no sense
        }
    }
    return nullptr;
}

} // namespace

void describeBits(FieldReader& io, const OdString& dxfName, CarriedData& contents) {
    if (const Description* description = findDescription(dxfName, Description::Values, io.version()))
        readChain(io, *description, contents.streams.ensure().values);
    if (const Description* description = findDescription(dxfName, Description::Groups, io.version())) {
        readChain(io, *description, contents.groups);
        // Queued again from inside the first call, which puts it behind whatever the list holds by
        // then. `io` and `contents` are held by reference and must live until it has run.
        io.later.push_back([&io, &contents](const OdDbDatabase&) {
            io.later.push_back([&contents](const OdDbDatabase&) { putNamesForIds(contents.groups); });
        });
    }
}

bool canMakeBits(const OdString& dxfName, const CarriedData& contents, DwgVersion version) {
    return usableDescription(dxfName, contents, version);
}

void makeBits(FieldWriter& io, const OdString& dxfName, const CarriedData& contents) {
    const Description& description = *usableDescription(dxfName, contents, io.version());
    GroupIo groups(chainOf(contents, description.use), io.version(), &io);
    description.describe(groups);
    if (groups.simplified())
        io.plan.notices().add(OdDbNotices::Converted, dxfName + " to the form of this version");
}

} // namespace dwg
