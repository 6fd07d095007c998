#pragma once

#include "core/measure/find/hit_panel.h"
#include "core/measure/find/text_search.h"
#include "core/services/command.h"

#include <QAbstractListModel>

class QCheckBox;
class QLabel;
class QLineEdit;
class QRadioButton;

class WfFoundTextModel : public QAbstractListModel {
    Q_OBJECT

public:
    const std::vector<WfFoundText>& texts() const { return m_texts; }
    void setTexts(std::vector<WfFoundText> texts);

    int rowCount(const QModelIndex& parent = {}) const override;
    QVariant data(const QModelIndex& index, int role) const override;

private:
    std::vector<WfFoundText> m_texts;
};

/// The panel that searches a drawing for texts. There is one for each view.
class WfFindTextWidget : public WfHitPanel {
    Q_OBJECT

public:
    /// Opens the panel of the view, or brings the open one back to mind.
    static void showFor(IqView& view);

private:
    explicit WfFindTextWidget(IqView& view);

    const WfSymbolHitGroup& hitAt(int row) const override { return m_model.texts()[size_t(row)]; }
    void drawingChanged() override;
    void layersSwitched() override;
    void addRangeChoice();
    /// In the layout that is shown.
    bool hasRange() const;
    void pickRange();
    void search();
    void listTexts();

    WfFoundTextModel m_model;
    QListView* m_list;
    WfTextQuery m_searched; ///< Its text is empty when nothing is listed.
    WfSearchArea m_searchedArea;
    WfSearchArea m_area; ///< The last one that was picked, and in which layout.
    OdDbObjectId m_areaLayout;
    QLineEdit* m_query;
    QCheckBox* m_fuzzy;
    QRadioButton* m_isLocal = nullptr; ///< Only where a range can be picked.
    QLabel* m_count;
};

class WfFindTextCommand : public WfBaseCommand {
    void run(OdDbCommandContext& context) override;
};
