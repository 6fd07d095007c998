#pragma once

#include <QPersistentModelIndex>
#include <QPointer>
#include <QTimer>
#include <QWidget>

class QAbstractItemView;
class QFocusEvent;
class QKeyEvent;

/// Gives the keyboard to the drawing, unless somebody types beside it or works in a table while no tool is at work.
void goOnInDrawing();

/// Whether letters are for the widget itself. Texts that can only be read are copied from. In an open cell one types
/// even to choose from a list. While a tool is at work, a table has them only for a cell that was chosen, and not
/// opened since.
bool keepsKeys(QWidget& widget);

/// For the user, who shall type there next. Clicks, arrows and Tab do so by themselves.
void chooseCell(QAbstractItemView& table, const QModelIndex& cell);
QModelIndex chosenCell(const QAbstractItemView& table);

/// Has who is done with something beside the drawing go on there.
class DrawingKeys {
public:
    DrawingKeys();

    /// Before a window passes on a key, which may come before the timer.
    void beginKey();
    bool filterShortcut(QWidget& widget, QKeyEvent& event);
    bool filterKey(QWidget& widget, QKeyEvent& event);
    void beginClick(const QWidget& clicked, const QPoint& onScreen);
    void endClick(const QWidget& clicked);
    void closePopup(const QWidget& popup);
    void loseKeys(const QWidget& widget, const QFocusEvent& event);

private:
    bool filterEscape(QWidget& widget, QKeyEvent& event);
    /// Settles who has the keys once the widgets have done with an event: Qt closes cells and lists late. `left`, or
    /// what has the focus in it, is done with, though one may type into it.
    void afterwards(const QWidget* left = nullptr);
    void settle();

    QTimer m_afterwards;
    QPointer<const QWidget> m_left;
    QPersistentModelIndex m_cellBefore; ///< The one in use when a key or a click came to its table.
    bool m_isKeyOnItsWay = false;       ///< The widgets have yet to see the key for which it is.
    QPointer<QWidget> m_halfTyped;      ///< Its list was closed by Esc, and the text goes on.
};
