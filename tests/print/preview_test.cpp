#include "core/drawing/navigation.h"
#include "core/drawing/view_queries.h"
#include "core/mainwindow/main_window.h"
#include "core/print/margins_dialog.h"
#include "core/print/plot_settings_validator_module.h"
#include "core/print/preview_dialog.h"
#include "core/print/preview_page.h"
#include "core/print/setup_dialog.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/options.h"
#include "core/widgets/button_group.h"
#include "kit/base/stream.h"
#include "kit/db/accessors/layout.h"
#include "kit/gs/abstract_view.h"
#include "kit/gs/layout_paper.h"
#include "tests/print/print_test.h"

#include <QApplication>
#include <QCheckBox>
#include <QComboBox>
#include <QDir>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRadioButton>
#include <QTest>
#include <QTimer>

namespace {

class PreviewTest : public PrintTest {
protected:
    /// As if somebody had turned one: what is measured on it lies the same for every drawing.
    PreviewTest() { WfOptions::instance()->setValue("PrintPageOrent", 2); }
    ~PreviewTest() override { WfOptions::instance()->remove("PrintPageOrent"); }

    /// Opens the preview, has the user `act`, and closes it.
    static void preview(const std::function<void(WfPrintPreviewDialog&)>& act) {
        AtNextDialog user([&](QDialog& dialog) {
            act(dynamic_cast<WfPrintPreviewDialog&>(dialog));
            dialog.reject();
        });
        run("print_preview");
    }

    static void typeScale(WfPrintPreviewDialog& dialog, const QString& millimetres, const QString& units) {
        dialog.findChild<QLineEdit*>("lineEditPrintScaleMM")->setText(millimetres);
        dialog.findChild<QLineEdit*>("lineEditPrintScaleUnit")->setText(units);
        dialog.applyPrintScale();
    }

    /// Confirms the printer's set-up with a file instead of a printer.
    static void printToFile(QDialog& setUp, const QString& path) {
        setUp.findChild<QComboBox*>("printers")->setCurrentText(kPdfDevice);
        const AtNextDialog naming([&](QDialog& files) {
            files.findChild<QLineEdit*>("fileNameEdit")->setText(path);
            files.accept();
        });
        setUp.findChild<WfButtonGroup*>()->firstButton()->click();
    }

    void changePage(WfPrintPreviewDialog& dialog, QPageSize::PageSizeId paper, bool isLandscape) const {
        const AtNextDialog user([&](QDialog& form) {
            form.findChild<QComboBox*>("papers")->setCurrentText(paperSizeField(paper, 0));
            for (QRadioButton* button : form.findChildren<QRadioButton*>())
                button->setChecked((button->objectName() == "landscape") == isLandscape);
            printToFile(form, pagePath());
        });
        dialog.findChild<QPushButton*>("btnPrintSetup")->click();
    }

    static void clickPrint(WfPrintPreviewDialog& dialog) { dialog.findChild<QPushButton*>("btnStartPrint")->click(); }
    /// Replaces nothing, and so isn't asked.
    static void print(WfPrintPreviewDialog& dialog) {
        QFile::remove(dialog.printer().outputFileName());
        clickPrint(dialog);
    }
};

} // namespace

TEST_F(PreviewTest, PrintsTrueToTheTypedScaleInAnyWindowAndThickness) {
    preview([&](WfPrintPreviewDialog& dialog) {
        auto* thickness = dialog.findChild<QComboBox*>("cbResolution");
        ASSERT_EQ(thickness->count(), 4);
        for (int i = 0; i < thickness->count(); ++i) {
            dialog.resize(1100 + 87 * i, 600 + 31 * i);
            QApplication::processEvents();
            thickness->setCurrentIndex(i);
            dialog.findChild<QCheckBox*>("cbPrintLineWeight")->setChecked(false);
            typeScale(dialog, "1", "2");
            print(dialog);
            const PrintedPage page(pagePath());
            // The plan is 200 by 100 units, and stands in the middle of the sheet.
            const std::vector<InkRun> across = page.inkAcross(297 / 2.0 + 20, 20, 190);
            ASSERT_GE(across.size(), 2u);
            EXPECT_NEAR(across.back().middle() - across.front().middle(), 100, 0.1) << i;
            EXPECT_NEAR(across.front().width(), 25.4 / thickness->itemData(i).toInt(), 0.04) << i;
            EXPECT_FALSE(page.hasImages());
        }
        // With weights, lines without one of their own have the usual one of paper.
        dialog.findChild<QCheckBox*>("cbPrintLineWeight")->setChecked(true);
        print(dialog);
        EXPECT_NEAR(PrintedPage(pagePath()).inkAcross(297 / 2.0 + 20, 20, 190).front().width(), 0.25, 0.04);
    });
}

/// The drawing may still know its view as it was in its author's window.
TEST_F(PreviewTest, BeginsWithAllThatTheTabShows) {
    const OdGsCamera shown = gsView().camera();
    {
        const OdDbChangeScope quiet(*plan.database, OdDbChangeMode::Quiet);
        const auto stored = plan.database->edit<ViewportRecordData>(plan.database->activeViewportId());
        stored->camera.width = stored->camera.height = 30;
    }
    preview([&](WfPrintPreviewDialog&) {
        EXPECT_GT(gsView().fieldWidth(), shown.fieldWidth * 0.99);
        EXPECT_GT(gsView().fieldHeight(), shown.fieldHeight * 0.99);
    });
}

TEST_F(PreviewTest, WhatIsSeenFillsAPageThatLiesAsItDoesUntilSomebodyTurnsOne) {
    const auto expectPage = [&](bool isLandscape, double width) {
        preview([&](WfPrintPreviewDialog& dialog) {
            EXPECT_EQ(dialog.printer().pageLayout().orientation() == QPageLayout::Landscape, isLandscape);
            print(dialog);
        });
        const PrintedPage page(pagePath());
        const std::vector<InkRun> across = page.inkAcross(page.size().height() / 2 + 2, 0, page.size().width());
        ASSERT_GE(across.size(), 2u);
        EXPECT_GT(across.back().to - across.front().from, width);
    };
    WfOptions::instance()->remove("PrintPageOrent");
    gsView().zoom(0.7);
    expectPage(true, 250); // The room is twice as wide as high.
    plan.add(line({0, -150}, {0, 300}));
    gsView().zoomExtents();
    expectPage(false, 80);

    QFile::remove(pagePath());
    preview([&](WfPrintPreviewDialog& dialog) {
        const AtNextDialog user([&](QDialog& form) {
            form.findChild<QRadioButton*>("landscape")->setChecked(true);
            printToFile(form, pagePath());
        });
        dialog.findChild<QPushButton*>("btnPrintSetup")->click();
    });
    expectPage(true, 60);
}

TEST_F(PreviewTest, ASheetBeginsWithItsOwnPaper) {
    installedPrinters.installed.clear();
    const OdDbObjectId sheet = plan.database->layouts().at(1);
    {
        const auto layout = plan.database->edit<LayoutData>(sheet);
        layout->paperWidth = 594;
        layout->paperHeight = 420;
    }
    run("qvlayout " + sheet.data<LayoutData>()->name);
    const auto expectPage = [&](double width, double height, double viewport, double tolerance) {
        const PrintedPage page(pagePath());
        EXPECT_NEAR(page.size().width(), width, 0.4);
        EXPECT_NEAR(page.size().height(), height, 0.4);
        const std::vector<InkRun> across = page.inkAcross(height * 320 / 420, 0, width);
        ASSERT_GE(across.size(), 2u);
        EXPECT_NEAR(across.back().middle() - across.front().middle(), viewport, tolerance);
    };
    preview([&](WfPrintPreviewDialog& dialog) {
        dialog.printer().setOutputFileName(pagePath());
        print(dialog);
        expectPage(594, 420, 200, 0.1);

        // All of it goes on smaller paper.
        QFile::remove(pagePath());
        changePage(dialog, QPageSize::A4, true);
        print(dialog);
        expectPage(297, 210, 100, 10);
    });
    // So does the next sheet of that size.
    QFile::remove(pagePath());
    preview([&](WfPrintPreviewDialog& dialog) {
        dialog.printer().setOutputFileName(pagePath());
        print(dialog);
        expectPage(297, 210, 100, 10);
    });

    const auto chooseAfter = [&](QPageSize::PageSizeId proposed, QPageSize::PageSizeId chosen) {
        QFile::remove(pagePath());
        preview([&](WfPrintPreviewDialog& dialog) {
            EXPECT_EQ(dialog.printer().pageLayout().pageSize().id(), proposed);
            changePage(dialog, chosen, true);
        });
    };
    // What was chosen for a part of a sheet doesn't shrink the next whole one.
    const auto zoom = [&](double factor) {
        gsView().zoom(factor);
        finishCameraMove(view());
    };
    zoom(20);
    chooseAfter(QPageSize::A4, QPageSize::A3);
    chooseAfter(QPageSize::A3, QPageSize::A3);
    zoom(0.05);
    chooseAfter(QPageSize::A4, QPageSize::A5);
    // A printer that lacks what was chosen for a file keeps its own.
    installedPrinters.installed << "Office";
    chooseAfter(QPageSize::A4, QPageSize::A4);
    run("qvlayout Model");
    chooseAfter(QPageSize::A4, QPageSize::A5);
    chooseAfter(QPageSize::A4, QPageSize::A4);
}

TEST_F(PreviewTest, AnotherPrinterGetsWhatWasChosenAsFarAsItHasThatElseItsOwn) {
    installedPrinters.small = "Office";
    std::unique_ptr<QPrinter> printer = installedPrinters.create("Plotter");
    printer->setPageSize(QPageSize(QPageSize::A3));
    const AtNextDialog user([](QDialog& form) {
        auto* devices = form.findChild<QComboBox*>("printers");
        const auto* papers = form.findChild<QComboBox*>("papers");
        auto* colors = form.findChild<QComboBox*>("colors");
        const auto expectAt = [&](const char* device, QPageSize::PageSizeId paper, QPrinter::ColorMode color) {
            devices->setCurrentText(device);
            EXPECT_EQ(papers->currentData().value<QPageSize>().id(), paper) << device;
            EXPECT_EQ(colors->currentData().toInt(), color) << device;
        };
        expectAt("Office", QPageSize::A4, QPrinter::GrayScale);
        EXPECT_EQ(papers->count(), 1);
        expectAt("Plotter", QPageSize::A3, QPrinter::Color);
        colors->setCurrentIndex(1);
        expectAt("Office", QPageSize::A4, QPrinter::GrayScale);
        expectAt("Plotter", QPageSize::A3, QPrinter::GrayScale);
        form.reject();
    });
    EXPECT_FALSE(askForPrinter(printer));
}

TEST_F(PreviewTest, OfASheetThatSomebodyHasMovedWhatIsInSightIsPrinted) {
    const OdDbObjectId sheet = plan.database->layouts().at(1);
    {
        const auto layout = plan.database->edit<LayoutData>(sheet);
        layout->paperWidth = 297;
        layout->paperHeight = 210;
    }
    const OdGeExtents2d paper = odgsSheetOf(sheet).paper;
    plan.drawInto(sheet.data<LayoutData>()->block);
    const auto frame = [&](double left, double right) {
        const OdGePoint2d corner = paper.minPoint() + OdGeVector2d(left, 10);
        plan.add(polyline(rectangle(corner.x, corner.y, right - left, 150), {}, true));
        return OdGeExtents2d(corner, corner + OdGeVector2d(right - left, 150));
    };
    const OdGeExtents2d first = frame(10, 250), second = frame(400, 640);
    run("qvlayout " + sheet.data<LayoutData>()->name);
    const auto expectSight = [&](const OdGeExtents2d& seen, const OdGeExtents2d& printed) {
        OdGeExtents2d wide = seen;
        wide.inflate(20);
        zoomToWindow(OdGePoint3d(wide.minPoint()), OdGePoint3d(wide.maxPoint()), gsView());
        finishCameraMove(view());
        preview([&](WfPrintPreviewDialog&) {
            OdGeExtents2d field = viewFieldRect(gsView());
            field.inflate(0.2); // Pages come in whole points.
            EXPECT_TRUE(field.contains(printed));
            EXPECT_LT(field.diagonal().x, printed.diagonal().x * 1.3);
        });
    };
    expectSight(second, second);
    expectSight(first, first);
    // The frame of a viewport may be larger than the paper.
    for (const OdDbObjectId id : sheet.open<OdDbLayout>()->viewportIds()) {
        const auto viewport = plan.database->edit<ViewportData>(id);
        for (double* size : {&viewport->width, &viewport->height, &viewport->camera.height})
            *size *= 5;
    }
    gsView().zoom(0.3);
    finishCameraMove(view());
    preview([&](WfPrintPreviewDialog& dialog) {
        EXPECT_NEAR(paperScaleOfView(view(), dialog.printer()).width(), 1, 0.01);
    });
    // Where the paper would cut it, all that is seen is meant.
    const OdGeExtents2d cut = frame(20, 380);
    expectSight(cut, cut);
}

TEST_F(PreviewTest, ASheetWhoseFrameReachesPastItsPaperIsFittedToPaperOfThatSize) {
    const OdDbObjectId sheet = plan.database->layouts().at(1);
    {
        const auto layout = plan.database->edit<LayoutData>(sheet);
        layout->paperWidth = 420;
        layout->paperHeight = 297;
    }
    plan.drawInto(sheet.data<LayoutData>()->block);
    const OdGePoint2d corner = odgsSheetOf(sheet).paper.minPoint() + OdGeVector2d(15, 15);
    const OdGeExtents2d frame(corner, corner + OdGeVector2d(420, 297));
    plan.add(polyline(rectangle(corner.x, corner.y, 420, 297), {}, true));
    run("qvlayout " + sheet.data<LayoutData>()->name);
    const auto expectPage = [&](bool isWhole) {
        preview([&](WfPrintPreviewDialog& dialog) {
            const QPageLayout page = dialog.printer().pageLayout();
            EXPECT_EQ(std::pair(page.pageSize().id(), page.orientation()),
                      std::pair(QPageSize::A3, QPageLayout::Landscape));
            EXPECT_EQ(viewFieldRect(gsView()).contains(frame), isWhole);
            EXPECT_NEAR(paperScaleOfView(view(), dialog.printer()).width(), isWhole ? 1.05 : 1, 0.02);
        });
    };
    expectPage(true);
    // An author's set-up says what is cut, until somebody moves the view.
    plan.database->edit<LayoutData>(sheet)->device = "Plotter";
    expectPage(false);
    gsView().zoomExtents();
    finishCameraMove(view());
    expectPage(true);
}

TEST_F(PreviewTest, ATypedScaleStaysWhateverBecomesOfThePage) {
    preview([&](WfPrintPreviewDialog& dialog) {
        const auto scale = [&] { return paperScaleOfView(view(), dialog.printer()).width(); };
        const auto* units = dialog.findChild<QLineEdit*>("lineEditPrintScaleUnit");
        typeScale(dialog, "1", "1.2345");
        changePage(dialog, QPageSize::A4, true);
        EXPECT_NEAR(scale(), 1.2345, 1e-6);
        EXPECT_EQ(dialog.printer().pageLayout().orientation(), QPageLayout::Landscape);
        changePage(dialog, QPageSize::A3, false);
        EXPECT_EQ(dialog.printer().pageLayout().pageSize().id(), QPageSize::A3);
        dialog.resize(1000, 500);
        QApplication::processEvents();
        EXPECT_NEAR(scale(), 1.2345, 1e-6);
        EXPECT_EQ(units->text(), "1.2345");

        run("zoom e");
        const double fitted = scale();
        changePage(dialog, QPageSize::A4, false);
        EXPECT_GT(std::abs(scale() - 1.2345), 0.01) << fitted;
        EXPECT_NE(units->text(), "1.2345");
    });
}

TEST_F(PreviewTest, TheNextOneBeginsWithTheSamePage) {
    for (const QPageSize::PageSizeId paper : {QPageSize::A3, QPageSize::A4}) {
        preview([&](WfPrintPreviewDialog& dialog) { dialog.printer().setPageSize(QPageSize(paper)); });
        preview([&](WfPrintPreviewDialog& dialog) { EXPECT_EQ(dialog.printer().pageLayout().pageSize().id(), paper); });
    }
}

TEST_F(PreviewTest, PaperHasWeightsWhateverTheAuthorsScreenShowed) {
    plan.database->setSysVar("LWDISPLAY", {OdResBuf::kDxfBool, int64_t(0)});
    preview([](WfPrintPreviewDialog& dialog) {
        EXPECT_TRUE(dialog.findChild<QCheckBox*>("cbPrintLineWeight")->isChecked());
    });
}

TEST_F(PreviewTest, TheLinesOfASheetShrinkWithItAndDontGrowInADetail) {
    const OdDbObjectId sheet = plan.database->layouts().at(1);
    {
        const auto layout = plan.database->edit<LayoutData>(sheet);
        layout->paperWidth = 420;
        layout->paperHeight = 297;
    }
    plan.drawInto(sheet.data<LayoutData>()->block);
    plan.database->edit<EntityData>(plan.add(line({10, 5}, {10, 25})))->lineWeight = OdLineWeight(100);
    run("qvlayout " + sheet.data<LayoutData>()->name);
    const auto expectWeight = [&](double unitsPerMillimetre, double millimetres) {
        preview([&](WfPrintPreviewDialog& dialog) {
            zoomToWindow({0, 0, 0}, {20, 30, 0}, gsView());
            typeScale(dialog, "1", QString::number(unitsPerMillimetre));
            print(dialog);
            const PrintedPage page(pagePath());
            const std::vector<InkRun> across = page.inkAcross(page.size().height() / 2, 0, page.size().width());
            ASSERT_FALSE(across.empty());
            const auto isWider = [](const InkRun& a, const InkRun& b) { return a.width() < b.width(); };
            EXPECT_NEAR(std::max_element(across.begin(), across.end(), isWider)->width(), millimetres, 0.1);
        });
    };
    expectWeight(2, 0.5);
    expectWeight(1, 1);
    expectWeight(0.2, 1);
}

TEST_F(PreviewTest, GreyPrintsBlackAndMarksArePrinted) {
    OdStaticRxObject<Overlay> mark([](OdGiWorldDraw& context) {
        const OdGePoint3d ends[] = {{100, -50, 0}, {100, -20, 0}};
        context.geometry().polyline(ends);
    });
    preview([&](WfPrintPreviewDialog& dialog) {
        typeScale(dialog, "1", "2");
        OdGsDevice& device = *viewOf(plan.database)->getGsDevice();
        const OdGsModelPtr marks = device.createModel();
        device.viewAt(0)->add(&mark, marks);
        dialog.findChild<QCheckBox*>("cbGrayMode")->setChecked(true);
        print(dialog);
        device.viewAt(0)->erase(&mark);
        const PrintedPage page(pagePath());
        const double middle = 297 / 2.0;
        EXPECT_EQ(page.inkAcross(middle + 10, 0, 210).front().color, qRgb(0, 0, 0));
        EXPECT_EQ(page.inkAcross(middle + 25 + 17, 0, 210).size(), 1u);
    });
}

TEST_F(PreviewTest, ShowsAndFitsOnlyWhatIsPlotted) {
    const OdDbObjectId notes = plan.layer("Notes", 1);
    plan.database->edit<LayerData>(notes)->plottable = false;
    plan.add(line({0, 50}, {9000, 50}), 256, notes);
    preview([&](WfPrintPreviewDialog& dialog) {
        dialog.findChild<QPushButton*>("btnZoomAll")->click();
        EXPECT_NEAR(gsView().fieldWidth(), 200 * 1.02, 1);
        const QImage shown = screen();
        EXPECT_EQ(shown.pixelColor(pixelOf({100, 50, 0})), Qt::white);
    });
}

TEST_F(PreviewTest, EscGivesUpAPickAndThenClosesIt) {
    QTimer user;
    bool picks = true;
    AtNextDialog start([&](QDialog& dialog) {
        connect(&user, &QTimer::timeout, &dialog, [&] {
            if (tab().isWaitingForInput() != picks)
                return;
            key(Qt::Key_Escape);
            EXPECT_EQ(dialog.isVisible(), picks);
            picks = false;
        });
        user.start(1);
        dialog.findChild<QPushButton*>("btnZoomWindow")->click();
    });
    run("print_preview");
    EXPECT_EQ(view().viewMode(), IqView::kTabView);
}

TEST_F(PreviewTest, ItsToolsBreakIntoTwoRowsOnANarrowScreen) {
    preview([](WfPrintPreviewDialog& dialog) {
        const auto* first = dialog.findChild<QWidget*>("btnPrintSetup");
        const auto* last = dialog.findChild<QWidget*>("labelPrintScaleUnit");
        QApplication::processEvents(); // It opens maximised.
        const auto isInOneRow = [&] { return last->geometry().top() < first->geometry().bottom(); };
        // How wide a row is depends on the font.
        int width = 1900;
        for (bool wasInOneRow = true; wasInOneRow && width > 400; width -= 50) {
            dialog.resize(width, 500);
            QApplication::processEvents();
            ASSERT_EQ(dialog.width(), width);
            EXPECT_LE(last->mapTo(&dialog, last->rect().bottomRight()).x(), width);
            wasInOneRow = isInOneRow();
        }
        EXPECT_LT(width, 1800);
        EXPECT_FALSE(isInOneRow());
    });
}

TEST_F(PreviewTest, IsMinimisedOnlyWithTheWindowThatWaitsForIt) {
    preview([&](WfPrintPreviewDialog& dialog) {
        for (const bool together : {false, true}) {
            if (together)
                mainWindow().showMinimized();
            dialog.setWindowState(dialog.windowState() | Qt::WindowMinimized);
            QApplication::processEvents();
            EXPECT_EQ(dialog.isMinimized(), together);
        }
    });
}

TEST_F(PreviewTest, LeavesNoTraceInTheDrawing) {
    plan.drawInto(plan.database->layouts().at(1).data<LayoutData>()->block);
    ViewportData off = viewport({30, 20}, {40, 10}, {100, 50}, 60);
    off.off = true;
    plan.add(off);
    const auto storedViews = [&] {
        std::vector<OdGsCamera> cameras;
        for (const OdDbObjectId viewport : plan.database->layouts().at(1).open<OdDbLayout>()->viewportIds())
            cameras.push_back(OdAbstractViewPE(viewport.openObject()).camera());
        return cameras;
    };
    for (const bool onSheet : {false, true}) {
        if (onSheet) {
            run("qvlayout " + plan.database->layouts().at(1).data<LayoutData>()->name);
            const auto* layout = plan.database->currentLayoutId().data<LayoutData>();
            plan.database->setActiveViewport(viewportsOfBlock(layout->block).at(1));
        }
        gsView().zoom(3);
        const OdGsCamera camera = gsView().camera();
        const OdDbObjectId active = plan.database->activeViewportId();
        const bool wasEdited = plan.database->isEdited();
        const std::vector<OdGsCamera> stored = storedViews();
        preview([](WfPrintPreviewDialog& dialog) {
            dialog.findChild<QPushButton*>("btnZoomAll")->click();
            typeScale(dialog, "1", "7");
            print(dialog);
        });
        EXPECT_EQ(view().viewMode(), IqView::kTabView);
        EXPECT_TRUE(gsView().camera() == camera);
        EXPECT_EQ(plan.database->activeViewportId(), active);
        EXPECT_EQ(plan.database->isEdited(), wasEdited);
        EXPECT_TRUE(storedViews() == stored);
        const PrintedPage page(pagePath());
        EXPECT_FALSE(page.inkAcross(page.size().height() / 2, 0, page.size().width()).empty());
    }
}

TEST_F(PreviewTest, AFailedPrintSaysSoAndTheNextOneWorks) {
    preview([&](WfPrintPreviewDialog& dialog) {
        dialog.printer().setOutputFileName("/nowhere/at/all.pdf");
        print(dialog);
        EXPECT_EQ(viewOf(plan.database)->hintText(), "打印异常。"); // not translated
        dialog.printer().setOutputFileName(pagePath());
        print(dialog);
        EXPECT_NE(viewOf(plan.database)->hintText(), "打印异常。"); // not translated
        EXPECT_TRUE(QFile::exists(pagePath()));
    });
}

TEST_F(PreviewTest, ASecondPrintAsksBeforeItReplacesTheFileOfTheFirst) {
    const QString other = QFileInfo(pagePath()).dir().filePath("other.pdf");
    const auto isUntouched = [](const QString& path) { return odOpenFile(path)->length() == 5; };
    preview([&](WfPrintPreviewDialog& dialog) {
        {
            const AtNextDialog user([&](QDialog& form) { printToFile(form, pagePath()); });
            dialog.findChild<QPushButton*>("btnPrintSetup")->click();
        }
        // Saving a name writes nothing yet.
        EXPECT_FALSE(QFile::exists(pagePath()));
        EXPECT_TRUE(viewOf(plan.database)->hintText().contains(QFileInfo(pagePath()).fileName()));
        print(dialog);
        dialog.showPreviewHint();
        EXPECT_FALSE(viewOf(plan.database)->hintText().contains(QFileInfo(pagePath()).fileName()));
        const auto printAgain = [&](QMessageBox::StandardButton answer, const std::function<void()>& next) {
            const AtNextDialog asked([&](QDialog& box) {
                next();
                static_cast<QMessageBox&>(box).button(answer)->click();
            });
            clickPrint(dialog);
        };
        odReplaceFile(pagePath(), "first");
        // Who keeps it is asked for another name.
        std::optional<AtNextDialog> naming;
        printAgain(QMessageBox::No, [&] { naming.emplace([](QDialog& files) { files.reject(); }); });
        EXPECT_TRUE(isUntouched(pagePath()));
        printAgain(QMessageBox::No, [&] {
            naming.emplace([&](QDialog& files) {
                // Typed: a mere text leaves the old file selected.
                auto* name = files.findChild<QLineEdit*>("fileNameEdit");
                name->selectAll();
                QTest::keyClicks(name, other);
                files.accept();
            });
        });
        EXPECT_TRUE(isUntouched(pagePath()));
        EXPECT_TRUE(QFile::exists(other));
        odReplaceFile(other, "first");
        printAgain(QMessageBox::Yes, [] {});
        EXPECT_FALSE(isUntouched(other));
    });
}

TEST_F(PreviewTest, TheGuideOverThePageGoesByItself) {
    preview([&](WfPrintPreviewDialog& dialog) {
        dialog.printer().setOutputFileName({});
        dialog.showPreviewHint();
        EXPECT_NE(viewOf(plan.database)->hintText(), "");
        EXPECT_TRUE(QTest::qWaitFor([&] { return viewOf(plan.database)->hintText().isEmpty(); }, 20000));
    });
}

TEST_F(PreviewTest, WithoutAnyPrinterItTellsTheWayToAFile) {
    installedPrinters.installed.clear();
    preview([&](WfPrintPreviewDialog& dialog) {
        EXPECT_FALSE(dialog.printer().docName().isEmpty()); // What the system's dialog proposes.
        print(dialog);
        EXPECT_TRUE(viewOf(plan.database)->hintText().contains("PDF"));
        dialog.printer().setOutputFileName(pagePath());
        print(dialog);
        EXPECT_TRUE(QFile::exists(pagePath()));
    });
}

TEST_F(PreviewTest, OnlyAScaleIsTakenForOne) {
    preview([](WfPrintPreviewDialog& dialog) {
        typeScale(dialog, "2", "10");
        EXPECT_DOUBLE_EQ(dialog.parsePrintScale(), 5);
        for (const auto& [millimetres, units] :
             {std::pair("0.005", "1"), {"1", "0"}, {"", "1"}, {"1", "one"}, {"1", "nan"}})
            EXPECT_EQ((typeScale(dialog, millimetres, units), dialog.parsePrintScale()), -1) << millimetres << units;
        dialog.updatePrintScaleFields();
        EXPECT_EQ(dialog.findChild<QLineEdit*>("lineEditPrintScaleMM")->text(), "2");
        EXPECT_EQ(dialog.findChild<QLineEdit*>("lineEditPrintScaleUnit")->text(), "10.0");
    });
}

TEST_F(PreviewTest, MarginsLeaveRoomOnThePaper) {
    QPrinter printer;
    printer.setOutputFileName(pagePath());
    printer.setPageSize(QPageSize(QPageSize::A4));
    const auto set = [&](const QString& left, const QString& right) {
        WfPrintMarginsDialog dialog(printer);
        dialog.findChild<QLineEdit*>("lineEditLeftMargin")->setText(left);
        dialog.findChild<QLineEdit*>("lineEditRightMargin")->setText(right);
        std::optional<AtNextDialog> message;
        const QMarginsF before = printer.pageLayout().margins(QPageLayout::Millimeter);
        if (left != u"30")
            message.emplace([](QDialog& box) { box.reject(); });
        dialog.findChild<QPushButton*>("pushButtonOK")->click();
        return std::pair(dialog.result(), printer.pageLayout().margins(QPageLayout::Millimeter) != before);
    };
    EXPECT_EQ(set("150", "150"), std::pair(0, false));
    EXPECT_EQ(set("6 mm", "10"), std::pair(0, false));
    EXPECT_EQ(set("-5", "10"), std::pair(0, false));
    EXPECT_EQ(set("30", "12,5"), std::pair(int(QDialog::Accepted), true));
}

TEST_F(PreviewTest, NoDrawingIsChosenForTheFileToPrintTo) {
    auto printer = std::make_unique<QPrinter>();
    printer->setOutputFileName(pagePath());
    const AtNextDialog user([&](QDialog& form) { printToFile(form, pagePath().replace(".pdf", ".dwg")); });
    EXPECT_TRUE(askForPrinter(printer));
    EXPECT_EQ(printer->outputFileName(), pagePath().replace(".pdf", ".dwg.pdf"));
}
