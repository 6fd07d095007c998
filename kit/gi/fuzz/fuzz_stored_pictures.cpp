/*
 * Runs one input through several consumers of stored picture bytes in turn: the extents
 * calculator, as a proxy and as a body, then the meshing of that body, embedded objects and
 * metafiles. No result is checked, so only a crash or an escaping exception shows.
 */
#include "kit/db/records/all.h"
#include "kit/gi/entities/body_shape_p.h"
#include "kit/gi/entities/image_files_p.h"
#include "kit/gi/fast_ext_calc.h"

// The bytes that readers pass on unread: proxy graphics, bodies, embedded objects.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
    const QByteArray data(reinterpret_cast<const char*>(bytes), int(size));
    OdGiFastExtCalc calculator;
    ProxyEntityData proxy;
    proxy.graphics = data;
    calculator.draw(proxy, nullptr);

    BodyData body;
    body.body = data;
    body.binaryBody = data.startsWith('A');
    calculator.draw(body, nullptr);
    if (const auto shape = BodyShape::of(BodyRecords(body.body, body.binaryBody), true); shape->hasFaces(true))
        shape->mesh(shape->extents().diagonal().length() / 1000);
    previewOfEmbeddedObject(data);
    drawingOfEmbeddedObject(data);
    // Damage is an accepted answer to broken bytes; another exception ends the run.
    try {
        readMetafile({bytes, size});
    } catch (const dwg::Damage&) {
    }
    return 0;
}
