#pragma once

#include "core/measure/measure_command.h"

class WfTextIndexDialog;

/// "linear_dim": one item for each horizontal or vertical dimension.
class WfLinearDimensionCommand : public WfMeasureCommand {
public:
    WfLinearDimensionCommand() : WfMeasureCommand(WfItemType::linearDimension, "LinearDim", Annotation) {}

private:
    bool measureFigure() override;
};

/// What the two commands for texts share.
class WfTextCommand : public WfMeasureCommand {
protected:
    explicit WfTextCommand(const char* usageAction) : WfMeasureCommand(WfItemType::text, usageAction, Annotation) {}

    /// Answers the id of the new item.
    int placeText(const QString& text, const QString& prompt);
};

/// "text_dim": one text.
class WfTextDimensionCommand : public WfTextCommand {
public:
    WfTextDimensionCommand() : WfTextCommand("TextDim") {}

private:
    bool askBeforehand() override;
    bool measureFigure() override;

    QString m_text;
};

/// "text_index_dim": one numbered text after the other. Space takes the last one back.
class WfTextIndexDimensionCommand : public WfTextCommand {
public:
    WfTextIndexDimensionCommand();
    ~WfTextIndexDimensionCommand() override;

    bool keyPress(QKeyEvent* event, OdResult& code) override;

private:
    bool askBeforehand() override;
    bool measureFigure() override;

    std::unique_ptr<WfTextIndexDialog> m_numbering;
    std::vector<int> m_placedIds;
};

/// "custom_dim": all strokes of a run make one item.
class WfCustomDimensionCommand : public WfMeasureCommand {
public:
    WfCustomDimensionCommand() : WfMeasureCommand(WfItemType::marker, "Marker", Annotation) {}

private:
    QCursor cursor() const override;
    bool measureFigure() override;
};
