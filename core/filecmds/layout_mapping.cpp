#include "core/filecmds/layout_mapping.h"

#include "core/quantity/model/file_index.h"
#include "core/services/command_tr.h"
#include "core/services/iq_application.h"
#include "core/widgets/button_group.h"
#include "core/widgets/dialog.h"
#include "core/widgets/dpi_adaptation.h"
#include "core/widgets/fitting_scroll_area.h"
#include "core/widgets/message_boxes.h"
#include "core/widgets/value_inputs.h"

#include <QCoreApplication>
#include <QFormLayout>
#include <QLabel>
#include <QPushButton>

namespace {

/// Above the handles of any drawing, what has no sheet waits until one comes back: in the lower range until the user
/// has decided on it.
constexpr WfLayoutHandle kUndecided = WfLayoutHandle(1) << 62, kSetAside = WfLayoutHandle(1) << 63;

/// The sheets of both sides. Model space isn't in it.
struct Sheets {
    Sheets(const OdDbDatabase& database, const QJsonObject& data) {
        QMap<WfLayoutHandle, int> counts;
        mustAsk = WfQuantityFileIndex::layoutsNeedMapping(data, database, ofData, counts, ofDrawing);
        matches = matchLayouts(ofData, ofDrawing);
        ofData.remove(0);
        ofDrawing.remove(0);
        hasNewOnes = matches.size() < ofDrawing.size();
        // Older data don't list the sheets without items, but may have scales for them.
        const QList<WfLayoutHandle> matched = matches.values();
        const QSet<WfLayoutHandle> taken(matched.begin(), matched.end());
        for (const WfLayoutHandle sheet : ofDrawing.keys()) {
            if (!ofData.contains(sheet) && !taken.contains(sheet))
                matches.insert(sheet, sheet);
        }
        for (auto layout = ofData.cbegin(); layout != ofData.cend(); ++layout) {
            if (counts[layout.key()] > 0)
                withItems.insert(layout.key(), *layout);
        }
    }

    /// Those of the data whose items the map leaves out.
    QList<WfLayoutHandle> lostIn(const WfLayoutMap& map) const {
        QList<WfLayoutHandle> lost = withItems.keys();
        lost.erase(std::remove_if(lost.begin(), lost.end(), [&](auto layout) { return map.contains(layout); }),
                   lost.end());
        return lost;
    }

    WfLayoutNames ofData, withItems, ofDrawing;
    WfLayoutMap matches;
    bool mustAsk;
    bool hasNewOnes; ///< The data don't know all sheets of the drawing.
};

QString namesOf(const Sheets& sheets, const QList<WfLayoutHandle>& lost) {
    QStringList names;
    for (const WfLayoutHandle layout : lost)
        names << sheets.withItems[layout];
    return names.join(", ");
}

QString keptLayoutsText(const Sheets& sheets, const QList<WfLayoutHandle>& lost) {
    return WfCommandTr::tr("当前图纸中没有以下布局，其测量数据已保留，布局恢复后会重新出现：%1")
        .arg(namesOf(sheets, lost));
}

/// For each sheet of the drawing, the layout of the data whose items it is to get.
class WfMapTableLayoutsDialog : public WfDialog {
    Q_DECLARE_TR_FUNCTIONS(WfMapTableLayoutsDialog)

public:
    WfMapTableLayoutsDialog(const Sheets& sheets, const QString& lostLayouts, QWidget* parent = callingWindow())
        : WfDialog(parent), m_sheets(sheets) {
        setWindowTitle(tr("加载布局数据"));
        auto* explanation = new QLabel(
            tr("当前图纸有一部分布局未能加载到翎岫数据，而在被加载的翎岫数据中，有一部分布局数据无法关联到原布局！"
               "如果想将此部分数据加载到布局上，请指定对应关系，不指定不加载。\n\n"
               "注：一般当图纸设计变更增删布局或者手动加载其他图纸的翎岫数据时会出现此种情况。"));
        explanation->setWordWrap(true);
        auto* lost = new QLabel(lostLayouts);
        lost->setTextFormat(Qt::PlainText);
        lost->setWordWrap(true);

        auto* rows = new QFormLayout;
        rows->addRow(tr("当前图纸的布局"), new QLabel(tr("要加载的数据的布局")));
        for (auto sheet = sheets.ofDrawing.begin(); sheet != sheets.ofDrawing.end(); ++sheet) {
            auto* name = new QLabel(sheet.value());
            name->setTextFormat(Qt::PlainText);
            rows->addRow(name, addChoice(sheet.key()));
        }

        auto* content = new QWidget;
        auto* column = new QVBoxLayout(content);
        column->setContentsMargins({});
        column->addWidget(explanation);
        column->addWidget(lost);
        column->addLayout(rows);
        column->addStretch();

        auto* whole = new QVBoxLayout(this);
        whole->addWidget(new WfFittingScrollArea(content));
        auto* buttons = new WfButtonGroup(*this, {}, tr("确定"), {});
        // What is on no sheet then isn't offered again, which a hasty Enter must not decide.
        buttons->firstButton()->setAutoDefault(false);
        buttons->firstButton()->setDefault(false);
        whole->addWidget(buttons);
        // The texts wrap, so the height follows from the width.
        const QSize size = scaledSize(parent, {600, 400}), around = sizeHint() - content->sizeHint();
        const int width = std::max(size.width() - around.width(), content->minimumSizeHint().width());
        resize(size.expandedTo(around + QSize(width, content->heightForWidth(width))));
    }

    /// Of two rows that choose the same data, the lower one gets them.
    WfLayoutMap layoutMap() const {
        WfLayoutMap map;
        for (auto match = m_sheets.matches.begin(); match != m_sheets.matches.end(); ++match) {
            if (!m_sheets.withItems.contains(match.key()) && chosenFor(match.value()) == 0)
                map.insert(match.key(), match.value());
        }
        for (const WfLayoutHandle sheet : m_choices.keys()) {
            if (const WfLayoutHandle layout = chosenFor(sheet))
                map[layout] = sheet;
        }
        return map;
    }

private:
    QComboBox* addChoice(WfLayoutHandle sheet) {
        auto* choice = new WfComboBox;
        choice->addItem(tr("不指定"), 0);
        for (auto layout = m_sheets.withItems.begin(); layout != m_sheets.withItems.end(); ++layout) {
            choice->addItem(layout.value(), quint64(layout.key()));
            if (m_sheets.matches.value(layout.key()) == sheet)
                choice->setCurrentIndex(choice->count() - 1);
        }
        return m_choices[sheet] = choice;
    }

    WfLayoutHandle chosenFor(WfLayoutHandle sheet) const { return m_choices[sheet]->currentData().toULongLong(); }

    const Sheets& m_sheets;
    QMap<WfLayoutHandle, QComboBox*> m_choices;
};

/// Nothing when the user closes the question.
std::optional<WfLayoutMap> askForLayouts(const Sheets& sheets, const QString& lostLayouts) {
    WfMapTableLayoutsDialog dialog(sheets, lostLayouts);
    return execQuestion(dialog) == QDialog::Accepted ? std::optional(dialog.layoutMap()) : std::nullopt;
}

} // namespace

std::optional<WfLayoutMap> mapTableLayouts(const OdDbDatabase& database, const QJsonObject& data) {
    const Sheets sheets(database, data);
    const QList<WfLayoutHandle> lost = sheets.lostIn(sheets.matches);
    if (sheets.mustAsk)
        return askForLayouts(
            sheets, WfCommandTr::tr("以下布局的测量数据在当前图纸中找不到对应的布局：%1").arg(namesOf(sheets, lost)));
    if (!lost.isEmpty())
        showInformationMessage(WfCommandTr::tr("当前图纸中没有以下布局，其测量数据不会加载，布局恢复后也不会出现：%1")
                                   .arg(namesOf(sheets, lost)));
    return sheets.matches;
}

WfLayoutMap mapOwnLayouts(const OdDbDatabase& database, const QJsonObject& data) {
    const Sheets sheets(database, data);
    QList<WfLayoutHandle> lost = sheets.lostIn(sheets.matches);
    const QString allLost = keptLayoutsText(sheets, lost);
    const auto lostBefore = std::lower_bound(lost.begin(), lost.end(), kUndecided);
    const bool isUndecided = lostBefore != std::lower_bound(lostBefore, lost.end(), kSetAside);
    // None of the sheets that were there before is a lost one under another name.
    const bool mustAsk = sheets.mustAsk && (sheets.hasNewOnes || isUndecided);
    lost.erase(lostBefore, lost.end());
    if (!mustAsk && !lost.isEmpty())
        showInformationMessage(keptLayoutsText(sheets, lost));
    const std::optional<WfLayoutMap> answer = mustAsk ? askForLayouts(sheets, allLost) : sheets.matches;

    // Nothing may stay on a number that is another sheet's now.
    WfLayoutMap map = answer.value_or(sheets.matches);
    WfLayoutHandle place = answer ? kSetAside : kUndecided;
    for (const WfLayoutHandle layout : sheets.ofData.keys() + map.values()) {
        if (!map.contains(layout))
            map.insert(layout, place++);
    }
    return map;
}
