#pragma once

#include <Qt>

class QPoint;
class QWidget;

/// The one hand on the mouse. Like those of people its presses last while events are handled, and slip by 2 pixels
/// before the release. Its events enter at the window, as those of the window system do, which makes the double clicks
/// of them.
///
/// A call returns when all has come; or earlier, when that has ended the wait or the dialog in which it was made, whose
/// event loop must return first. The rest comes in the next loop, and `isBusy()` until then.
namespace Hand {

void move(QWidget& widget, const QPoint& position);
void press(QWidget& widget, const QPoint& position, Qt::MouseButton button = Qt::LeftButton,
           Qt::KeyboardModifiers modifiers = {});
void release(QWidget& widget, const QPoint& position, Qt::MouseButton button = Qt::LeftButton,
             Qt::KeyboardModifiers modifiers = {});
void click(QWidget& widget, const QPoint& position, Qt::MouseButton button = Qt::LeftButton,
           Qt::KeyboardModifiers modifiers = {});
/// In the middle.
void click(QWidget& widget);
void doubleClick(QWidget& widget, const QPoint& position, Qt::MouseButton button = Qt::LeftButton);
/// Soon enough after the last click to make a double one of both.
void clickAgain(QWidget& widget, const QPoint& position, Qt::MouseButton button = Qt::LeftButton);
void drag(QWidget& widget, const QPoint& from, const QPoint& to, Qt::MouseButton button = Qt::LeftButton);

bool isBusy();

} // namespace Hand
