#include "core/app/appearance.h"

#include "core/quantity/model/options.h"

#include <QApplication>
#include <QDir>
#include <QTranslator>

QColor colorByIndex(UiColor index) {
    switch (index) {
    case UiColor::startPageBackground: return {172, 172, 172};
    case UiColor::startPagePanel: return {208, 208, 208};
    case UiColor::startPageText: return {96, 141, 250};
    case UiColor::treeText: return {0, 0, 0};
    case UiColor::treeRow: return {242, 242, 242};
    case UiColor::treeTopLevelRow: return {172, 172, 172};
    case UiColor::treeSelectedRow: return {184, 255, 255};
    case UiColor::highlight: return {255, 254, 145};
    case UiColor::treeCellBorder: return {135, 135, 135};
    case UiColor::treeMarker: return {0, 0, 255};
    }
    return {};
}

void installTranslators() {
    const QDir folder(isEnglishUi() ? ":/qm-en" : ":/qm-chs");
    for (const QString& name : folder.entryList({"*.qm"})) {
        auto* translator = new QTranslator(qApp);
        if (translator->load(folder.filePath(name)))
            QCoreApplication::installTranslator(translator);
    }
}

void applyStyleSheet() {
    QFile file(":/wrenfel_light.qss");
    if (file.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(file.readAll()));
}
