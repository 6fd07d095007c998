#include "tests/print/print_test.h"

std::unique_ptr<QPrinter> PaperlessPrinters::create(const QString& name) const {
    if (!installed.contains(name, Qt::CaseInsensitive))
        return nullptr;
    auto printer = std::make_unique<QPrinter>(QPrinter::ScreenResolution);
    printer->setOutputFileName(m_target);
    return printer;
}

QList<QPageSize> PaperlessPrinters::papers(const QString& name) const {
    if (installed.isEmpty())
        return {};
    return name == small ? QList{QPageSize(QPageSize::A4)}
                         : QList{QPageSize(QPageSize::A4), QPageSize(QPageSize::A3), QPageSize(QPageSize::Letter)};
}

WfPrinterModes PaperlessPrinters::modes(const QString& name) const {
    return {{QPrinter::DuplexNone},
            name == small ? QList{QPrinter::GrayScale} : QList{QPrinter::Color, QPrinter::GrayScale}};
}
