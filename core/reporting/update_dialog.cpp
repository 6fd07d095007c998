#include "core/reporting/update_dialog.h"

#include <QGridLayout>
#include <QLabel>
#include <QTextEdit>
#include <QToolButton>

namespace {

constexpr char kNotesStyle[] = "font: 9pt \"微软雅黑\";\n" // not translated
                               "color: rgb(130, 130, 130);\n";
constexpr char kButtonStyle[] = "font: 8pt \"微软雅黑\";\n" // not translated
                                "background-color: rgb(1, 117, 204);\n"
                                "color: rgb(255, 255, 255);\n"
                                "border-radius: 12px;\n"
                                "min-width: 90;\n"
                                "min-height: 24;\n";

/// Shows a text from outside, which may name any file as a picture.
class NotesEdit : public QTextEdit {
public:
    /// A picture of nothing: without an answer, Qt reads the file by itself.
    QVariant loadResource(int /*type*/, const QUrl& /*name*/) override {
        QImage nothing(1, 1, QImage::Format_ARGB32);
        nothing.fill(Qt::transparent);
        return nothing;
    }
};

} // namespace

WfUpdateDialog::WfUpdateDialog(QWidget* parent) : WfDialog(parent), m_notes(new NotesEdit) {
    setObjectName("WfUpdateDialog");
    setWindowTitle(tr("软件更新"));
    setMinimumSize(380, 235);
    resize(480, 320);

    auto* heading = new QLabel(tr("软件更新"));
    heading->setObjectName("label");
    heading->setEnabled(false);
    m_notes->setObjectName("textEdit");
    m_notes->setStyleSheet(kNotesStyle);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(6);
    buttons->addStretch();
    QToolButton* now = addButton("btnNow", tr("现在更新"));
    m_later = addButton("btnDelay", tr("以后再说"));
    buttons->addWidget(now);
    buttons->addWidget(m_later);
    buttons->addStretch();

    auto* layout = new QVBoxLayout(this);
    layout->setMargin(11);
    layout->setSpacing(6);
    layout->addWidget(heading, 0, Qt::AlignHCenter);
    layout->addWidget(m_notes);
    layout->addLayout(buttons);

    connect(now, &QToolButton::clicked, this, &QDialog::accept);
    connect(m_later, &QToolButton::clicked, this, &QDialog::reject);
}

QToolButton* WfUpdateDialog::addButton(const QString& name, const QString& text) {
    auto* button = new QToolButton(this);
    button->setObjectName(name);
    button->setText(text);
    button->setStyleSheet(kButtonStyle);
    return button;
}

void WfUpdateDialog::setReleaseNotes(const QString& notes) {
    m_notes->setText(notes);
}

void WfUpdateDialog::setForced(bool forced) {
    m_later->setVisible(!forced);
}
