#pragma once

#include <QStringList>

#include <optional>

QString escapeXml(QString text);
QString unescapeXml(QString text);

/// The extensions that a file-dialog filter names, joined by `separator`; only the first one when that is empty.
QString extensionsFromFilter(const QString& filter, const QString& separator);

/// The file name with the first of the extensions, unless it has one of them. Whatever else follows a dot belongs to
/// the name: "office V1.2".
QString withKnownExtension(const QString& path, const QStringList& extensions);

/// Replaces each %NAME% by the value of that environment variable, or by nothing. Values are not expanded again.
QString expandEnvironmentVariables(const QString& text);

/// A finite number as people type it, maybe with its unit: a comma is a point, in every language. Nothing where it may
/// as well separate thousands.
std::optional<double> typedNumber(const QString& text, const QString& unit = {});
/// Whether that is so, as in "1,250".
bool mayHaveThousands(const QString& number);

QString documentsFolder();

/// The translation of one of the kit's English property captions; any other text as it is.
QString translatePropertyCaption(const QString& caption);

/// Writes one line to Qt's message log.
void logInfo(const QString& text);
