#include "core/tables/recognition/options.h"

WfTableIdentifyOptions vardellOrmTableOptions() {
    WfTableIdentifyOptions options;
    options.tolerance = 0.6000000000000001;
    options.textInFrameMode = WfTableIdentifyOptions::kTextTouches;
    options.textInCellMode = WfTableIdentifyOptions::kMostlyInside;
    options.textHeightOutlierFactor = 6;
    options.dropDashedLines = true;
    // These are words of drawings, in any language of the program.
    // clang-format off
    options.titleBlockLabels = QStringList{
        "项目负责人", "比例尺", "图号", "开工日期", "竣工日期", "复核", "设计者", "制图日期"}; // not translated
    options.drawingKindTitles = QStringList{
        "施工图", "竣工图", "配线图", "配线表", "联锁表", "竣工表", "布置图", "排列表"}; // not translated
    options.drawingTitleSuffixes = QStringList{"表", "图"}; // not translated
    // clang-format on
    return options;
}
