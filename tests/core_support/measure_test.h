#pragma once

#include "core/quantity/model/detail_table.h"
#include "tests/core_support/view_test.h"

#include <QTimer>

class QAbstractButton;

/// The small plan, whose model space has been asked for its scale, and a user who clicks at points of the drawing.
/// A quarter of a unit is a pixel, and all points from (-20, -40) to (220, 120) can be hit.
class MeasureTest : public ShownViewTest {
protected:
    MeasureTest();
    ~MeasureTest() override;

    /// Of each item, in drawing units times its scale, to a thousandth.
    static std::vector<double> lengths();
    static QAbstractButton* button(const QWidget& parent, const QString& text);
    static QAbstractButton* option(const QString& text);
    static bool shows(OdRgb color, const OdGePoint2d& near);
    static void point(const OdGePoint2d& at) { move(pixelOf(OdGePoint3d(at))); }

    // The acts are done in one order, each when its kind of wait has come.
    void atWait(std::function<void()> act, const QString& ofCommand = {});
    /// At the topmost dialog. What closes or opens one is to be posted, so that the act returns first.
    void atDialog(std::function<void(QDialog&)> act);
    void clickAt(const std::vector<OdGePoint2d>& points);
    void dragBetween(const OdGePoint2d& from, const OdGePoint2d& to);
    void pressKey(Qt::Key key);
    void clickOption(const QString& text);
    void rightClick();
    void escape();
    void expectHint(const QString& part);

private:
    void doNextAct();

    QTimer m_user;
    std::deque<std::function<bool()>> m_acts; ///< False while its time hasn't come.
};

inline constexpr OdRgb kPreviewColor = 0xFFFF00, kMarkColor = 0xFF00FF;
