/*
 * Places linear dimensions, single texts, numbered texts and freehand strokes. Each figure is
 * asked for with a tracker that lives only as long as the request, and the result is put into a
 * sub-item within record() or, for strokes, extend(). The text commands first settle their wording
 * in askBeforehand() and keep it in a member for measureFigure().
 */
#include "core/measure/annotations/annotation_commands.h"

#include "core/measure/annotations/annotation_dialogs.h"
#include "core/measure/annotations/annotation_trackers.h"
#include "core/services/iq_application.h"

#include <QKeyEvent>

bool WfLinearDimensionCommand::measureFigure() {
    OdStaticRxObject<WfLinearDimensionTracker> tracker(input());
    for (const QString& prompt :
         {tr("点击左键指定界线起点。按ESC可取消操作。"), tr("点击左键指定界线终点。按ESC可取消操作。")})
        tracker.addPoint(input().getPoint(prompt, &tracker));
    // A typed point and a touch come without a move of the cursor.
    tracker.setValue(input().getPoint(tr("移动鼠标选择尺寸线位置，点击左键确认。按ESC可取消操作。"), &tracker));
    const WfLinearDimensionData data = tracker.dimensionData();
    // Points that yield no length are dropped without a message, and no item is made.
    if (data.length() > 1e-10)
        record({}, {}, [&](WfQuantityDetailItem& item) {
            item.createSubItem(WfItemType::linearDimension)->setLinearDimension(data);
        });
    return true;
}

// The position is asked for before record(), so a cancelled request leaves no item behind. The id
// returned lets the numbered texts take an item back later.
int WfTextCommand::placeText(const QString& text, const QString& prompt) {
    OdStaticRxObject<WfTextDimensionTracker> tracker(input(), text);
    const OdGePoint3d position = input().getPoint(prompt, &tracker);
    int id = 0;
    record({}, {}, [&](WfQuantityDetailItem& item) {
        WfQuantityDetailSubItem* part = item.createSubItem(WfItemType::text);
        part->setPosition(position.x, position.y);
        part->setText(text);
        id = item.id();
    });
    return id;
}

bool WfTextDimensionCommand::askBeforehand() {
    WfInputDialog dialog;
    if (execDialog(dialog) != QDialog::Accepted)
        return false;
    m_text = dialog.text();
    // Accepting the dialog with an empty text counts as a refusal, since there would be nothing to
    // place.
    return !m_text.isEmpty();
}

bool WfTextDimensionCommand::measureFigure() {
    placeText(m_text, tr("点击鼠标左键放置文字。按ESC可取消操作。"));
    return false;
}

WfTextIndexDimensionCommand::WfTextIndexDimensionCommand() : WfTextCommand("TextIndexDim") {}

// Defined here, where the dialog's full type is known, as deleting it through m_numbering
// requires.
WfTextIndexDimensionCommand::~WfTextIndexDimensionCommand() = default;

bool WfTextIndexDimensionCommand::askBeforehand() {
    // The dialog outlives its closing because textAfter() is asked for the wording of each further
    // text.
    m_numbering = std::make_unique<WfTextIndexDialog>();
    return execDialog(*m_numbering) == QDialog::Accepted;
}

bool WfTextIndexDimensionCommand::measureFigure() {
    const auto placeNext = [this] {
        // The number of texts placed so far selects the next one. After three it is textAfter(3);
        // one step back makes it textAfter(2), so the number taken back is given out again. If the
        // request is left by an exception, push_back() isn't reached and the count stays right.
        m_placedIds.push_back(placeText(m_numbering->textAfter(int(m_placedIds.size())),
                                        tr("点击鼠标左键放置文字，可连续点击连续放置。按空格可回退一步，右键完成。按ESC"
                                           "可取消当前文字放置，已放置文字不会被取消。")));
    };
    // Stepping back with nothing placed changes nothing. Otherwise the item is removed first, as
    // its id is read from the list that is then shortened.
    if (outcomeOf({eStepBack}, placeNext) == eStepBack && !m_placedIds.empty()) {
        input().table().removeItem(input().table().itemById(m_placedIds.back()));
        m_placedIds.pop_back();
        input().view().requestPaint();
    }
    return true;
}

// Space ends the pending request with eStepBack, the one code that measureFigure() looks for.
// Other keys are left to be handled elsewhere.
bool WfTextIndexDimensionCommand::keyPress(QKeyEvent* event, OdResult& code) {
    if (event->key() != Qt::Key_Space)
        return false;
    code = eStepBack;
    return true;
}

QCursor WfCustomDimensionCommand::cursor() const {
    return penCursor();
}

bool WfCustomDimensionCommand::measureFigure() {
    const QString prompt = tr(
        "按住鼠标左键不松，同时移动鼠标进行绘制，松开左键完成本段绘制，可重复操作连续绘制多段。右键完成本次命令，并生"
        "成所有段到表格内。");
    // The press answers the first request, the release the second: whatever the pointer passes between is the stroke.
    const OdGePoint3d start = input().getPoint(prompt, nullptr, OdEd::kGptStartsDrag | OdEd::kGptNoOSnap);
    OdStaticRxObject<WfCustomDimensionTracker> tracker(input(), start);
    tracker.setValue(input().getPoint(prompt, &tracker, OdEd::kGptOnRelease | OdEd::kGptNoOSnap));
    // A press and release that gave only one point make no line, and are dropped.
    if (tracker.stroke().size() > 1)
        extend([](WfQuantityDetailItem&) {},
               [&](WfQuantityDetailItem& item) {
                   // Each stroke gives the whole item the current style.
                   input().table().prepareItem(&item, &input().view());
                   // Each stroke stays a sub-item of its own, so separate strokes are not joined
                   // by a line.
                   item.createSubItem(WfItemType::marker)->setPointList(tracker.stroke());
               });
    return true;
}
