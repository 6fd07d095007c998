/*
 * Tests layer edits at two depths: three tests set cells of an odqLayerPropertyManager by path,
 * and three run the "layer" command and work its dialog with clicks and keys. They compare what a
 * cell shows with what the drawing's record holds, since either could be right without the other.
 * In the dialog tests the AtNextDialog handler is made before run("layer"), and the handler itself
 * ends the dialog with accept or reject.
 */
#include "core/layers/layer_manager.h"
#include "core/layers/layer_operations.h"
#include "core/quantity/marks/mark_manager.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/model.h"
#include "core/services/iq_quantity_table_system.h"
#include "core/services/kit_texts.h"
#include "kit/db/accessors/objects.h"
#include "kit/db/accessors/symbol_tables.h"
#include "kit/db/records/all.h"
#include "kit/db/xdata.h"
#include "tests/core_support/hand.h"
#include "tests/core_support/view_test.h"

#include <QApplication>
#include <QComboBox>
#include <QLineEdit>
#include <QMessageBox>
#include <QTabWidget>
#include <QTest>
#include <QTimer>
#include <QTreeWidget>

namespace {

/// The plan with three more layers, and a filter for those that begin with W.
class LayerManager : public ShownViewTest {
protected:
    // Writes the filter straight into the drawing: an extension dictionary on the layer table,
    // ACLYDICTIONARY in that, and an xrecord inside. It's there before a test makes a manager or
    // opens the dialog.
    LayerManager() {
        const OdDbObjectId holder = plan.database->addToDictionary(
            ensureExtension(plan.database->tableId(OdDbTableType::Layer)), "ACLYDICTIONARY", DictionaryData());
        XrecordData filter;
        // NAME=="W*" passes Wall and Wall 2 but not Door. "Walls" is the text that the dialog test
        // clicks.
        filter.items = {{1, "AcLyLayerFilter"}, {300, "Walls"}, {301, "NAME==\"W*\""}};
        plan.database->addToDictionary(holder, "*A1", std::move(filter));
    }

    OdDbDatabase& drawing() const { return *plan.database; }
    // Reads the record and not the manager's cell. The id has to be a layer's, as the result is
    // dereferenced at once.
    const LayerData& dataOf(OdDbObjectId layer) const { return *layer.data<LayerData>(); }

    // Rows are named by handle in lower-case hexadecimal, so 0x2F gives Layers/2f/Name. The path
    // therefore still holds after a rename.
    static QString path(OdDbObjectId layer, const char* column) {
        return QString("Layers/%1/%2").arg(layer.handle(), 0, 16).arg(column);
    }
    /// Whether the cell took the value.
    static bool set(odqLayerPropertyManager& manager, OdDbObjectId layer, const char* column, const QString& value) {
        const QModelIndex cell = manager.layers().indexOfPath(path(layer, column), WfPropertyModel::Value);
        return cell.isValid() && manager.layers().setData(cell, value, Qt::EditRole);
    }
    // "gone" keeps a missing cell apart from one that is merely empty, as a description may be.
    static QString shown(odqLayerPropertyManager& manager, OdDbObjectId layer, const char* column) {
        const WfPropertyItem* cell = manager.layers().itemOfPath(path(layer, column));
        return cell ? cell->content.value : "gone";
    }

    // These initialisers run before the constructor's body, so the layers exist when the filter is
    // written. The dialog is expected to list them in this order.
    const OdDbObjectId wall = plan.layer("Wall", 1), wall2 = plan.layer("Wall 2", 2), door = plan.layer("Door", 3);
};

TEST_F(LayerManager, EachEditShowsAtOnceAndIsOneStepBack) {
    odqLayerPropertyManager manager(drawing());
    // Color comes twice, so undoing 蓝 must bring back 12,34,56 and not the layer's first colour.
    // The description has an entity, a quote, a bracket and a Chinese character, so that escaping
    // on the way would show.
    const std::pair<const char*, const char*> edits[] = {
        {"Name", "Mauer"},         {"On", "false"},       {"FreezeInAllVP", "true"},
        {"Lock", "true"},          {"Color", "12,34,56"}, {"Color", "蓝"},
        {"Lineweight", "0.25 mm"}, {"Plot", "false"},     {"Description", "a&amp;\"<墙"},
    };
    std::vector<QString> before;
    for (const auto& [column, value] : edits) {
        before.push_back(shown(manager, wall, column));
        EXPECT_TRUE(set(manager, wall, column, value)) << column;
        EXPECT_EQ(shown(manager, wall, column), value) << column;
    }
    EXPECT_EQ(wall.open<OdDbLayerTableRecord>()->description(), "a&amp;\"<墙");
    // The test comes before the decrement, so nine edits run from 8 down to 0 and the unsigned
    // index never wraps inside the body.
    for (size_t edit = std::size(edits); edit-- > 0;) {
        drawing().undo();
        // A new manager reads the drawing afresh, so the comparison doesn't rest on rows that the
        // first one holds.
        odqLayerPropertyManager afterwards(drawing());
        EXPECT_EQ(shown(afterwards, wall, edits[edit].first), before[edit]) << edits[edit].first;
    }
}

TEST_F(LayerManager, WhatALayerCantBeChangesNothing) {
    addLength({0, 0, 0}, {9, 0, 0})->setLayerName("marks");
    const OdDbObjectId marks = marksOf(table().model())->markLayerId("marks");
    // Frozen beforehand, because the list below tries to make this layer current.
    setLayerFrozen(door, true);

    odqLayerPropertyManager manager(drawing());
    const OdDbObjectId current = drawing().header().vars.clayer;
    // Names fail when empty, taken ("door" against Door, so case doesn't count) or holding a bar.
    // 按图层, by layer, fails because a layer's own colour has no layer to defer to. The current
    // layer can't be frozen, nor a frozen one become current.
    const std::tuple<OdDbObjectId, const char*, const char*> refused[] = {
        {wall, "Name", ""},         {wall, "Name", "door"},   {wall, "Name", "a|b"},
        {wall, "Color", "按图层"},  {wall, "Color", "前景"},  {wall, "Color", "nonsense"},
        {wall, "Linetype", "none"}, {wall, "PlotStyle", "x"}, {current, "FreezeInAllVP", "true"},
        {door, "Status", "true"},   {marks, "Name", "other"}, {marks, "FreezeInAllVP", "true"},
        {marks, "Status", "true"},
    };
    for (const auto& [layer, column, value] : refused) {
        const QString before = shown(manager, layer, column);
        EXPECT_FALSE(set(manager, layer, column, value)) << column << ' ' << value;
        EXPECT_EQ(shown(manager, layer, column), before);
    }
    // Cells alone wouldn't reveal a refused value that reached the drawing all the same, so
    // records and header are read too.
    EXPECT_EQ(dataOf(wall).name, "Wall");
    EXPECT_EQ(drawing().header().vars.clayer, current);
    EXPECT_FALSE(dataOf(marks).frozen || dataOf(current).frozen);
}

TEST_F(LayerManager, ANewCurrentLayerTakesTheMarkFromTheOldOne) {
    odqLayerPropertyManager manager(drawing());
    const OdDbObjectId before = drawing().header().vars.clayer;
    EXPECT_TRUE(set(manager, wall, "Status", "true"));
    EXPECT_EQ(shown(manager, wall, "Status"), "true");
    EXPECT_EQ(shown(manager, before, "Status"), "false");
    // The mark moves when another layer takes it. Switching it off in place would leave the
    // drawing without a current layer.
    EXPECT_FALSE(set(manager, wall, "Status", "false"));
}

/// The dialog, and a hand on it.
class LayerDialog {
public:
    explicit LayerDialog(QDialog& dialog) : m_dialog(dialog) {
        // QTreeWidget derives from QTreeView, so one search finds both trees and the cast tells
        // the filters from the layers.
        for (QTreeView* view : dialog.findChildren<QTreeView*>())
            (qobject_cast<QTreeWidget*>(view) ? m_filters : m_layers) = view;
    }

    QTreeView& layers() const { return *m_layers; }
    void clickFilter(const QString& name) const { clickText(*m_filters, name, 0); }
    void clickLayer(const QString& name, int column) const { clickText(*m_layers, name, column); }
    // Item views keep open editors as children of their viewport. One must be open, so clickLayer
    // goes first.
    template <class Editor> Editor& editor() const { return *m_layers->viewport()->findChild<Editor*>(); }

    QString names() const {
        QStringList names;
        for (int row = 0; row < m_layers->model()->rowCount(); ++row)
            names << m_layers->model()->index(row, kName).data().toString();
        return names.join(',');
    }

    enum Column { kStatus, kName, kOn, kFreeze, kLock, kColor };

private:
    // Searches the name column in a tree with several columns, column 0 otherwise. The text must
    // be there, since the first match is taken unasked; the exact match keeps "Wall" from finding
    // "Wall 2" at another position.
    static void clickText(QTreeView& view, const QString& text, int column) {
        const int textColumn = view.model()->columnCount() > 1 ? int(kName) : 0;
        const QModelIndex cell = view.model()->match(view.model()->index(0, textColumn), Qt::DisplayRole, text, 1,
                                                     Qt::MatchExactly | Qt::MatchRecursive)[0];
        // A row that is out of sight has no usable rectangle, so scrolling comes before
        // visualRect.
        view.scrollTo(cell);
        const QRect place = view.visualRect(cell.siblingAtColumn(column));
        Hand::click(*view.viewport(), place.topLeft() + QPoint(12, 12));
        QCoreApplication::processEvents();
    }

    QDialog& m_dialog;
    QTreeView* m_filters = nullptr;
    QTreeView* m_layers = nullptr;
};

TEST_F(LayerManager, ARenamedLayerLeavesTheFilterThatItNoLongerPasses) {
    const AtNextDialog user([&](QDialog& shown) {
        const LayerDialog dialog(shown);
        dialog.clickFilter("Walls");
        EXPECT_EQ(dialog.names(), "Wall,Wall 2");
        dialog.clickLayer("Wall 2", LayerDialog::kName);
        // The key replaces the whole name, so "Wall 2" becomes "x", which W* no longer passes.
        QTest::keyClick(&dialog.editor<QLineEdit>(), Qt::Key_X);
        QTest::keyClick(&dialog.editor<QLineEdit>(), Qt::Key_Return);
        QCoreApplication::processEvents();
        EXPECT_EQ(dataOf(wall2).name, "x");
        EXPECT_EQ(dialog.names(), "Wall");
        for (const QLineEdit* editor : dialog.layers().viewport()->findChildren<QLineEdit*>())
            EXPECT_FALSE(editor->isVisible()) << "the neighbour isn't edited";
        dialog.clickFilter("全部");
        // Compares the end of the list, as the plan has layers of its own before these.
        EXPECT_TRUE(dialog.names().endsWith("Wall,x,Door")) << dialog.names().toStdString();
        shown.accept();
    });
    run("layer");
}

TEST_F(LayerManager, ANameThatIsTakenIsRefusedWithAReason) {
    const AtNextDialog user([&](QDialog& shown) {
        const LayerDialog dialog(shown);
        dialog.clickLayer("Wall", LayerDialog::kName);
        dialog.editor<QLineEdit>().setText("Door");
        QString reason;
        // The message box runs its own loop inside the key press below, so a timer started
        // beforehand has to read and close it.
        QTimer reader;
        QObject::connect(&reader, &QTimer::timeout, [&] {
            auto* box = qobject_cast<QMessageBox*>(QApplication::activeModalWidget());
            if (!box)
                return;
            // Appending makes a second box spoil the comparison instead of passing unnoticed.
            reason += box->text();
            box->accept();
        });
        reader.start(10);
        QTest::keyClick(&dialog.editor<QLineEdit>(), Qt::Key_Return);
        EXPECT_TRUE(waitFor([&] { return !reason.isEmpty(); }));
        EXPECT_EQ(reason, translatedKitText("Duplicate record name"));
        EXPECT_EQ(dataOf(wall).name, "Wall");
        shown.accept();
    });
    run("layer");
}

TEST_F(LayerManager, AColorOfOnesOwnComesFromTheDialogBehindTheCell) {
    const AtNextDialog user([&](QDialog& shown) {
        const LayerDialog dialog(shown);
        dialog.clickLayer("Wall", LayerDialog::kColor);
        QTimer pickerUser;
        QObject::connect(&pickerUser, &QTimer::timeout, [&] {
            auto* picker = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
            // Until the picker opens, the active modal widget is the layer dialog itself, and the
            // timer tries again.
            if (picker == &shown)
                return;
            pickerUser.stop();
            picker->findChild<QTabWidget*>()->currentWidget()->findChild<QLineEdit*>()->setText("12,34,56");
            picker->accept();
        });
        pickerUser.start(10);
        auto& colors = dialog.editor<QComboBox>();
        colors.hidePopup();
        colors.setCurrentIndex(colors.count() - 1);
        // setCurrentIndex doesn't emit activated, which Qt keeps for a user's choice, so it's sent
        // by hand. The last entry is the one that leads to the picker.
        emit colors.activated(colors.count() - 1);
        EXPECT_TRUE(waitFor([&] { return dataOf(wall).color.isByColor(); }));
        // Rejected on purpose: the colour is checked after the dialog has gone, so an edit must
        // outlast a cancelled dialog.
        shown.reject();
    });
    run("layer");
    EXPECT_EQ(dataOf(wall).color.entityColor(), OdCmEntityColor(12, 34, 56));
}

} // namespace
