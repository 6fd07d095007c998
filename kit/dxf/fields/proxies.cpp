/*
 * Packs the DWG bits of an object into the groups of a proxy record and unpacks them again.
 * fitsInShell answers beforehand whether a file version can carry the contents; shellOf then
 * writes the version, the counted texts and data and the references in a fixed order.
 * streamsInShell takes them in any order and checks the counts only at the end, once all chunks
 * are joined.
 */
#include "kit/dxf/fields/proxies.h"

namespace dxf {
namespace {

constexpr int kEntityShell = 498, kObjectShell = 499;
constexpr int kFormatCode = 95, kReleaseCode = 71, kMaintenanceCode = 97, kFromDxfCode = 70, kEndCode = 94;
constexpr int kDataCode = 310, kTextsCode = 311;
/// For the kinds of reference 2 to 5.
constexpr std::array kReferenceCodes = {350, 360, 330, 340};
constexpr int kFirstReferenceKind = 2;

/// Files have any bits behind the last. False when there are too few.
bool cutToBits(QByteArray& bytes, uint64_t count) {
    // Multiplying the size keeps count + 7 from overflowing below: a negative count from a file is
    // huge once unsigned and already fails here.
    if (count > 8 * uint64_t(bytes.size()))
        return false;
    bytes.truncate(int((count + 7) / 8));
    // Clears the bits behind the last. For 12 bits two bytes stay, and the low byte of 0xFF00 >> 4
    // is 0xF0, which keeps the upper four bits of the second byte.
    if (count % 8)
        bytes.back() = char(bytes.back() & 0xFF00 >> count % 8);
    return true;
}

} // namespace

bool fitsInShell(const ClassData& originalClass, const DwgStreamsData& streams, DwgVersion version) {
    // Contents older than R13 are refused by streamsInShell too, so they must not be written.
    if (streams.version < vR13 || streams.fixedType != 0 || originalClass.className.isEmpty())
        return false;
    // Before 2000 a shell can't tell the version of its contents, and before 2007 it has no place for texts.
    return version < vR2000 ? streams.version == version : streams.version < vR2007 || version >= vR2007;
}

OdResBufChain shellOf(const DwgStreamsData& streams, bool isEntity, DwgVersion version) {
    OdResBufChain groups{{100, isEntity ? "AcDbProxyEntity" : "AcDbProxyObject"}};
    const auto whole = [&](int code, auto value) { groups.emplace_back(code, int64_t(value)); };
    // The count is written even when it is 0, the bytes only when there are some.
    const auto bits = [&](int countCode, uint64_t count, int code, const QByteArray& bytes) {
        whole(countCode, count);
        if (count > 0)
            groups.emplace_back(code, bytes);
    };
    whole(90, isEntity ? kEntityShell : kObjectShell);
    whole(kClassNumberCode, 0);
    if (version >= vR2018) {
        whole(kReleaseCode, streams.version);
        whole(kMaintenanceCode, streams.maintenance);
    } else if (version >= vR2000) {
        // One number holds both: the version in the low 16 bits, the maintenance release above
        // them.
        whole(kFormatCode, uint32_t(streams.version) | uint32_t(streams.maintenance) << 16);
    }
    if (version >= vR2000)
        whole(kFromDxfCode, 0);
    if (version >= vR2007)
        bits(version >= vR2010 ? 162 : 96, streams.textBitCount, kTextsCode, streams.textBits);
    bits(version >= vR2010 ? 161 : 93, streams.bitCount, kDataCode, streams.bits);
    // Kind 2 becomes 350 and kind 5 becomes 340. The lower bound and the remainder keep other
    // kinds within the table.
    for (const DwgStreamsData::Reference& reference : streams.references)
        groups.emplace_back(kReferenceCodes[std::max(reference.code - kFirstReferenceKind, 0) % 4], reference.id);
    whole(kEndCode, 0);
    return groups;
}

std::optional<DwgStreamsData> streamsInShell(const OdResBufChain& groups, DwgVersion version) {
    DwgStreamsData streams;
    // A shell before 2000 names no version, so its contents count as being of the file's own,
    // which is what fitsInShell demands there.
    int64_t release = version;
    // Skips the marker, so the chain must have at least one group.
    for (auto group = groups.begin() + 1; group != groups.end(); ++group) {
        const int code = group->restype();
        const int64_t number = group->getInt64();
        const auto kind = std::find(kReferenceCodes.begin(), kReferenceCodes.end(), code);
        if (kind != kReferenceCodes.end()) {
            streams.references.push_back(
                {uint8_t(kind - kReferenceCodes.begin() + kFirstReferenceKind), group->getObjectId()});
            continue;
        }
        switch (code) {
        // Falls through because the same number also holds the version, in its low half.
        case kFormatCode: streams.maintenance = uint16_t(number >> 16); [[fallthrough]];
        case kReleaseCode: release = number & 0xFFFF; break;
        case kMaintenanceCode: streams.maintenance = uint16_t(number); break;
        case 93:
        case 161: streams.bitCount = uint64_t(number); break;
        case 96:
        case 162: streams.textBitCount = uint64_t(number); break;
        // Long data may be split over several groups, which are joined in their order.
        case kDataCode: streams.bits += group->getBinaryChunk(); break;
        case kTextsCode: streams.textBits += group->getBinaryChunk(); break;
        case 90:
        case kClassNumberCode:
        case kEndCode: break;
        default:
            // A 70 of 0 passes. Any other value means that the contents aren't DWG bits, and an
            // unknown code makes the whole shell unreadable.
            if (code != kFromDxfCode || number != 0)
                return {};
        }
    }
    // The range is checked before the number becomes a DwgVersion. The cuts come last, since they
    // need the complete counts and bytes.
    if (release < vR13 || release > kDHL_CURRENT || streams.bitCount == 0 ||
        (release < vR2007 && streams.textBitCount) || !cutToBits(streams.bits, streams.bitCount) ||
        !cutToBits(streams.textBits, streams.textBitCount))
        return {};
    streams.version = DwgVersion(release);
    return streams;
}

} // namespace dxf
