#include "kit/gi/entities/paragraph_fitter_p.h"

#include <cmath>

namespace {

/// In text heights. A line more or less is told apart by it.
constexpr double kHalfLine = 0.8;

// By which factors our lines may be wider than they were.
constexpr double kRounding = 1.01;  ///< The same width.
constexpr double kSameLines = 1.05; ///< Other letters, broken at the same places.
constexpr double kSameFrame = 1.15; ///< What filled its frame on one line still belongs on one.

/// No font is narrower than this against the one that stands in for it.
constexpr double kNarrowestFit = 0.65;

/// How far a width is off the stored one, whichever is the larger.
double distanceBetween(double width, double stored) {
    return std::abs(std::log(width / stored));
}

} // namespace

OdParagraphLayout ParagraphFitter::layOut() {
    layOutAgain();
    if (m_layout.hasStandIns && m_frame.columns <= 1) {
        // Some programs store no height. That is needed only to tell how lines were wrapped.
        const bool isMeasured = m_text.actualWidth > 0 && (m_text.actualHeight > 0 || !(m_frame.width > 0));
        isMeasured ? fitToStoredSize() : fitToFrame();
    }
    return std::move(m_layout);
}

OdParagraphLayout ParagraphFitter::wrappedAt(double width) const {
    OdParagraphFrame frame = m_frame;
    frame.width = width;
    return odLayOutParagraphs(m_text.text, m_format, frame, m_finder);
}

/// Many programs make the frame just as wide as its lines.
void ParagraphFitter::fitToFrame() {
    const double width = m_frame.width > 0 ? wrappedAt(0).box.width() : 0;
    if (width <= m_frame.width || width > kSameFrame * m_frame.width)
        return;
    const double stored = m_text.actualWidth;
    if (stored > 0 && distanceBetween(m_layout.box.width(), stored) < distanceBetween(width, stored))
        return; // It was wrapped.
    m_format.fit = 0.999 * m_frame.width / width;
    layOutAgain();
}

double ParagraphFitter::tallest() const {
    return m_text.actualHeight > 0 ? m_text.actualHeight + kHalfLine * m_format.height : HUGE_VAL;
}

bool ParagraphFitter::fits() const {
    return m_layout.box.width() <= kRounding * m_text.actualWidth && m_layout.box.height() <= tallest();
}

void ParagraphFitter::fitToStoredSize() {
    if (fits())
        return;
    if (isInFontOfStyle()) {
        m_format.keepsFont = true;
        layOutAgain();
        if (fits())
            return;
    }
    const OdTextBox unwrapped = wrappedAt(0).box;
    if (unwrapped.height() + kHalfLine * m_format.height <= m_text.actualHeight)
        return fitWrappedLines();
    // The widest line shows by how much the font is too wide.
    if (!isTrustedWidth(m_text.actualWidth, unwrapped.width()))
        return;
    m_format.fit = std::min(1.0, m_text.actualWidth / unwrapped.width());
    layOutAgain();
}

/// A program that lacks the font that a code names takes that of the text's style.
bool ParagraphFitter::isInFontOfStyle() const {
    constexpr double kWrongFont = 0.2, kMuchBetter = 0.6;
    if (!m_text.text.contains("\\f", Qt::CaseInsensitive))
        return false;
    OdTextFormat ofStyle = m_format;
    ofStyle.keepsFont = true;
    const double withNamed = misfit(m_format);
    return withNamed > kWrongFont && misfit(ofStyle) < kMuchBetter * withNamed;
}

/// How far a format is off the stored size, wrapped or not.
double ParagraphFitter::misfit(const OdTextFormat& format) const {
    double least = HUGE_VAL;
    OdParagraphFrame frame = m_frame;
    for (const double width : {0.0, m_frame.width}) {
        frame.width = width;
        const OdTextBox box = odLayOutParagraphs(m_text.text, format, frame, m_finder).box;
        const bool linesDiffer =
            m_text.actualHeight > 0 && std::abs(box.height() - m_text.actualHeight) > kHalfLine * format.height;
        least = std::min(least, linesDiffer + distanceBetween(box.width(), m_text.actualWidth));
    }
    return least;
}

void ParagraphFitter::fitWrappedLines() {
    // There were fewer lines.
    while (m_layout.box.height() > tallest() && m_format.fit > kNarrowestFit) {
        m_format.fit -= 0.05;
        layOutAgain();
    }
    // Or they were broken earlier: none was longer than the text is wide.
    if (m_layout.box.width() > kSameLines * m_text.actualWidth) {
        m_frame.longestLine = m_text.actualWidth;
        OdParagraphLayout broken = wrappedAt(m_frame.width);
        if (broken.box.height() <= tallest())
            m_layout = std::move(broken);
    }
    // A word that sticks out of the frame.
    const double width = m_layout.box.width(), widest = kRounding * std::max(m_frame.width, m_text.actualWidth);
    if (width <= widest || !isTrustedWidth(m_text.actualWidth, width))
        return;
    m_format.fit *= m_text.actualWidth / width;
    layOutAgain();
}
