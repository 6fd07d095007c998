#pragma once

#include <QMetaType>
#include <QString>

#include <initializer_list>

/// The kit's text: a QString under another name, so that neither direction of conversion costs anything.
class OdString : public QString {
public:
    using QString::QString;
    OdString() = default;
    OdString(const QString& text) : QString(text) {}
    OdString(QString&& text) noexcept : QString(std::move(text)) {}
    OdString(const char* utf8) : QString(fromUtf8(utf8)) {}
    OdString(const wchar_t* text) : QString(text ? fromWCharArray(text) : QString()) {}

    /// QStringView takes only a QString itself, not a class derived from it.
    operator QStringView() const { return {constData(), size()}; }

    /// Like compare(), without regard to case.
    int iCompare(const QString& other) const { return compare(other, Qt::CaseInsensitive); }
    bool iEquals(const QString& other) const { return size() == other.size() && iCompare(other) == 0; }

    /// The text before the first null character.
    OdString untilNull() const;

    /// `pattern` with each "%ls" replaced by the next argument and "%%" by "%". Arguments are never scanned.
    static OdString format(const QString& pattern, std::initializer_list<QString> arguments);
};

Q_DECLARE_TYPEINFO(OdString, Q_MOVABLE_TYPE);
Q_DECLARE_METATYPE(OdString)

/// Orders the keys of a map without regard to case.
struct OdLessNoCase {
    bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
};
