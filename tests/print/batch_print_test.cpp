#include "core/print/batch_print_dialog.h"
#include "tests/core_support/view_test.h"

#include <QLabel>
#include <QPushButton>
#include <QRadioButton>

namespace {

template <class Widget = QPushButton> Widget& find(const QDialog& dialog, const char* name) {
    return *dialog.findChild<Widget*>(name);
}

/// The dialog comes back after each pick, with all that was picked before.
TEST_F(ShownViewTest, BatchPrintCollectsLayersAndAnArea) {
    std::list<AtNextDialog> dialogs;
    const auto confirm = [](QDialog& dialog) {
        EXPECT_TRUE(find<QLabel>(dialog, "labelLayerText").text().endsWith("0"));
        EXPECT_TRUE(find<QLabel>(dialog, "labelRangeText").text().contains(", ("));
        EXPECT_TRUE(find<QRadioButton>(dialog, "rbRangeDrawing").isChecked());
        find(dialog, "btnIdentity").click();
        EXPECT_EQ(dynamic_cast<WfBatchPrintOptionDialog&>(dialog).actionCode(), WfBatchPrintOptionDialog::Confirmed);
        EXPECT_FALSE(dialog.isVisible());
    };
    const auto pickArea = [&](QDialog& dialog) {
        EXPECT_TRUE(find<QLabel>(dialog, "labelLayerText").text().endsWith("0"));
        atWait([] { click(pixelOf({50, 20, 0})); });
        atWait([&] {
            dialogs.emplace_back(confirm);
            click(pixelOf({150, 70, 0}));
        });
        find<QRadioButton>(dialog, "rbRangeDrawing").click();
    };
    dialogs.emplace_back([&](QDialog& dialog) {
        atWait([] { click(pixelOf({100, 0, 0})); });
        atWait([&] {
            dialogs.emplace_back(pickArea);
            tab().cancelCommand();
        });
        find(dialog, "btnSelectLayer").click();
    });
    run("batch_print");
}

} // namespace
