#pragma once

class QLineEdit;
class QWidget;

/// The text field that a widget is or has in itself, as spin boxes and editable lists do; null without one.
QLineEdit* fieldOf(QWidget* widget);

/// So that the next letters replace it. Does nothing with a widget that has no field.
void selectText(QWidget* widget);

/// Cells and fields hand over what was typed when they lose the focus, which a click on a button or closing a drawing
/// doesn't take from them.
void handOverTypedText();
