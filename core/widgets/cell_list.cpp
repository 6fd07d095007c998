/*
 * Opens the list from the event loop, at once or after the next release of a mouse button.
 */
#include "core/widgets/cell_list.h"

#include <QApplication>
#include <QComboBox>
#include <QTimer>

namespace {

// Serves for one release, then stops filtering. The box owns it.
class ReleaseWatch : public QObject {
public:
    explicit ReleaseWatch(QComboBox* box) : QObject(box), m_box(*box) { qApp->installEventFilter(this); }

private:
    bool eventFilter(QObject*, QEvent* event) override {
        if (event->type() == QEvent::MouseButtonRelease) {
            qApp->removeEventFilter(this);
            // Delayed until the release has been delivered; the timer lapses if the box is deleted
            // first.
            QTimer::singleShot(0, &m_box, &QComboBox::showPopup);
        }
        return false;
    }

    QComboBox& m_box;
};

} // namespace

void openCellList(QComboBox* editor) {
    if (editor->isEditable())
        return;
    if (QApplication::mouseButtons())
        new ReleaseWatch(editor);
    else
        QTimer::singleShot(0, editor, &QComboBox::showPopup);
}
