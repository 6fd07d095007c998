#include "kit/db/exchange/older_names.h"

#include "kit/db/notices.h"

using namespace OdDb;

namespace {

constexpr int kLongestName = 31, kRoomForNumber = 7;

/// Letters beyond ASCII were always allowed.
QString withOldSigns(const QString& name) {
    QString result = name.left(kLongestName);
    for (int i = 0; i < result.size(); ++i) {
        const QChar letter = result.at(i);
        if (letter.unicode() < 128 && !(i == 0 && letter == '*'))
            result[i] = letter.isLetterOrNumber() || QLatin1String("$-|").contains(letter) ? letter.toUpper() : '_';
    }
    return result;
}

} // namespace

OdString OdDbOlderNames::nameOf(const SymbolData& symbol) {
    const OdString& name = symbol.name;
    // Files of R14 have "AcDbAttr" among the capitals.
    const bool isFree = m_table == OdDbTableType::Viewport || (m_table == OdDbTableType::RegApp && m_version >= vR13);
    if (m_version > vR14 || isFree || name.isEmpty())
        return name;
    QString written = withOldSigns(name);
    const auto* block = symbol.as<BlockRecordData>();
    if (m_version <= vR12 && block && block->layout.isValid())
        written[0] = '$';
    for (int number = 1; name.size() > 2 && m_taken.contains(written.toCaseFolded()); ++number)
        written = withOldSigns(name).left(kLongestName - kRoomForNumber) + '$' + QString::number(number);
    m_taken.insert(written.toCaseFolded());
    if (!name.iEquals(written) && !name.startsWith('*'))
        m_notices.add(OdDbNotices::Converted, "name to the letters and length of old versions");
    return written;
}
