#pragma once

#include "core/quantity/panel/classification_data.h"
#include "core/widgets/value_inputs.h"

#include <QAbstractItemView>
#include <QPointer>

class QGridLayout;
class WfQuantityCollectTableDialog;
class WfQuantityTableSystem;

/// A field that learns what is typed into it. It takes the focus by a click only, since the drawing wants the keys.
class WfCategoryComboBox : public WfNameComboBox {
    Q_OBJECT

public:
    explicit WfCategoryComboBox(QWidget* parent = nullptr);

    bool isListOpen() const { return view()->isVisible(); }
    /// A text that is being typed stays.
    void showValue(const QString& value, const QStringList& choices);

signals:
    /// By Return, by leaving the field, or by a choice.
    void sigEntered(const QString& text);

private:
    void enter();
};

/// Shows in the frame over the drawings how new measurements are classified, and the sums of that class. It opens the
/// summary tables, and is made and filled by the service of the quantity documents.
class WfClassificationPanel : public QWidget {
    Q_OBJECT

public:
    explicit WfClassificationPanel(const WfQuantityTableSystem& service);
    ~WfClassificationPanel() override;

    /// Null for none. Each document keeps its fields.
    void setDocument(WfQuantityModel* document);
    void showCollectTable();

private:
    struct Row {
        QString code;
        QWidget *label, *value;
    };

    bool focusNextPrevChild(bool isForward) override;
    void scheduleRebuild();
    void refresh();
    void rebuildRows();
    void addRow(const QString& code, bool isClassification);
    void refreshValue(const Row& row);
    void store(const QString& code, const QString& text);
    void openSettings();

    QGridLayout* m_grid;
    std::vector<Row> m_rows;
    QPointer<WfDrawToolbarData> m_data;
    QPointer<WfQuantityCollectTableDialog> m_tables;
    QTimer m_refreshDue;
    bool m_isRebuildDue = false;
};
