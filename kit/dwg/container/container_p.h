#pragma once

#include "kit/dwg/container/container.h"

namespace dwg {

struct SectionTraits {
    Section section;
    std::string_view name;
    uint32_t hash2007;
    uint32_t pageSize2007; ///< 0 for the sections that no version compresses

    bool compressed() const { return pageSize2007 != 0; }
};

/// In the order of the enumeration.
extern const std::array<SectionTraits, size_t(Section::Count)> kSections;

/// Null for a section that we have no use for.
const SectionTraits* sectionNamed(std::string_view name);

void openFlat(ByteSpan file, OpenFile& open);
void openPaged(ByteSpan file, OpenFile& open);
void openPaged2007(ByteSpan file, OpenFile& open);

void writeFlat(const FileContents& contents, const Sink& sink);
void writePaged(const FileContents& contents, const Sink& sink);
void writePaged2007(const FileContents& contents, const Sink& sink);

/// Zeroed memory that `open` keeps; Damage if no file of `fileSize` bytes can hold that much.
OdSpan<uint8_t> allocateSection(OpenFile& open, uint64_t size, size_t fileSize);

/// Looks for the header variables and the classes by their sentinels, if the maps didn't lead to them.
void findFramedSections(ByteSpan bytes, OpenFile& open);

/// The first 0x15 bytes of a file.
Bytes makeFileStart(const FileStart& start, size_t previewAddress);
/// The first 0x80 bytes of a paged file, which lead to some sections without the maps.
Bytes makePagedFileStart(const FileStart& start, const PerSection<size_t>& addresses);

/// For the file address where the section will stand.
Bytes makePreview(const Preview& preview, size_t address);
Bytes makeObjFreeSpace(const FileContents& contents, size_t objectsAddress);

/// The sections of a paged file: those of `contents`, and those that the container makes.
class PagedSections {
public:
    explicit PagedSections(const FileContents& contents);

    /// The data of a section that will stand at the file address `address`; valid until the next call.
    ByteSpan at(Section section, size_t address);

private:
    const FileContents& m_contents;
    Bytes m_map;
    Bytes m_small;
};

/// The sentences for OpenFile::damage that both paged kinds need.
std::string damagedPages(size_t count, std::string_view section);
std::string lostMaps(const Damage& reason);

} // namespace dwg
