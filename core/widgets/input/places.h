#pragma once

class QAbstractItemView;
class QWidget;

// Where a widget lies decides which rules of the input hold for it.

/// Lists and menus that a panel has opened count as parts of it. The frame with the options lies over the drawings, and
/// belongs to them only by its place. Null for what is in no panel.
const QWidget* panelAround(const QWidget& widget);
/// The rules are ours, and not for the widgets of a host.
bool isOurs(const QWidget& widget);
bool isInDrawing(const QWidget& widget);
/// In the main window or a panel, but neither in a drawing nor in the command line.
bool isBesideDrawing(const QWidget& widget);
/// The table in whose cell an editor stands; null for other widgets.
QAbstractItemView* tableAround(const QWidget& editor);
