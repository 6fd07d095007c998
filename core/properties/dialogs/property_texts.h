#pragma once

#include "kit/base/color.h"
#include "kit/db/object_id.h"

#include <QColor>
#include <QIcon>
#include <QStringList>

// Colours, linetypes, lineweights and transparencies as the translated texts that editors show, and back. The lists are
// what a combo box offers; `withInherited` adds "by layer" and "by block".

/// Nothing for a text that names no colour, such as the one for differing values.
std::optional<OdCmEntityColor> colorFromText(const QString& text);
QString aciColorName(int index);
QString entityColorText(OdCmEntityColor color);
QStringList colorTexts(bool withInherited = true);
/// Inherited colours give the inverse of the views' background. GUI thread only.
QColor colorToQColor(OdCmEntityColor color);
QIcon colorSwatchIcon(const QColor& color);
QIcon colorTextIcon(const QString& text);

/// A colour as a number whose bytes, from the lowest, are red, green, blue and alpha.
QColor colorOfColorRef(const QString& text);
QString colorRefText(const QColor& color);

/// The drawing may be null.
QStringList linetypeNames(const OdDbDatabase* drawing, bool withInherited = true);
OdDbObjectId findLinetype(const OdDbDatabase* drawing, const QString& shownName);
QString recordDisplayName(OdDbObjectId symbol);

QString lineweightText(OdLineWeight weight);
QStringList lineweightTexts(bool withInherited = true);
OdLineWeight lineweightByIndex(int index);
std::optional<OdLineWeight> lineweightFromText(const QString& text);

/// In per cent: "0" is opaque.
QString transparencyText(OdCmTransparency transparency);
QStringList transparencyTexts(bool withInherited = true);
/// The error value for an unreadable text.
OdCmTransparency transparencyFromText(const QString& text);
/// 1 is opaque.
OdCmTransparency transparencyOfAlpha(double fraction);

Qt::Alignment alignmentFromText(const QString& text);
