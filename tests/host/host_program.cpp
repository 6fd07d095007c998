// Embeds the viewer in a window that knows nothing of it, through the exported entry points alone. Ends with 0 when all
// went well. With a folder as its argument it leaves pictures of its window there.

#include "core/app/entry_points.h"
#include "tests/core_support/temporary_home.h"
#include "tests/support/virtual_display.h"

#include <QApplication>
#include <QDockWidget>
#include <QLineEdit>
#include <QMainWindow>
#include <QStatusBar>
#include <QTabWidget>
#include <QTest>

#include <cstdio>

namespace {

const QByteArray kDrawing = "0\nSECTION\n2\nENTITIES\n"
                            "0\nCIRCLE\n8\n0\n62\n1\n10\n50\n20\n50\n40\n40\n"
                            "0\nTEXT\n8\n0\n62\n5\n10\n0\n20\n40\n40\n20\n1\nTEXT\n"
                            "0\nLINE\n8\n0\n62\n3\n10\n0\n20\n0\n11\n100\n21\n100\n"
                            "0\nENDSEC\n0\nEOF\n";

int failures = 0;

void expect(bool holds, const char* what) {
    std::printf("%s: %s\n", holds ? "yes" : "NO", what);
    failures += !holds;
}

/// Thin lines are blended with the ground.
bool shows(QWidget& view, bool (*isOfIt)(QRgb)) {
    const QImage image = view.grab().toImage();
    for (int y = 0; y < image.height(); ++y) {
        for (int x = 0; x < image.width(); ++x) {
            if (isOfIt(image.pixel(x, y)))
                return true;
        }
    }
    return false;
}

/// It is red.
bool showsCircle(QWidget& view) {
    return shows(view, [](QRgb pixel) { return qRed(pixel) > 120 && qGreen(pixel) + qBlue(pixel) < 40; });
}

/// It is blue.
bool showsText(QWidget& view) {
    return shows(view, [](QRgb pixel) { return qBlue(pixel) > 120 && qRed(pixel) + qGreen(pixel) < 40; });
}

int openDocks(const QMainWindow& window) {
    int count = 0;
    for (const QDockWidget* dock : window.findChildren<QDockWidget*>())
        count += dock->isVisible();
    return count;
}

void run(int variant, const QString& path, const QString& pictures) {
    std::printf("Variant %d\n", variant);
    QMainWindow window;
    window.resize(900, 600);
    auto* tabs = new QTabWidget;
    tabs->setObjectName("WFViewTabWidget");
    window.setCentralWidget(tabs);
    auto* field = new QLineEdit;
    window.statusBar()->addWidget(field);
    window.show();
    const auto leavePicture = [&](const char* name) {
        if (!pictures.isEmpty())
            window.grab().save(QString("%1/%2-%3.png").arg(pictures, name).arg(variant));
    };

    WFFunc01(variant);
    WFFunc03(&window);
    expect(openDocks(window) == 0, "no panel opens by itself");
    QWidget* view = WFFunc06(path);
    expect(WFFunc08(view), "the drawing opens");
    expect(tabs->count() == 1 && tabs->currentWidget() == view && view->isVisible(), "it shows in a tab");
    expect(QTest::qWaitFor([&] { return showsCircle(*view); }), "its circle is to be seen");
    expect(showsText(*view), "and its text");

    field->setFocus();
    QTest::keyClicks(field, "host");
    QTest::keyClick(field, Qt::Key_Escape);
    expect(field->text() == "host", "a field of the host keeps its text at Esc");

    const QImage before = view->grab().toImage();
    WFFunc09("commandline", true);
    expect(openDocks(window) == 1, "the console opens");
    leavePicture("console");
    WFFunc09("commandlinehide", true);
    expect(openDocks(window) == 0, "and closes");
    expect(QTest::qWaitFor([&] { return view->grab().toImage() == before; }), "the drawing is as before");
    WFFunc09("zoom w 200,200 300,300", true);
    expect(!showsCircle(*view), "a command moves the camera away");
    WFFunc09("zoom e", false);
    expect(QTest::qWaitFor([&] { return showsCircle(*view); }), "a posted one brings it back");
    leavePicture("drawing");

    expect(WFFunc07(view) && QTest::qWaitFor([&] { return tabs->count() == 0; }), "the drawing closes");
    WFFunc04();
    WFFunc02();
}

} // namespace

int main(int argc, char** argv) {
    constexpr int kEmbeddedVariant = 1209, kFullVariant = 32760;
    const VirtualDisplay display;
    const TemporaryHome home;
    const QApplication application(argc, argv);
    const QString path = home.write("plan.dxf", kDrawing);
    for (const int variant : {kEmbeddedVariant, kFullVariant})
        run(variant, path, argc > 1 ? argv[1] : "");
    return failures == 0 ? 0 : 1;
}
