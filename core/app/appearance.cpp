/*
 * Sets the program's look and the language of its texts. applyStyleSheet puts style, palette, font
 * and style sheet on the application, while installTranslators loads the translations; both need
 * an existing QApplication. The interface language decides the order of fonts as well as the
 * folder of translations. Colours that code asks for by index come from a fixed table and don't
 * follow the palette.
 */
#include "core/app/appearance.h"

#include "core/quantity/model/options.h"

#include <QApplication>
#include <QDir>
#include <QFont>
#include <QPalette>
#include <QTranslator>

namespace {

/// Complete, so that a dark desktop doesn't show through our light sheet.
QPalette lightPalette() {
    // The constructor derives the remaining roles from these two colours; the lines below replace
    // those that must be exact.
    QPalette palette(QColor(0xF3F5F8), QColor(0xF3F5F8));
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText, QPalette::ToolTipText}) {
        // Without a group this sets the colour for all states, so the disabled colour has to
        // follow it.
        palette.setColor(role, QColor(0x1F2937));
        palette.setColor(QPalette::Disabled, role, QColor(0x98A2B3));
    }
    palette.setColor(QPalette::Base, Qt::white);
    palette.setColor(QPalette::AlternateBase, QColor(0xF8FAFC));
    palette.setColor(QPalette::ToolTipBase, Qt::white);
    palette.setColor(QPalette::PlaceholderText, QColor(0x7A8494));
    palette.setColor(QPalette::Highlight, QColor(0x1565C0));
    palette.setColor(QPalette::HighlightedText, Qt::white);
    palette.setColor(QPalette::Link, QColor(0x1565C0));
    return palette;
}

/// Left to itself, a desktop in another language fills in Chinese characters from a Japanese font.
QFont interfaceFont() {
    QFont font = QApplication::font();
    QStringList families{"Noto Sans CJK SC", "Source Han Sans SC", "WenQuanYi Micro Hei", "Microsoft YaHei UI"};
    // In English the desktop's own font leads and the Chinese ones fill its gaps. Otherwise it
    // comes fifth, after the four Chinese families.
    families.insert(isEnglishUi() ? 0 : families.size(), font.family());
    font.setFamily(families.first());
    font.setFamilies(families);
    return font;
}

} // namespace

QColor colorByIndex(UiColor index) {
    switch (index) {
    case UiColor::startPageBackground: return {233, 237, 242};
    case UiColor::startPagePanel: return {255, 255, 255};
    case UiColor::startPageText: return {21, 101, 192};
    case UiColor::treeText: return {0, 0, 0};
    case UiColor::treeRow: return {242, 242, 242};
    case UiColor::treeTopLevelRow: return {172, 172, 172};
    case UiColor::treeSelectedRow: return {184, 255, 255};
    case UiColor::highlight: return {255, 254, 145};
    case UiColor::treeCellBorder: return {135, 135, 135};
    case UiColor::treeMarker: return {0, 0, 255};
    }
    // Reached only by a value outside the enumeration, which gets an invalid colour.
    return {};
}

void installTranslators() {
    const QDir folder(isEnglishUi() ? ":/qm-en" : ":/qm-chs");
    for (const QString& name : folder.entryList({"*.qm"})) {
        // The application owns the translator, because installTranslator doesn't take ownership
        // and the object must live as long as its texts are used.
        auto* translator = new QTranslator(qApp);
        if (translator->load(folder.filePath(name)))
            QCoreApplication::installTranslator(translator);
    }
}

void applyStyleSheet() {
    // Fusion draws from the palette on each platform, whereas native styles may ignore parts of
    // it.
    QApplication::setStyle("Fusion");
    QApplication::setPalette(lightPalette());
    QApplication::setFont(interfaceFont());
    QFile file(":/wrenfel_light.qss");
    if (file.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(file.readAll()));
}
