#pragma once

#include "kit/base/arena.h"
#include "kit/db/version.h"
#include "kit/dwg/codec/bytes.h"

#include <functional>
#include <optional>
#include <string>

// A DWG file is a set of sections. How they lie in the file is the container's business, and there are three kinds:
// one after the other (up to 2000), in compressed pages (2004, 2010 and later), in pages with check bytes (2007).

namespace dwg {

using namespace OdDb;

/// The sections that we read or write, in the order of their pages in a file.
enum class Section {
    SummaryInfo,
    Preview,
    VbaProject,
    AppInfo,
    DataStore,
    RevHistory,
    Objects,
    ObjFreeSpace,
    Template,
    Handles,
    Classes,
    AuxHeader,
    Header,
    Count
};

template <class T> struct PerSection : std::array<T, size_t(Section::Count)> {
    T& operator[](Section section) { return this->at(size_t(section)); }
    const T& operator[](Section section) const { return this->at(size_t(section)); }
};

/// What the first bytes of every file say.
struct FileStart {
    DwgVersion version = vR2018;
    uint8_t maintenance = 0;
    uint16_t codePage = 30;
    bool encrypted = false;
    DwgVersion savedBy = vR2018; ///< the release of the program that wrote it
};

/// Nothing, if the bytes don't start a DWG file.
std::optional<FileStart> readFileStart(ByteSpan file);

/// The start of a new file.
FileStart newFileStart(DwgVersion version, uint16_t codePage);

/// A picture of the drawing for file dialogs.
struct Preview {
    enum Kind : uint8_t { None = 0, Bitmap = 2, Metafile = 3, Png = 6 };
    Kind kind = None;
    ByteSpan picture;
};

/// The sections of a file. They point into the file's bytes, which must outlive this, or into `storage`.
struct OpenFile {
    FileStart start;
    PerSection<ByteSpan> sections{}; ///< empty where missing; up to 2000 the objects' section is the whole file
    Preview preview;
    std::vector<std::string> damage; ///< one sentence for each thing that was wrong
    OdArena storage;
};

/// Finds the sections, if need be without the maps. What can't be found stays empty and is named in `damage`.
OpenFile openFile(ByteSpan file, const FileStart& start);

/// From 2004 on the objects' section starts with this number.
constexpr uint32_t kObjectsMark = 0x0DCA;

/// Where an object lies in the objects' section.
struct ObjectPlace {
    uint64_t handle;
    uint64_t offset;
};

using ObjectPlaces = OdHugeVector<ObjectPlace>;

/// All that goes into a new file. The container itself makes the sections that hold file addresses.
struct FileContents {
    FileStart start;
    PerSection<ByteSpan> sections{};
    ObjectPlaces places; ///< by ascending handle
    Preview preview;
    uint32_t updateDay = 0;
    uint32_t updateMilliseconds = 0;
    std::array<uint64_t, 14> rootHandles{}; ///< repeated in the second header of 2000
};

/// Receives a file piece by piece.
using Sink = std::function<void(ByteSpan)>;

void writeFile(const FileContents& contents, const Sink& sink);

} // namespace dwg
