#pragma once

#include "kit/gi/draw_context.h"
#include "kit/gi/primitive_sink.h"

#include <future>
#include <memory>

class QThreadPool;

/// An image file that is being decoded in the background. That is called off when nobody holds it any more.
using OdGiImageInWork = std::shared_ptr<const std::shared_future<QImage>>;

bool odgiIsDecoded(const OdGiImageInWork& image);
/// The threads that decode. They are not Qt's global pool, for which QImage itself waits when it converts or scales.
QThreadPool& odgiImageDecoders();

/// What a vectorizer draws for.
struct OdGiVectorizerOptions {
    OdGiRegenType regenType = kOdGiStandardDisplay;
    // These three are for transient drawables only. Entities use their own database and know no view.
    OdDbDatabase* database = nullptr;
    const OdGiViewport* viewport = nullptr; ///< Without one, viewportDraw() is not called.
    IWfVectorizerOverride* vectorizerOverride = nullptr;
    /// With it no image file is waited for: one that isn't decoded yet shows its frame, and is added here. Draw its
    /// entity again when it is.
    std::vector<OdGiImageInWork>* imagesInWork = nullptr;
    /// Whether the sink gets faces: only shaded pictures need them.
    bool withFaces = false;
    /// Whether solids show the isolines that a file may hold. They change with each program that saves it.
    bool withIsolines = true;
};

/// Turns entities and drawables into primitives for one sink. It only reads the database, so one vectorizer per thread
/// may work on the same drawing at once. Invisible entities give nothing; layers are left to the sink. A block that
/// is already being drawn is skipped, and an entity that raises is left out.
class OdGiVectorizer {
public:
    explicit OdGiVectorizer(OdGiPrimitiveSink& sink, const OdGiVectorizerOptions& options = {});
    ~OdGiVectorizer();

    /// One entity of a database, between enter() and leave(). The attributes of a reference follow its instance, each
    /// entered in turn with the reference on the stack. A viewport gives its frame, the overall one nothing.
    void draw(OdDbObjectId entity);
    /// The entities of a block, in drawing order.
    void drawBlock(OdDbObjectId block);
    /// A transient drawable, or any database object. True when the result holds for this camera only: viewportDraw()
    /// was needed or the drawable says that it depends on the view.
    bool draw(const OdGiDrawable& drawable);

private:
    class Private;
    std::unique_ptr<Private> m_private;
};

/// The entities of a block that are not erased, in drawing order: storage order, changed by its draw-order table.
std::vector<OdDbObjectId> odgiDrawOrder(OdDbObjectId block);
