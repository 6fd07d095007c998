#pragma once

class QComboBox;

/// For a delegate's createEditor(): has the list of a combo box open as soon as it edits a cell. After a click that is
/// when the button is up again, since the release would close the list. An editable one is there to be typed into, and
/// opens by its arrow.
void openCellList(QComboBox* editor);
