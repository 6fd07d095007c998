#pragma once

#include "core/properties/dock/property_field.h"
#include "core/properties/dock/property_panel_widget.h"
#include "core/quantity/model/detail_table.h"
#include "core/services/options.h"
#include "tests/core_support/view_test.h"

#include <QLineEdit>

/// The small plan with the property dock open beside it, and a user at the keyboard.
class PropertyPanel : public ShownViewTest {
protected:
    PropertyPanel();

    static WfPropertyPanelWidget& panel();
    /// A length along the x axis.
    static WfQuantityDetailItem* addLine(double y = 20);
    static WfQuantityColumn* addColumn(const QString& code, int dataType);

    /// Of the fields, joined by blanks.
    static QString shownKeys();
    template <class Editor = QWidget> static Editor& editor(const QString& key) {
        for (const WfPropertyField* field : panel().fields()) {
            if (field->key() == key)
                return dynamic_cast<Editor&>(*field->editor());
        }
        throw std::runtime_error("no field " + key.toStdString());
    }
    static QLineEdit& textOf(const QString& key);

    static void focus(QWidget& widget);
    static void leaveField();
    static void typeInto(const QString& key, const QString& text);
    static void enter(const QString& key, const QString& text);
};
