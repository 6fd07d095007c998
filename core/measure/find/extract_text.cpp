#include "core/measure/find/extract_text.h"

#include "core/measure/tool_input.h"
#include "core/selection/pick_text_tracker.h"
#include "core/services/analytics.h"
#include "core/services/iq_application.h"

#include <QHBoxLayout>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScopeGuard>

namespace {

struct PickedText {
    WfPickRecord record;
    QString text;
};

/// One text may be seen through several references, and a proxy may show several.
void togglePick(std::vector<PickedText>& picked, WfPickTextTracker& tracker) {
    const WfPickRecord& record = tracker.pickedTextRecord();
    if (!record.entity)
        return;
    const auto isSeenWithIt = [&](const PickedText& other) { return other.record.path == record.path; };
    const auto known = std::find_if(picked.begin(), picked.end(), [&](const PickedText& other) {
        return isSeenWithIt(other) && other.text == tracker.pickedString();
    });
    if (known == picked.end())
        picked.push_back({record, tracker.pickedString()});
    else
        picked.erase(known);
    tracker.setPickedHighlighted(std::any_of(picked.begin(), picked.end(), isSeenWithIt));
}

} // namespace

void WfExtractTextCommand::run(OdDbCommandContext& context) {
    WfToolInput input(context, IqView::kPlainHint);
    trackUsage("Measure", "ExtractText");
    std::vector<PickedText> picked;
    const auto unlight = qScopeGuard([&] {
        for (const PickedText& pick : picked)
            pick.record.highlight(false);
    });
    {
        OdStaticRxObject<WfPickTextTracker> tracker(input.view());
        const auto ask = [&] {
            // A touch or a typed point brings no move of the pointer.
            tracker.setValue(input.getPoint(tr("请用鼠标左键点击要提取的文字，支持连续选择。右键确认。"), &tracker,
                                            OdEd::kGptNoOSnap));
            togglePick(picked, tracker);
            input.view().requestPaint();
        };
        while (outcomeOf({eRightClick}, ask) == eOk) {
        }
    }
    input.clearHint();
    if (picked.empty())
        return;
    QStringList texts;
    for (const PickedText& pick : picked) {
        pick.record.highlight(true);
        texts << pick.text;
    }
    WfExtractTextDialog dialog;
    dialog.setTexts(texts);
    execDialog(dialog);
}

WfExtractTextDialog::WfExtractTextDialog(QWidget* parent) : WfDialog(parent), m_text(new QPlainTextEdit) {
    setObjectName("WfExtractTextDialog");
    setWindowTitle(tr("提取文字"));
    resize(600, 400);
    m_text->setObjectName("plainTextEdit");
    auto* closeButton = new QPushButton(tr("关闭"));
    closeButton->setObjectName("btnCancel");
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(closeButton);
    buttons->addStretch();
    auto* column = new QVBoxLayout(this);
    column->addWidget(m_text);
    column->addLayout(buttons);
    connect(closeButton, &QPushButton::clicked, this, &QDialog::reject);
}

void WfExtractTextDialog::setTexts(const QStringList& texts) {
    m_text->setPlainText(texts.join('\n'));
}
