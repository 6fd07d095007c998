/*
 * Builds the description of the comparison options as plain data: one page per entity type, each
 * with titled groups that hold rows of boxes. all() lists the pages in order, and general()
 * supplies the first group of each, so that the common properties are described in one place.
 * Captions go through tr at every call and follow the language in force at that moment, whereas
 * the second strings, such as "LineType", are the same in every language. Nothing is cached: each
 * call returns a fresh list that belongs to the caller.
 */
#include "core/compare/option_pages.h"

/// The properties that all entities have.
WfDiffOptionPages::Group WfDiffOptionPages::general(Arrangement arrangement, int extras) {
    // These eight boxes appear in every arrangement; only the breaks between rows differ. A change
    // to a caption or name here therefore reaches all pages. A further common box has to be added
    // to the kOneRow list and, for the other two arrangements, either to their first rows or to
    // the loop below, or some pages will lack it.
    const Box color{tr("颜色"), "Color"}, layer{tr("图层"), "Layer"}, linetype{tr("线型"), "LineType"},
        linetypeScale{tr("线型比例"), "LineTypeScale"}, lineWeight{tr("线宽"), "LineWeight"},
        plotStyle{tr("打印样式"), "PlotStyle"}, transparency{tr("透明度"), "Transparency"},
        hyperlink{tr("超链接"), "HyperLink"};
    // Starts with a title and no rows. The switch assigns the row list as a whole while the later
    // steps append to it, so the switch has to come first; after them it would discard the rows
    // they had added.
    Group group{tr("常规"), {}};
    // There is no default branch. An arrangement without a case of its own would start with no
    // rows and still receive the three single rows below, so it would lack colour, layer and the
    // line properties. Give any new arrangement its own case.
    switch (arrangement) {
    // Three rows here and three from the loop make six. With both extras there are eight: colour,
    // layer, the three line properties together, plot style, transparency, hyperlink, thickness
    // and material.
    case kTall: group.rows = {{color}, {layer}, {linetype, linetypeScale, lineWeight}}; break;
    // Puts the five boxes that kTall spreads over three rows into one, which makes four rows with
    // those of the loop. The wipeout and leader pages use it.
    case kShort: group.rows = {{color, layer, linetype, linetypeScale, lineWeight}}; break;
    // Holds all eight boxes in a single row and returns at once. Falling through to the loop would
    // add plot style, transparency and hyperlink a second time. The early return also means that
    // extras have no effect in this arrangement, which the dimension page uses.
    case kOneRow:
        group.rows = {{color, layer, linetype, linetypeScale, lineWeight, plotStyle, transparency, hyperlink}};
        return group;
    }
    // Each box becomes a row of its own, in this order. Only kTall and kShort get here, and
    // neither has listed these three yet.
    for (const Box& box : {plotStyle, transparency, hyperlink})
        group.rows.push_back({box});
    // The extras are bits that are tested one by one, so a caller joins them with |, and the flags
    // must not share a bit. The order of the rows comes from these two tests, not from the call:
    // thickness precedes material either way.
    if (extras & kThickness)
        group.rows.push_back({{tr("厚度"), "Thickness"}});
    // Does not depend on thickness. The block reference page passes kMaterial alone, so there this
    // row directly follows the hyperlink and the group has seven rows instead of eight.
    if (extras & kMaterial)
        group.rows.push_back({{tr("材质"), "Material"}});
    // Returned by value, so a page may hold it as its own first group without sharing rows with
    // other pages.
    return group;
}

// clang-format off
std::vector<WfDiffOptionPages::Page> WfDiffOptionPages::all() {
    // The braces nest as page, group, row and box. A page has a title, a short string such as
    // "CmpLn", a description and its groups; a group has a title and its rows. {{tr("长度")}} is
    // thus one row with one box, and both pairs of braces are needed. A box has a caption and may
    // have a second string, as {tr("标高"), "Elevation"} does. That string is not unique across
    // pages: "TextStyle" occurs for texts, dimensions and leaders, so it identifies a box only
    // together with its page. Captions can repeat even within a page, as "阶数" does for splines.
    return {
        {tr("直线"), "CmpLn", tr("对比直线类型"), {
            general(kTall, kThickness | kMaterial),
            {tr("几何图形"), {
                {{tr("起点X坐标")}, {tr("起点Y坐标")}, {tr("起点Z坐标")}},
                {{tr("终点X坐标")}, {tr("终点Y坐标")}, {tr("终点Z坐标")}},
                {{tr("增量X坐标")}, {tr("增量Y坐标")}, {tr("增量Z坐标")}},
                {{tr("长度")}},
                {{tr("角度")}},
            }},
        }},
        {tr("多段线"), "CmpPl", tr("对比多段线类型"), {
            general(kTall, kThickness | kMaterial),
            {tr("几何图形"), {
                {{tr("各顶点X坐标")}, {tr("各顶点Y坐标")}},
                {{tr("各顶点起始线段宽度"), "StartWidth"}, {tr("各顶点终止线段宽度"), "EndWidth"},
                 {tr("全局宽度"), "GlobalWidth"}},
                {{tr("标高"), "Elevation"}},
                {{tr("面积")}},
                {{tr("长度")}},
                {{tr("闭合")}},
                {{tr("线型生成"), "LineTypeGen"}},
            }},
        }},
        {tr("圆"), "CmpCir", tr("对比圆类型"), {
            general(kTall, kThickness | kMaterial),
            {tr("几何图形"), {
                {{tr("圆心X坐标")}, {tr("圆心Y坐标")}, {tr("圆心Z坐标")}},
                {{tr("半径")}, {tr("直径")}},
                {{tr("周长")}},
                {{tr("面积")}},
                {{tr("法向X坐标")}, {tr("法向Y坐标")}, {tr("法向Z坐标")}},
            }},
        }},
        {tr("圆弧"), "CmpArc", tr("对比圆弧"), {
            general(kTall, kThickness | kMaterial),
            {tr("几何图形"), {
                {{tr("圆心X坐标")}, {tr("圆心Y坐标")}, {tr("圆心Z坐标")}},
                {{tr("起点X坐标")}, {tr("起点Y坐标")}, {tr("起点Z坐标")}},
                {{tr("终点X坐标")}, {tr("终点Y坐标")}, {tr("终点Z坐标")}},
                {{tr("半径")}},
                {{tr("起点角度")}, {tr("终点角度")}, {tr("总角度")}},
                {{tr("弧长")}},
                {{tr("面积")}},
                {{tr("法向X坐标")}, {tr("法向Y坐标")}, {tr("法向Z坐标")}},
            }},
        }},
        {tr("椭圆"), "CmpElp", tr("对比椭圆（含椭圆弧）类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("圆心X坐标")}, {tr("圆心Y坐标")}, {tr("圆心Z坐标")}},
                {{tr("起点X坐标")}, {tr("起点Y坐标")}, {tr("起点Z坐标")}},
                {{tr("终点X坐标")}, {tr("终点Y坐标")}, {tr("终点Z坐标")}},
                {{tr("长轴半径")}, {tr("短轴半径")}, {tr("半径比例")}},
                {{tr("起点角度")}, {tr("终点角度")}},
                {{tr("长轴矢量X坐标")}, {tr("长轴矢量Y坐标")}, {tr("长轴矢量Z坐标")}},
                {{tr("短轴矢量X坐标")}, {tr("短轴矢量Y坐标")}, {tr("短轴矢量Z坐标")}},
                {{tr("面积")}},
            }},
        }},
        {tr("图案填充"), "CmpHch", tr("对比图案填充类型"), {
            general(kTall),
            {tr("图案"), {
                {{tr("类型")}},
                {{tr("图案名")}},
                {{tr("注释性"), "Annotative"}, {tr("注释性比例"), "AnnotativeScale"}},
                {{tr("角度"), "PatternAngle"}, {tr("比例"), "PatternScale"}, {tr("原点"), "PatternOriginal"},
                 {tr("间距"), "PatternSpace"}},
                {{tr("双向"), "PatternDouble"}, {tr("关联"), "PatternAssociative"},
                 {tr("孤岛样式检测"), "PatternStyle"}, {tr("背景色"), "PatternBackColor"}},
            }},
            {tr("渐变色填充"), {
                {{tr("渐变色名称")}, {tr("渐变色颜色")}, {}, {tr("渐变色角度"), "GradientAngle"},
                 {tr("置中"), "GradientShift"}},
            }},
            {tr("几何图形"), {
                {{tr("边界")}, {}, {tr("标高"), "Elevation"}, {tr("面积")}},
            }},
        }},
        {tr("块参照"), "CmpBlk", tr("对比块参照类型"), {
            general(kTall, kMaterial),
            {tr("几何图形"), {
                {{tr("位置X坐标")}, {tr("位置Y坐标")}, {tr("位置Z坐标")}},
                {{tr("比例"), "Scale"}},
                {{tr("名称")}, {tr("旋转"), "Rotation"}, {tr("块单位"), "InsertUnits"}, {tr("单位因子"), "Scaling"}},
                {{tr("动态块参数"), "DynParams"}, {tr("块自定义属性"), "UserAttributes"}, {tr("块内子图形")}},
            }},
        }},
        {tr("样条曲线"), "CmpSpl", tr("对比样条曲线类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("方式")}, {tr("闭合")}, {tr("平面")}},
            }},
            {tr("控制点样条曲线特有"), {
                {{tr("控制点")}, {tr("阶数")}, {tr("节点参数")}, {tr("节点权重")}, {tr("有理曲线")}},
            }},
            {tr("拟合点样条曲线特有"), {
                {{tr("拟合点")}, {tr("阶数")}, {tr("起点切线")}, {tr("终点切线")}, {tr("节点参数")}, {tr("拟合公差")}},
            }},
        }},
        {tr("文字"), "CmpTxt", tr("对比文字类型"), {
            general(kTall, kThickness | kMaterial),
            {tr("文字"), {
                {{tr("内容")}, {tr("样式"), "TextStyle"}},
                {{tr("对正"), "TextAlignment"}, {tr("高度"), "TextHeight"}, {tr("旋转"), "TextRotation"},
                 {tr("宽度因子"), "TextWidthFactor"}, {tr("倾斜"), "TextOblique"}, {tr("颠倒"), "TextMirrorY"},
                 {tr("反向"), "TextMirrorX"}},
                {{tr("文字对齐坐标"), "TextAlignPosition"}, {tr("位置坐标")}},
            }},
            {tr("多行文字特有"), {
                {{tr("方向"), "MTextDirection"}, {tr("行距比例"), "MTextLineSpacingFactor"},
                 {tr("行距样式"), "MTextLineSpacingStyle"}},
                {{tr("使用背景填充"), "MTextUseBackFill"}, {tr("使用背景颜色"), "MTextUseBackColor"},
                 {tr("背景颜色"), "MTextBackgroundColor"}},
                {{tr("定义宽度"), "MTextDefineWidth"}, {tr("定义高度"), "MTextDefineHeight"},
                 {tr("显示边框"), "MTextShowBorder"}},
                {{tr("分栏样式"), "MTextColumnType"}, {tr("分栏数量"), "MTextColumnCount"},
                 {tr("分栏宽度"), "MTextColumnWidth"}, {tr("分栏高度"), "MTextColumnHeight"},
                 {tr("分栏间距"), "MTextColumnGutterWidth"}},
            }},
        }},
        {tr("标注"), "CmpDim", tr("对比标注类型"), {
            general(kOneRow),
            {tr("直线和箭头"), {
                {{tr("箭头1")}, {tr("箭头2")}, {tr("箭头大小"), "ArrowSize"}},
                {{tr("尺寸线1")}, {tr("尺寸线2")}, {tr("尺寸线线宽"), "LineWidth"}, {tr("尺寸线颜色"), "LineColor"},
                 {tr("尺寸线线型"), "LineStyle"}, {tr("尺寸线范围"), "LineRange"}},
                {{tr("尺寸界线1")}, {tr("尺寸界线2")}, {tr("尺寸界线1线型"), "BoundLine1Style"},
                 {tr("尺寸界线2线型"), "BoundLine2Style"}, {tr("尺寸界线线宽"), "BoundLineWidth"},
                 {tr("尺寸界线颜色"), "BoundLineColor"}, {tr("尺寸界线范围"), "BoundLineRange"},
                 {tr("尺寸界线偏移"), "BoundLineOffset"}},
                {{tr("固定的尺寸界线"), "BoundLineFixed"}, {tr("尺寸界线的固定长度"), "BoundLineFixedLength"}},
            }},
            {tr("文字"), {
                {{tr("填充颜色"), "TextFillColor"}, {tr("分数类型"), "TextFrac"}},
                {{tr("文字颜色"), "TextColor"}, {tr("文字高度"), "TextHeight"}, {tr("文字偏移"), "TextOffset"}},
                {{tr("文字界外对齐"), "TextOutAlign"}, {tr("水平放置文字"), "TextHorzAlign"},
                 {tr("垂直放置文字"), "TextVertAlign"}, {tr("文字样式"), "TextStyle"},
                 {tr("文字界内对齐"), "TextInnerAlign"}},
                {{tr("文字位置坐标")}, {tr("文字旋转"), "TextRotation"}, {tr("文字观察方向"), "TextDirection"},
                 {tr("测量单位")}, {tr("文字替代")}},
            }},
            {tr("调整"), {
                {{}, {tr("尺寸线强制"), "AdjustForceLine"}, {tr("尺寸线内"), "AdjustInnerLine"},
                 {tr("标注全局比例"), "AdjustGloblaScale"}, {tr("调整"), "AdjustType"},
                 {tr("文字在内"), "AdjustInnerText"}, {tr("文字移动"), "AdjustTextMove"}},
            }},
            {tr("主单位"), {
                {{tr("小数分隔符"), "MainUnitSep"}, {tr("标注前缀")}, {tr("标注后缀")},
                 {tr("标注辅单位后缀"), "MainUnitSubSuffix"}, {tr("标注舍入"), "MainUnitRound"}, {tr("标注线性比例")},
                 {tr("标注辅单位比例"), "MainUnitSubScale"}},
                {{tr("标注单位"), "MainUnitUnit"}, {tr("消去前导零"), "MainUnitPrevZero"},
                 {tr("消去后续零"), "MainUnitSuffZero"}, {tr("消去零英尺"), "MainUnitFootZero"},
                 {tr("消去零英寸"), "MainUnitInchZero"}, {tr("精度"), "MainUnitPrecision"}},
            }},
            {tr("换算单位"), {
                {{tr("启用换算"), "ChangeUnitEnable"}, {tr("换算格式"), "ChangeUnitFormat"},
                 {tr("换算精度"), "ChangeUnitPrecision"}, {tr("换算圆整"), "ChangeUnitRound"},
                 {tr("换算比例因子"), "ChangeUnitScale"}, {tr("换算辅单位比例"), "ChangeUnitSubScale"}},
                {{tr("换算消去前导零"), "ChangeUnitPrevZero"}, {tr("换算消去后续零"), "ChangeUnitSuffZero"},
                 {tr("换算消去零英尺"), "ChangeUnitFootZero"}, {tr("换算消去零英寸"), "ChangeUnitInchZero"},
                 {tr("换算前缀"), "ChangeUnitPrefix"}, {tr("换算后缀"), "ChangeUnitSuffix"},
                 {tr("换算辅单位后缀"), "ChangeUnitSubSuffix"}},
            }},
            {tr("公差"), {
                {{tr("换算公差消去零英寸"), "ErrorChangeErrorInchZero"}, {tr("公差对齐"), "ErrorAlign"},
                 {tr("显示公差"), "ErrorShowError"}, {tr("公差下偏差"), "ErrorDownOffset"},
                 {tr("公差上偏差"), "ErrorUpOffset"}, {tr("水平放置公差"), "ErrorHoriz"}},
                {{tr("公差精度"), "ErrorPrecision"}, {tr("公差消去前导零"), "ErrorPrevZero"},
                 {tr("公差消去后续零"), "ErrorSuffZero"}, {tr("公差消去零英尺"), "ErrorFootZero"},
                 {tr("公差消去零英寸"), "ErrorInchZero"}, {tr("公差文字高度"), "ErrorTextHeight"}},
                {{tr("换算公差精度"), "ErrorChangeErrorPrecision"},
                 {tr("换算公差消去前导零"), "ErrorChangeErrorPrevZero"},
                 {tr("换算公差消去后续零"), "ErrorChangeErrorSuffZero"},
                 {tr("换算公差消去零英尺"), "ErrorChangeErrorFootZero"}},
            }},
        }},
        {tr("构造线"), "CmpXln", tr("对比构造线类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("基点坐标")}, {tr("第二点坐标")}, {tr("方向矢量")}},
            }},
        }},
        {tr("射线"), "CmpRay", tr("对比射线类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("基点坐标")}, {tr("第二点坐标")}, {tr("方向矢量")}},
            }},
        }},
        {tr("点"), "CmpPt", tr("对比点类型"), {
            general(kTall, kThickness | kMaterial),
            {tr("几何图形"), {
                {{tr("位置坐标")}},
            }},
        }},
        {tr("区域覆盖"), "CmpWp", tr("对比区域覆盖类型"), {
            general(kShort),
            {tr("图像调整"), {
                {{tr("亮度"), "WipeoutBrightness"}, {tr("对比度"), "WipeoutContrast"}, {tr("淡入度"), "WipeoutFade"}},
            }},
            {tr("几何形状"), {
                {{tr("顶点")}, {tr("旋转")}, {tr("宽度")}, {tr("高度")}, {tr("比例")}},
                {{tr("显示图像"), "WipeoutShowImage"}, {tr("显示裁剪"), "WipeoutShowClip"},
                 {tr("背景透明度"), "WipeoutBackTransparent"}},
            }},
        }},
        {tr("三维多段线"), "CmpPl3", tr("对比三维多段线类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("顶点")}, {tr("拟合/平滑")}, {tr("闭合")}},
            }},
        }},
        {tr("螺旋"), "CmpHlx", tr("对比螺旋类型"), {
            general(kTall),
            {tr("几何图形"), {
                {{tr("位置坐标")}, {tr("约束")}, {tr("高度")}, {tr("圈")}, {tr("圈高")}},
                {{tr("底面半径")}, {tr("顶面半径")}, {tr("扭曲")}, {tr("圈斜度")}},
            }},
        }},
        {tr("引线"), "CmpLd", tr("对比引线类型"), {
            general(kShort),
            {tr("引线"), {
                {{tr("内容类型")}, {tr("引线类型")}, {tr("引线颜色")}, {tr("引线线型")}, {tr("引线线宽")}},
            }},
            {tr("文字"), {
                {{tr("内容")}, {tr("文字样式"), "TextStyle"}, {tr("对正"), "TextAlignment"},
                 {tr("方向"), "TextDirection"}, {tr("宽度"), "TextWidth"}, {tr("高度"), "TextHeight"},
                 {tr("旋转"), "TextRotation"}},
                {{tr("行距比例"), "TextSpacingFactor"}, {tr("行间距"), "TextSpacing"},
                 {tr("行距样式"), "TextSpacingStyle"}, {tr("连接类型"), "TextAttachment"},
                 {tr("连接位置-左"), "TextAttachmentPoint1"}, {tr("连接位置-右"), "TextAttachmentPoint2"},
                 {tr("文字加框"), "TextShowBorder"}},
            }},
            {tr("块"), {
                {{tr("源块")}, {tr("附着")}, {tr("比例")}},
            }},
            {tr("单重引线特有"), {
                {{tr("标注样式")}, {tr("类型")}, {tr("文字偏移")}, {tr("垂直放置文字")}},
            }},
            {tr("几何属性"), {
                {{tr("顶点")}},
            }},
        }},
    };
}
// clang-format on
