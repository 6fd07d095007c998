#pragma once

#include "core/widgets/dialog.h"

#include <QBoxLayout>
#include <QDialogButtonBox>
#include <QPointer>

/// A dialog that is filled from code: widgets go into the current layout, and rows and columns are pushed and popped.
class WfPropertyDialog : public WfDialog {
    Q_OBJECT

public:
    explicit WfPropertyDialog(QWidget* parent = callingWindow());

    QBoxLayout* currentLayout() const { return m_layouts.last(); }

    /// Answers `widget`, or null when it was not added.
    template <class Widget> Widget* addWidget(Widget* widget, int stretch = 0, Qt::Alignment alignment = {}) {
        if (!widget || !currentLayout())
            return nullptr;
        currentLayout()->addWidget(widget, stretch, alignment);
        return widget;
    }
    /// Takes the widget out of the current layout without hiding or deleting it.
    bool removeWidget(QWidget* widget);

    /// Adds a layout and makes it current. Without one: a row in a column, a column in a row.
    QBoxLayout* addLayout(QBoxLayout* layout = nullptr, int stretch = 0);
    /// False at the root.
    bool popLayout();

    /// The buttons go to the bottom of the dialog, whatever layout is current.
    void addButtonBox(QDialogButtonBox::StandardButtons buttons);

private:
    QList<QPointer<QBoxLayout>> m_layouts;
};
