#pragma once

#include "kit/db/records/texts.h"
#include "kit/text/paragraph_layout.h"

/// Where another font stands in, a text may run out of its cell. The program that saved it knew how wide it was; but
/// what lies far off our own width is stale.
inline bool isTrustedWidth(double stored, double own) {
    return stored > 0.6 * own && stored < 1.1 * own;
}

/// Lays out a paragraph text. Where fonts are missing, it gets the size that its author's program measured.
class ParagraphFitter {
public:
    ParagraphFitter(const MTextData& text, const OdTextFormat& format, const OdParagraphFrame& frame,
                    const OdFontFinder& finder)
        : m_text(text), m_format(format), m_frame(frame), m_finder(finder) {}

    OdParagraphLayout layOut();

private:
    /// Lines are not wrapped at width 0.
    OdParagraphLayout wrappedAt(double width) const;
    void layOutAgain() { m_layout = wrappedAt(m_frame.width); }
    double tallest() const;
    bool fits() const;
    bool isInFontOfStyle() const;
    double misfit(const OdTextFormat& format) const;

    void fitToFrame();
    void fitToStoredSize();
    void fitWrappedLines();

    const MTextData& m_text;
    OdTextFormat m_format;
    OdParagraphFrame m_frame;
    const OdFontFinder& m_finder;
    OdParagraphLayout m_layout;
};
