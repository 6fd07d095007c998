// Every element of the ribbon in one window.

#include "ribbon/bar.h"
#include "ribbon/category.h"
#include "ribbon/main_window.h"
#include "ribbon/pannel.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMenu>
#include <QStyle>
#include <QTextEdit>
#include <QToolBar>

int main(int argc, char** argv) {
    // Must come before the QApplication is created, as Qt takes this attribute into account only
    // then.
    QApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    const QApplication application(argc, argv);
    SARibbonMainWindow window;
    window.setCentralWidget(new QTextEdit);
    // The window is the parent of each action made here and deletes it.
    const auto action = [&](const char* text, QStyle::StandardPixmap icon) {
        auto* made = new QAction(window.style()->standardIcon(icon), text, &window);
        made->setToolTip("Tooltips may be <b>rich</b>.");
        return made;
    };

    SARibbonBar* bar = window.ribbonBar();
    bar->applicationButton()->setText("File");
    bar->applicationButton()->show();
    bar->quickAccessBar()->addAction(action("Save", QStyle::SP_DialogSaveButton));

    SARibbonPannel* files = bar->addCategoryPage("Home")->addPannel("Files");
    files->addLargeAction(action("Open a whole folder", QStyle::SP_DirOpenIcon));
    // Two small buttons fill one column of a panel at full size, so Back stands above Forward, to
    // the right of the large button.
    files->addSmallAction(action("Back", QStyle::SP_ArrowBack));
    files->addSmallAction(action("Forward", QStyle::SP_ArrowForward));

    // Created after the window and so destroyed before it, which keeps the reference to the window
    // in its handlers valid. It must live until exec() returns, since addLargeMenu() passes on
    // just its action.
    QMenu themes("Theme");
    themes.setIcon(window.style()->standardIcon(QStyle::SP_DesktopIcon));
    themes.addAction("Tinted", [&] { window.setRibbonTheme(SARibbonMainWindow::DefaultTheme); });
    themes.addAction("White", [&] { window.setRibbonTheme(SARibbonMainWindow::Office2013Theme); });
    themes.addAction("Light", [&] { window.setRibbonTheme(SARibbonMainWindow::WrenfelTheme); });
    bar->addCategoryPage("View")->addPannel("Look")->addLargeMenu(&themes);

    window.setWindowTitle("Every element of the ribbon");
    window.resize(640, 400);
    window.show();
    return QApplication::exec();
}
