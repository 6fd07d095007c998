#pragma once

#include "core/measure/find/hit_panel.h"
#include "core/measure/symbols/layer_sight.h"

#include <QAbstractListModel>

#include <map>

class QLabel;
class QPushButton;

/// The occurrences of a symbol as rows that can be checked. Doubtful ones start unchecked, and say why. What becomes
/// doubtful, because a layer was switched, is unchecked until it is seen again.
class WfLegendResultModel : public QAbstractListModel {
    Q_OBJECT

public:
    WfLegendResultModel(const IqView& view, std::vector<WfSymbolHitGroup> hits);

    const std::vector<WfSymbolHitGroup>& hits() const { return m_hits; }
    bool isChecked(int row) const;
    int checkedCount() const;
    void checkAll(bool checked);
    /// Looks at the layers anew.
    void updateSights();

    int rowCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;
    bool setData(const QModelIndex& index, const QVariant& value, int role) override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;

private:
    struct Row {
        WfLayerSight sight = WfLayerSight::Seen;
        bool isCovered = false;  ///< It lies exactly on one that counts.
        bool isWanted = true;    ///< Counts while there is no doubt.
        bool isInsisted = false; ///< Counts in spite of the present doubt.
    };

    bool isDoubtful(int row) const;
    void check(int row, bool checked);
    QString textOf(int row) const;

    const IqView& m_view;
    std::vector<WfSymbolHitGroup> m_hits;
    std::vector<Row> m_rows;
};

/// Shows what a search for symbols has found. Checked occurrences are lit in the drawing, and can become a count item.
class WfLegendResultPanel : public WfHitPanel {
    Q_OBJECT

public:
    /// The one of the process, if it is open.
    static void closePanel();

private:
    friend void showLegendResults(IqView& view, std::vector<WfSymbolHitGroup> hits);
    WfLegendResultPanel(IqView& view, std::vector<WfSymbolHitGroup> hits);
    ~WfLegendResultPanel() override;

    const WfSymbolHitGroup& hitAt(int row) const override { return m_model.hits()[size_t(row)]; }
    void drawingChanged() override { WfHitPanel::closePanel(); }
    void layersSwitched() override;
    void leaveDrawing() override;
    void showChecks(int firstRow, int lastRow);
    void light(int row, bool on);
    void createItem();

    WfLegendResultModel m_model;
    QListView* m_list = nullptr;
    QLabel* m_count;
    QPushButton* m_createButton;
    std::vector<bool> m_isLit;           ///< By row.
    std::map<WfEntityPath, int> m_litBy; ///< How many rows light an entity up: two viewports may show it.
};

/// In place of earlier results.
void showLegendResults(IqView& view, std::vector<WfSymbolHitGroup> hits);
