#pragma once

#include "core/properties/dialogs/property_model.h"

class QBoxLayout;
class QTreeWidgetItem;

/// Lays out the properties of a model as ordinary widgets in a host: tables, trees, an embedded file dialog, and rows
/// of a label and an editor. Each widget is named after the path that it shows, and is kept from one build to the next
/// with all that the user sees of its state. Model and host must live as long. GUI thread only.
class WfPropertyWidgets : public QObject {
    Q_OBJECT

public:
    /// The host owns it.
    WfPropertyWidgets(WfPropertyModel& model, QWidget* host);

    /// Shows the properties below `rootPath`. When the host shows them already, the widgets only take the new values,
    /// unless `rebuild` asks for a new layout or properties have come or gone.
    void buildPropertyWidgets(const QString& rootPath, bool rebuild);

private:
    void clearHost();
    void layoutProperties(const WfPropertyItem& parent);
    void addProperty(const WfPropertyItem& property, QBoxLayout& layout, Qt::Alignment alignment);

    QWidget* widgetFor(const WfPropertyItem& property);
    QWidget* createGrid(const WfPropertyItem& grid);
    QWidget* createTree(const WfPropertyItem& tree);
    QWidget* createControl(const WfPropertyItem& property);
    QWidget* createLabel(const WfPropertyItem& property);
    void updateWidget(QWidget& widget, const WfPropertyItem& property);
    void fillTree(QTreeWidgetItem& entry, const WfPropertyItem& parent);
    void controlEdited(QWidget* control);

    WfPropertyModel& m_model;
    QWidget* m_host;
    QStringList m_builtShape;
};
