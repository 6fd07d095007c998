// One object, past all checksums and compression, read into a new drawing and written again.
//
// Input: a byte for the version, the DXF name of class 500 and a zero, then the object from its size on.

#include "kit/db/exchange/complete.h"
#include "kit/db/exchange/older_forms.h"
#include "kit/dwg/codec/checksums.h"
#include "kit/dwg/fuzz/fuzz_support.h"
#include "kit/dwg/objects/leftovers.h"
#include "kit/dwg/objects/object_reader.h"

using namespace dwg;

namespace {

// Builds just enough of a file around one object for the reader to work on: a section with the
// object at offset 0, a single class, and the roots of the new drawing.
void readObject(OdDbLoader& loader, DwgVersion version, const OdString& className, Bytes object) {
    const ObjectFrame frame = openObject(object, 0, version);
    const size_t end = frame.start / 8 + BitReader(object).ms();
    // The right checksum is put behind the object, so that changed bytes get past this test and
    // reach the code that reads the fields.
    store(&object[end], crc16({object.data(), end}));

    OpenFile file;
    file.start.version = version;
    file.sections[Section::Objects] = object;
    FileClass listed{kFirstClass, {className}};
    // The input gives only the name of the class, so whether it is an entity has to follow from
    // that.
    listed.data.isEntity = className == "LIGHT" || className == "SECTIONOBJECT";
    const std::vector<FileClass> classes{listed};
    const HeaderData& header = loader.header();
    const Roots roots{header.modelSpace, header.paperSpace, header.linetypeByLayer, header.linetypeByBlock};

    ObjectReader reader(file, classes, roots, loader, 0);
    const ObjectPlaces places{{frame.handle, 0}};
    LinkEntry entry = reader.read(places[0]);
    dropLeftovers(loader, {&entry, 1}, linkMembers(loader, version, reader.owners(), places, {&entry, 1}));
    for (int round = 0; round < 2; ++round)
        reader.finish();
    loader.fileInfo().version = version;
    absorbOlderForms(loader, reader.olderForms());
}

} // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const uint8_t* nameEnd = size > 1 ? std::find(data + 1, data + size, 0) : data + size;
    // Without a zero there is neither a name nor an object. The -1 tells libFuzzer not to keep the
    // input in its corpus.
    if (nameEnd == data + size)
        return -1;
    static OdStaticRxObject<OdDbHostAppServices> services;
    odInitialize();
    const OdDbDatabasePtr drawing = services.createDatabase();
    try {
        {
            // The inner block ends the loader before the drawing is written.
            OdDbLoader loader(*drawing, true, nullptr);
            // The low three bits of the byte choose the version to read and the next three the one
            // to write. A byte of 19 reads as vR13 + 6, since 19 % 8 is 3, and writes as vR13 + 4,
            // since 19 / 8 is 2.
            readObject(loader, DwgVersion(vR13 + data[0] % 8 * 2), reinterpret_cast<const char*>(data + 1),
                       Bytes(nameEnd + 1, data + size));
            completeDrawing(loader);
        }
        OdDbWriteOptions options;
        options.version = DwgVersion(vR13 + data[0] / 8 % 8 * 2);
        drawing->writeCopy(odMemoryStream().get(), options);
    } catch (const Damage&) {
    } catch (const OdError&) {
    }
    return 0;
}
