/*
 * Plays a working day through the main window: open a generated plan, set the scale, measure
 * walls, describe one, hide a layer, export, save, restart and look again; a second test picks
 * rooms. The helpers of MainRoad mostly don't act at once but queue steps on user, which walk()
 * then carries out in order. Whatever a step needs is therefore looked up or copied into its
 * lambda. The expected values come from plan.json, which describes the same plan as the drawing.
 */
#include "core/console/console.h"
#include "core/console/console_tab.h"
#include "core/customization/customization.h"
#include "core/layers/layer_tree_model.h"
#include "core/mainwindow/main_window.h"
#include "core/properties/dock/prop_system.h"
#include "core/properties/dock/property_field.h"
#include "core/properties/dock/property_panel_widget.h"
#include "core/quantity/model/data_files.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/panel/detail_tree.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/iq_view_system.h"
#include "core/view/view.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/database.h"
#include "tests/core_support/application_test.h"
#include "tests/core_support/hand.h"
#include "tests/core_support/user.h"
#include "tests/support/paths.h"
#include "tests/support/workbook.h"

#include <QAbstractButton>
#include <QApplication>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QLineEdit>
#include <QMessageBox>
#include <QTabBar>

namespace {

// Magenta and blue, with hues of 300 and about 223 degrees, far enough apart for the tolerance of
// 20 in isShownAt.
constexpr QRgb kDefaultColor = 0xFFFF00FF, kChosenColor = 0xFF2060FF;
// Counted from 0, so they match columns B and E of the exported workbook.
constexpr int kCategoryColumn = 1, kLengthColumn = 4;

struct Wall {
    OdGePoint3d start, end;
    // In millimetres, while the table and its items hold metres.
    double length = 0;

    /// Clear of the label, of grips and of what else the plan has there.
    OdGePoint3d freeSpot() const { return start + (end - start) * 0.125; }
};

// Has to match the table's text to the letter: 5250 gives "5.250m".
QString metres(double millimetres) {
    return QString::number(millimetres / 1000, 'f', 3) + "m";
}

OdqView& view() {
    return dynamic_cast<OdqView&>(*viewOf(getIqConsole()->currentDatabase()));
}

QWidget& canvas() {
    return *view().renderWidget();
}

// Depends on the zoom and pan of the moment, so call it inside a step, after the view has moved,
// and don't keep the result.
QPoint pixelOf(const OdGePoint3d& point) {
    QPointF position;
    EXPECT_TRUE(view().worldToWidget(point, 0, IqView::kActiveViewport, position));
    return position.toPoint();
}

/// By its hue, since smoothed lines are darker than their colour.
bool isShownAt(const OdGePoint3d& point, QRgb color) {
    // A square of 7 by 7 pixels with the point in its middle, which forgives a line drawn a pixel
    // or two aside.
    const QImage around = view().renderPixmap(0, 0).toImage().copy(QRect(pixelOf(point) - QPoint(3, 3), QSize(7, 7)));
    for (int index = 0; index < 7 * 7; ++index) {
        const QColor shown = around.pixelColor(index % 7, index / 7);
        // Dark pixels are left out, since their hue says little. The brightness limit also skips a
        // black background.
        if (shown.value() > 100 && std::abs(shown.hue() - QColor(color).hue()) < 20)
            return true;
    }
    return false;
}

// The first visible match in the front window, or null. A null name matches every widget of the
// type.
template <class Widget> Widget* shown(const QString& name = {}) {
    for (Widget* widget : frontWindow().findChildren<Widget*>(name)) {
        if (widget->isVisible())
            return widget;
    }
    return nullptr;
}

// Gives a function and not a widget, because the dialog doesn't exist yet when the step is queued.
// Without a modal dialog it finds nothing, so a field of the main window can't be taken by
// mistake.
User::Finder dialogField(const QString& name = {}) {
    return [name] { return QApplication::activeModalWidget() ? shown<QLineEdit>(name) : nullptr; };
}

QWidget* propertyEditor(const QString& key) {
    for (const WfPropertyField* field : static_cast<OdqPropSystem*>(getIqPropSystem())->currentPanel()->fields()) {
        if (field->key() == key)
            return field->editor();
    }
    return nullptr;
}

// Counts rows below the first top-level row, which is the group, so row 0 is the first measured
// item. The index is invalid while no table is visible.
QModelIndex tableCell(int row, int column) {
    const auto* tree = shown<WfQuantityDetailTableTree>();
    return tree ? tree->model()->index(row, column, tree->model()->index(0, 0)) : QModelIndex();
}

/// "category length", with a star before the selected ones.
QStringList tableRows() {
    // Ends at the first invalid cell, so a hidden table gives an empty list. An item without a
    // category starts with the space, as in " 5.250m", and a selected one could read "*隔墙 5.250m".
    QStringList rows;
    for (int row = 0; tableCell(row, 0).isValid(); ++row) {
        const bool isSelected = shown<WfQuantityDetailTableTree>()->selectionModel()->isSelected(tableCell(row, 0));
        rows << (isSelected ? "*" : "") + tableCell(row, kCategoryColumn).data().toString() + ' ' +
                    tableCell(row, kLengthColumn).data().toString();
    }
    return rows;
}

QList<WfQuantityDetailItem*> items() {
    const auto& all = getIqQuantityTableSystem()->currentDetailTable()->items();
    return {all.begin(), all.end()};
}

/// A day's work on the generated plan, with nothing but mouse and keys.
class MainRoad : public ApplicationTest {
protected:
    void SetUp() override {
        if (!writePlan(home.path("plan.dxf")))
            GTEST_SKIP() << "no plan generator";
        truth = QJsonDocument::fromJson(*readWholeFile(home.path("plan.json"))).object();
        // The order matters: the walls are measured in it, and their index then serves for table
        // rows, items and workbook rows alike.
        for (const char* name : {"3轴墙 A-C", "B轴墙 3-4", "E轴墙 2-4"}) {
            const QJsonValue wall = truthAbout("walls", name);
            walls.push_back({pointOf(wall["start"]), pointOf(wall["end"]), wall["length"].toDouble()});
        }
    }

    static OdGePoint3d pointOf(const QJsonValue& pair) { return {pair[0].toDouble(), pair[1].toDouble(), 0}; }

    QJsonValue truthAbout(const QString& kind, const QString& name) const {
        for (const QJsonValue& entry : truth[kind].toArray()) {
            if (entry["name"] == name)
                return entry;
        }
        // Throws, because a null JSON value would quietly turn into zeros for points and lengths.
        throw std::runtime_error("the plan has no " + name.toStdString());
    }

    void startAndOpenThePlan() {
        // The menu is loaded at once, before the queued clicks look for its buttons by their
        // labels.
        getIqConsole()->executeWords({"menu", kDefaultCustomizationFile}, false);
        mainWindow().resize(1500, 1000);
        mainWindow().show();
        user.clicks("打开");
        user.enters(home.path("plan.dxf"), dialogField("fileNameEdit"));
        // A current drawing isn't enough: its view must exist, loading must be over and the canvas
        // visible before pixels can be worked out.
        user.waitsFor("the plan", [] {
            OdDbDatabase* drawing = getIqConsole()->currentDatabase();
            return drawing && viewOf(drawing) && !getIqConsole()->isOpenRunning() && canvas().isVisible();
        });
    }

    /// Until the faces of a wall are out of the snap's reach from its axis.
    void zoomToRoom(const QString& name) {
        const QJsonValue corners = truthAbout("rooms", name)["boundary"];
        // Corners 0 and 2 of the boundary lie diagonally opposite, so their x distance is the
        // room's width.
        const OdGePoint3d corner = pointOf(corners[0]), opposite = pointOf(corners[2]);
        user.then([=] {
            const auto width = [&] { return pixelOf(opposite).x() - pixelOf(corner).x(); };
            // Turns the wheel over the room's middle until it is 800 pixels wide. The limit of 30
            // notches ends the loop if zooming has no effect, and the check below then fails.
            for (int notch = 0; notch < 30 && width() < 800; ++notch)
                User::turnWheelForward(canvas(), pixelOf(corner + (opposite - corner) / 2));
            EXPECT_GE(width(), 800);
        });
    }

    void panTo(const OdGePoint3d& point) {
        user.then([this, point] {
            const QPoint middle = canvas().rect().center();
            // Drags at most 150 pixels each way per stroke, which keeps the hand on the canvas. A
            // way of 400,-60 takes strokes of 150,-60, then 150,0, then 100,0. Within 40 pixels of
            // the middle is near enough.
            for (int stroke = 0; stroke < 50 && (pixelOf(point) - middle).manhattanLength() > 40; ++stroke) {
                const QPoint way = middle - pixelOf(point);
                Hand::drag(canvas(), middle, middle + QPoint(qBound(-150, way.x(), 150), qBound(-150, way.y(), 150)),
                           Qt::MiddleButton);
            }
        });
    }

    /// Some pixels off, so that only the snap makes the point exact.
    void pick(const OdGePoint3d& point) {
        // Without a waiting prompt the click would not be taken as the point, so this comes before
        // the pan and the click.
        user.waitsFor("a prompt for a point",
                      [] { return getOdqConsole()->currentTab()->commandState().awaits(InputWait::Point); });
        panTo(point);
        user.then([this, point] { Hand::click(canvas(), pixelOf(point) + QPoint(3, -2)); });
    }

    /// From a wrong one, so that it shows when the second setting has no effect.
    void setTheScaleBy(const Wall& wall) {
        user.clicks("测量");
        user.clicks("测量比例");
        user.clicks("新增比例");
        user.clicks("手工录入");
        user.then([] { User::type(*shown<QLineEdit>("editName"), "平面"); });
        // The wrong scale of 2 makes the wall read twice its length. A wall of 5000 must show
        // 10000 in the question further down, before the true length is entered.
        user.enters("2", dialogField("editValue"));
        user.clicks("no, though the dimensions say otherwise", []() -> QWidget* {
            const auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            return box ? box->button(QMessageBox::No) : nullptr;
        });
        // The next click is meant for the main window, which a modal dialog would still block.
        user.waitsFor("the end of the dialog", [] { return !QApplication::activeModalWidget(); });
        user.clicks("测量比例");
        user.clicks("重设");
        user.clicks("图上测量");
        user.clicks("确定");
        pick(wall.start);
        pick(wall.end);
        user.waitsFor("the question for the true length", dialogField());
        user.then([wall] { EXPECT_EQ(shown<QLineEdit>()->text().toDouble(), 2 * wall.length); });
        user.enters(QString::number(wall.length), dialogField());
    }

    void measureTheWalls() {
        const auto span = [wall = walls.front()] { return pixelOf(wall.start).y() - pixelOf(wall.end).y(); };
        // Shared, because the steps that write and read it run after this method has returned.
        const auto spanBefore = std::make_shared<int>();
        user.then([=] { *spanBefore = span(); });
        user.clicks("长度");
        for (const Wall& wall : walls) {
            pick(wall.start);
            pick(wall.end);
        }
        // Rows begin with a space here, as the walls have no category yet.
        expectRows({" " + metres(walls[0].length), " " + metres(walls[1].length), " " + metres(walls[2].length)});
        user.then([=] {
            // Panels that open while measuring may resize the canvas. The first wall must keep its
            // height in pixels, or the zoom from zoomToRoom would be lost.
            EXPECT_NEAR(span(), *spanBefore, 1) << "the docks have changed the zoom";
            User::press(canvas(), Qt::Key_Escape);
        });
    }

    /// Each by a click at the middle of its first side.
    void pickTheRooms() {
        user.then([] {
            OdDbDatabase& drawing = *getIqConsole()->currentDatabase();
            // Switches off every layer but 面积线, so that the clicks meet its lines alone.
            for (const OdDbObjectId id : drawing.symbols(OdDbTableType::Layer))
                id.open<OdDbLayerTableRecord>()->setIsOff(id.data<LayerData>()->name != QStringLiteral("面积线"));
            // This test doesn't go through setTheScaleBy, so the scale is marked as set directly.
            getIqQuantityTableSystem()->currentDetailTable()->scaleManager()->markScaleSetForLayout(0);
            getIqConsole()->executeWords({"zoom", "w", "-1000,-1000", "33000,17000"});
        });
        user.clicks("测量");
        user.clicks("面积");
        user.clicks("拾取面");
        for (const QJsonValue& room : truth["rooms"].toArray()) {
            // The midpoint of corners 0 and 1 lies on the first side itself, so the click needs no
            // offset.
            const OdGePoint3d middle = odMidpoint(pointOf(room["boundary"][0]), pointOf(room["boundary"][1]));
            user.waitsFor("a prompt for a point",
                          [] { return getOdqConsole()->currentTab()->commandState().awaits(InputWait::Point); });
            panTo(middle);
            user.then([=] { Hand::click(canvas(), pixelOf(middle)); });
        }
        // Waits for as many items as the plan has rooms, before Esc ends the command.
        user.waitsFor("the last room", [this] { return items().size() == truth["rooms"].toArray().size(); });
        user.then([] { User::press(canvas(), Qt::Key_Escape); });
    }

    void expectRows(const QStringList& rows) {
        user.waitsFor("the rows " + rows.join('|'), [rows] { return tableRows() == rows; });
    }

    // Takes one colour per wall, in the order of walls. Each colour is copied into its step, since
    // the vector is gone when the step runs.
    void expectMarks(const std::vector<QRgb>& colors) {
        for (int index = 0; index < int(walls.size()); ++index) {
            const Wall& wall = walls[index];
            panTo(wall.freeSpot());
            user.then([wall, index, color = colors[index]] {
                EXPECT_TRUE(isShownAt(wall.freeSpot(), color)) << "wall " << index;
                // The item holds metres, hence the factor of 1000; the tolerance is a millionth of
                // a millimetre.
                EXPECT_NEAR(items().at(index)->value("length").toDouble() * 1000, wall.length, 1e-6);
            });
        }
    }

    // Takes functions for both tree and cell, and asks them again at each use, because a model
    // index kept from queueing time could be stale or not exist yet.
    void clickCell(const std::function<QTreeView*()>& tree, const std::function<QModelIndex()>& cell) {
        user.waitsFor("a cell", [=] { return tree() && cell().isValid(); });
        user.then([=] {
            tree()->scrollTo(cell());
            const QRect place = tree()->visualRect(cell());
            Hand::click(*tree()->viewport(), {place.left() + 16, place.center().y()});
        });
    }

    void describeTheFirstWall() {
        clickCell([] { return shown<WfQuantityDetailTableTree>(); }, [] { return tableCell(0, kLengthColumn); });
        user.waitsFor("the properties of the item", [] { return propertyEditor("_lncolor_"); });
        user.clicks("the colour", [] { return propertyEditor("_lncolor_"); });
        // The colour field has no name to go by, so it's recognised by its text, which starts with
        // # like the value typed into it.
        user.enters(QColor(kChosenColor).name(), []() -> QWidget* {
            for (QLineEdit* field : frontWindow().findChildren<QLineEdit*>()) {
                if (field->text().startsWith('#'))
                    return field;
            }
            return nullptr;
        });
        // Finds nothing while the colour dialog is open, so the category is typed after it has
        // closed.
        user.enters("隔墙", [] { return QApplication::activeModalWidget() ? nullptr : propertyEditor("category"); });
    }

    void hideTheLayer(const QString& name, const OdGePoint3d& pointOnIt, QRgb color) {
        const auto list = [] { return shown<QTreeView>("LayerView"); };
        user.clicks("图纸");
        user.clicks("图层");
        user.waitsFor("the layers", list);
        panTo(pointOnIt);
        // Seen first, so that its absence after the click means something.
        user.then([=] { EXPECT_TRUE(isShownAt(pointOnIt, color)); });
        clickCell(list, [=] {
            const QAbstractItemModel& layers = *list()->model();
            const QModelIndexList found = layers.match(layers.index(0, 0), Qt::DisplayRole, name, 1, Qt::MatchExactly);
            // A name that isn't found gives an invalid index, and its sibling is invalid too, so
            // clickCell goes on waiting instead of clicking elsewhere.
            return found.value(0).siblingAtColumn(WfLayerTreeModel::kOn);
        });
        user.then([=] { EXPECT_FALSE(isShownAt(pointOnIt, color)); });
    }

    void exportTheTable() {
        user.clicks("导出Excel");
        user.clicks("确定");
        user.clicks("&Save");
        user.waitsFor("the message", [] { return frontWindow().inherits("QMessageBox"); });
        user.then([] { User::press(frontWindow(), Qt::Key_Return); });
    }

    void saveAndCloseTheDrawing() {
        // Read when the method is called, not in a step. The calls come before walk(), so these
        // are the generator's bytes, and a difference from them shows that the drawing was saved.
        const auto generated = std::make_shared<QByteArray>(*readWholeFile(home.path("plan.dxf")));
        user.enters("qsave", [] { return getOdqConsole()->currentTab()->findChild<QLineEdit*>(); });
        user.waitsFor("the saved file", [=] {
            return *readWholeFile(home.path("plan.dxf")) != *generated && !QApplication::activeModalWidget();
        });
        user.clicks("the cross of the tab", []() -> QWidget* {
            for (const QTabBar* bar : frontWindow().findChildren<QTabBar*>()) {
                // The tab must be the first in its bar and carry the file's name, which tells it
                // from the tabs of docks.
                if (bar->isVisible() && bar->tabText(0) == "plan.dxf")
                    return bar->tabButton(0, QTabBar::RightSide);
            }
            return nullptr;
        });
        user.waitsFor("the start page", [] { return !getIqConsole()->currentDatabase(); });
    }

    /// As another program reads it.
    void expectTheWorkbookToMatchTheTable() const {
        const QJsonObject sheet = readWorkbook(home.path("plan-Model.xlsx"));
        const auto cell = [&](QChar column, int row) { return sheet["cells"][column + QString::number(row)]; };

        // Two heading rows and the group's row stand at outline level 0, the three walls in rows 4
        // to 6 at level 1.
        EXPECT_EQ(sheet["levels"].toArray(), (QJsonArray{0, 0, 0, 1, 1, 1}));
        EXPECT_EQ(cell('A', 3)["value"].toString(), "长度[3]");
        // The group's row carries the sum of the three lengths, in metres like the single ones.
        EXPECT_NEAR(cell('E', 3)["value"].toDouble() * 1000, walls[0].length + walls[1].length + walls[2].length, 1e-6);
        EXPECT_EQ(cell('B', 4)["value"].toString(), "隔墙");
        for (int index = 0; index < int(walls.size()); ++index) {
            EXPECT_NEAR(cell('E', 4 + index)["value"].toDouble() * 1000, walls[index].length, 1e-6);
            EXPECT_EQ(cell('E', 4 + index)["format"].toString(), "0.000");
            // The link ends in the item's id. The ids compared here come from the reopened
            // drawing, so they must have survived saving and restarting.
            EXPECT_EQ(cell('H', 4 + index)["link"].toString(),
                      "corbelund://check/?cbid=" + QString::number(items().at(index)->id()));
        }
    }

    User user;
    QJsonObject truth;
    std::vector<Wall> walls;
};

TEST_F(MainRoad, WallsAreMeasuredDescribedExportedAndFoundAgainTheNextDay) {
    const QString first = "隔墙 " + metres(walls[0].length), second = " " + metres(walls[1].length),
                  third = " " + metres(walls[2].length);
    const QJsonValue pipe = truthAbout("runs", "给水管 J3 DN25");
    // A point 700 mm along x from the pipe's start, away from its end, where other things may be
    // drawn.
    const OdGePoint3d onPipe = pointOf(pipe["points"][0]) + OdGeVector3d(700, 0, 0);
    const QRgb pipeColor = 0xFF00FF00;

    startAndOpenThePlan();
    zoomToRoom("值班室");
    setTheScaleBy(walls[0]);
    measureTheWalls();
    expectMarks({kDefaultColor, kDefaultColor, kDefaultColor});
    describeTheFirstWall();
    expectRows({"*" + first, second, third});
    panTo(walls[1].freeSpot());
    // A click on the mark in the drawing, where the row before was chosen in the table. The star
    // must move to the second row.
    user.then([&] { Hand::click(canvas(), pixelOf(walls[1].freeSpot())); });
    expectRows({first, "*" + second, third});
    hideTheLayer(pipe["layer"].toString(), onPipe, pipeColor);
    exportTheTable();
    saveAndCloseTheDrawing();
    // Everything queued so far has to be done before the restart, so the day is walked here and
    // the next one separately.
    ASSERT_TRUE(user.walk());

    restart();
    startAndOpenThePlan();
    user.then([] {
        // F2 is pressed just when the table isn't visible, since its visibility after a restart
        // isn't taken for granted.
        if (!shown<WfQuantityDetailTableTree>())
            User::press(canvas(), Qt::Key_F2);
    });
    expectRows({first, second, third});
    // The chosen colour must come back from the file for the first wall and must not have spread
    // to the others.
    expectMarks({kChosenColor, kDefaultColor, kDefaultColor});
    panTo(onPipe);
    user.then([&] { EXPECT_FALSE(isShownAt(onPipe, pipeColor)); });
    ASSERT_TRUE(user.walk());
    expectTheWorkbookToMatchTheTable();
}

TEST_F(MainRoad, RoomsThatArePickedHaveTheirTrueAreas) {
    startAndOpenThePlan();
    pickTheRooms();
    ASSERT_TRUE(user.walk());
    for (int index = 0; index < items().size(); ++index) {
        // Works by index because pickTheRooms clicks the rooms in the order of the plan's list.
        const QJsonValue room = truth["rooms"].toArray()[index];
        EXPECT_NEAR(items().at(index)->value("area").toDouble(), room["area_m2"].toDouble(), 1e-4) << index;
        // The polygon's length is in millimetres and is divided to compare with metres, whereas
        // "area" is already in square metres.
        EXPECT_NEAR(items().at(index)->subItems().first()->polygon()->length() / 1000, room["perimeter_m"].toDouble(),
                    1e-4);
    }
}

} // namespace
