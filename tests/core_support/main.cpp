#include "core/services/product.h"
#include "tests/core_support/temporary_home.h"
#include "tests/support/virtual_display.h"

#include <QApplication>
#include <gtest/gtest.h>

#include <clocale>
#include <optional>

int main(int argc, char** argv) {
    // The same pictures on every machine, and no driver in the process.
    qputenv("WRENFEL_RENDERER", "software");
    // No test reaches anybody's printer.
    qputenv("CUPS_SERVER", "/nonexistent");
    testing::InitGoogleTest(&argc, argv);
    if (GTEST_FLAG_GET(list_tests))
        return RUN_ALL_TESTS();

    // Without a window system, pointer, focus and clipboard are the test's alone. Some run once more with one.
    std::optional<VirtualDisplay> display;
    if (qgetenv("QT_QPA_PLATFORM") == "xcb") {
        display.emplace();
    } else {
        qputenv("QT_QPA_PLATFORM", "offscreen");
        qunsetenv("DISPLAY");
    }
    const TemporaryHome home;
    const QApplication application(argc, argv);
    QApplication::setApplicationName(Product::name);
    QApplication::setQuitOnLastWindowClosed(false);
    std::setlocale(LC_NUMERIC, "C");
    return RUN_ALL_TESTS();
}
