#pragma once

#include "core/compare/diff_dialog.h"
#include "core/compare/diff_widget.h"
#include "core/compare/result_tree.h"
#include "core/services/iq_view.h"
#include "core/services/iq_view_system.h"
#include "tests/core_support/file_command_test.h"

/// Two revisions of a drawing of filled squares, 10 units wide, and the windows that compare them.
class CompareWindowTest : public FileCommandTest {
protected:
    /// The middles of the squares.
    static constexpr OdGePoint2d kept{5, 5}, before{25, 5}, after{25, 25}, deleted{45, 5}, added{65, 5};

    CompareWindowTest();

    static void addSquare(OdDbDatabase& drawing, OdGePoint2d middle, OdDbObjectId layer = {});
    /// Through the command and its dialog, and past a box that may come first. Null when no window opens.
    WfDiffViewDialog* compare(const QString& first, const QString& second, const QString& message = {});
    WfDiffViewDialog* compareRevisions() { return compare(firstPath, secondPath); }
    QList<WfDiffViewDialog*> windows() const;
    /// Runs the event loop until so many are left.
    [[nodiscard]] bool hasWindows(int count) const;

    static WfDiffViewWidget& widgetOf(const WfDiffViewDialog& window);
    static IqView& viewOf(const WfDiffViewDialog& window);
    /// By "0xRRGGBB", in the order kept, before, after, deleted, added.
    static QStringList colorsIn(const WfDiffViewDialog& window);
    static QStringList rowsOf(const QAbstractItemModel& model);
    /// The list of what changed, or of what was not compared.
    static WfDiffViewTreeView& listOf(const WfDiffViewDialog& window, int tab = 0);
    static void click(const WfDiffViewDialog& window, const QString& buttonText);

    QString firstPath, secondPath;
};
