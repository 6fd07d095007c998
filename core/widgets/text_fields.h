#pragma once

class QLineEdit;
class QWidget;

/// The line that is typed into, also inside a list or a box for numbers. Null for a widget without one.
QLineEdit* fieldOf(QWidget* widget);

/// So that the next letters replace it. Does nothing with a widget that has no line to type into.
void selectText(QWidget* widget);

/// Cells and fields hand over what was typed when they lose the focus, which a click on a button or closing a drawing
/// doesn't take from them.
void handOverTypedText();
