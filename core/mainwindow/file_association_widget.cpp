#include "core/mainwindow/file_association_widget.h"

#include "core/services/product.h"
#include "core/widgets/button_group.h"
#include "platform/file_association.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>
#include <QTimer>

namespace {

constexpr char kProgramId[] = "CorbelundCadViewer";
constexpr int kOfferDelayMs = 500;

void offerFileAssociation(QWidget* window) {
    whenNotDefaultDwgViewer(kProgramId, window, [window] {
        auto* offer = new WfFileAssociationWidget(window);
        offer->setAttribute(Qt::WA_DeleteOnClose);
        offer->show();
    });
}

} // namespace

WfFileAssociationWidget::WfFileAssociationWidget(QWidget* parent) : WfDialog(parent) {
    setWindowTitle(tr("提示"));
    auto* logo = new QLabel;
    logo->setPixmap(QIcon(":/Wrenfel_64_tr.png").pixmap(64));
    auto* row = new QHBoxLayout;
    row->setSpacing(16);
    row->addWidget(logo);
    row->addWidget(new QLabel(tr("是否把翎岫设置为dwg图纸的默认打开程序？")), 1);

    const auto associate = [this] {
        writeDwgAssociation(kProgramId, Product::name, ":/WrenfelLogo.png", Product::linkScheme);
        accept();
    };
    auto* buttons = new WfButtonGroup(*this, associate, tr("是"), tr("否"), Qt::AlignRight);
    auto* column = new QVBoxLayout(this);
    column->addLayout(row);
    column->addWidget(buttons);
    // The question comes unasked, perhaps while the user types: Enter must not agree to it. Only now do the buttons
    // belong to the dialog, which forgets what they were told before.
    buttons->secondButton()->setDefault(true);
    buttons->secondButton()->setFocus();
}

void scheduleFileAssociationOffer(QWidget* window) {
    QTimer::singleShot(kOfferDelayMs, window, [window] { offerFileAssociation(window); });
}
