#include "core/customization/default_table.h"

#include "core/widgets/theme_icon.h"

namespace {

constexpr char kAlways[] = "";
constexpr char kWithDrawing[] = "$(if,$(>,$(strlen,$(getvar,filename)),0),,~)";
constexpr char kInModelSpace[] = "$(if,$(getvar,ismodelspace),,~)";

constexpr bool kPlain = false;
constexpr bool kCheckable = true;

/// One button for two commands, chosen by a variable.
QString toggle(const char* variable, const char* whileSet, const char* otherwise) {
    return QString("$(if,$(and,$(>,$(getvar,%1),0)),%2,%3)").arg(variable, whileSet, otherwise);
}

} // namespace

std::vector<DefaultMacroRow> defaultMacroRows() {
    return {
        {"ID_VpointTop", "view top", "qrc:/images/view_top.png"},
        {"ID_VpointBot", "view bottom", "qrc:/images/view_bottom.png"},
        {"ID_VpointLef", "view left", "qrc:/images/view_left.png"},
        {"ID_VpointRig", "view right", "qrc:/images/view_right.png"},
        {"ID_VpointFro", "view front", "qrc:/images/view_front.png"},
        {"ID_VpointBac", "view back", "qrc:/images/view_back.png"},
        {"ID_VpointSW", "view swiso", "qrc:/images/view_sw.png"},
        {"ID_VpointSE", "view seiso", "qrc:/images/view_se.png"},
        {"ID_VpointNE", "view neiso", "qrc:/images/view_ne.png"},
        {"ID_VpointNW", "view nwiso", "qrc:/images/view_nw.png"},
        {"ID_Regenall", "regenall", themeIconPath("regen")},
        {"MM_1725", "vscurrent 2dwireframe", "qrc:/images/visual_style/2d_wireframe.png"},
        {"MM_1722", "vscurrent Wireframe", "qrc:/images/visual_style/3d_wireframe.png"},
        {"MM_1723", "vscurrent 3dhidden", "qrc:/images/visual_style/3d_hidden.png"},
        {"MM_1721", "vscurrent realistic", "qrc:/images/visual_style/realistic.png"},
        {"MM_1726", "vscurrent conceptual", "qrc:/images/visual_style/conceptual.png"},
        {"ID_Constrained_Orbit", "3dorbit", "qrc:/images/orbit/orbit_constrained.png"},
        {"ID_Free_Orbit", "3dforbit", "qrc:/images/orbit/orbit_free.png"},
        {"ID_3dcorbit", "3dcorbit", "qrc:/images/orbit/orbit_continuous.png"},
        {"ID_Open", "open", themeIconPath("file_open")},
        {"ID_PrintPreview", "print_preview", themeIconPath("file_print")},
        {"ID_SaveAsVersion", "save_as_version", themeIconPath("file_save_as")},
        {"ID_SaveAsDXF", "save_as_dxf", themeIconPath("file_save_dxf")},
        {"ID_ExportTable", "export_table", themeIconPath("export_table")},
        {"ID_ImportTable", "import_table", themeIconPath("import_table")},
        {"ID_FileInfo", "fileinfo", themeIconPath("file_info")},
        {"ID_StartDiffView", "start_diff_view", themeIconPath("diff_view")},
        {"ID_QSS", "reload_qss", "qrc:/images/reload_style.png"},
        {"ID_Layer", toggle("layerstate", "layersclose", "layers"), themeIconPath("layers")},
        {"ID_RestoreLayers", "restorelayers", themeIconPath("restore_layers")},
        {"ID_DisplayAllLayers", "displayalllayers", themeIconPath("display_all_layers")},
        {"ID_HideAllLayers", "hidealllayers", themeIconPath("hide_all_layers")},
        {"ID_HideSelLayers", "hidesellayers", themeIconPath("hide_sel_layers")},
        {"ID_KeepSelLayers", "keepsellayers", themeIconPath("keep_sel_layers")},
        {"ID_ZoomWindow", "zoomw", themeIconPath("zoom_win")},
        {"ID_ZoomIn", "zoom 2x", themeIconPath("zoom_in")},
        {"ID_ZoomOut", "zoom .5x", themeIconPath("zoom_out")},
        {"ID_ZoomExtents", "zoom e", themeIconPath("zoom_ext")},
        {"ID_RotateView1", "rotateview", themeIconPath("rotate_view")},
        {"ID_RotateView2", "rotateview_90", themeIconPath("rotate_left")},
        {"ID_RotateView3", "rotateview_a90", themeIconPath("rotate_right")},
        {"ID_RotateView4", "rotateview_0", themeIconPath("rotate_view")},
        {"ID_RestoreUCS", "restore_ucs", themeIconPath("rotate_view")},
        {"ID_FindText", "find_text", themeIconPath("find_text")},
        {"ID_ExtractText", "extract_text", themeIconPath("extract_text")},
        {"ID_ExtractTable", "extract_table", themeIconPath("extract_table")},
        {"ID_ExtractTable_Vardell", "extract_table_vardellorm", themeIconPath("extract_table")},
        {"ID_ExtractTable_VardellAll", "extract_table_vardellorm_all", themeIconPath("extract_table")},
        {"ID_ViewMode", "viewmode", themeIconPath("viewmode")},
        {"ID_Select", "select", themeIconPath("select")},
        {"ID_ScaleDrawing", "scale_drawing", themeIconPath("scale_drawing")},
        {"ID_MeasureCount", "measure_count", themeIconPath("measure_count")},
        {"ID_MeasureLegend", "measure_legend", themeIconPath("measure_legend")},
        {"ID_MeasureLine", "measure_line", themeIconPath("measure_line")},
        {"ID_MeasureLines", "measure_lines", themeIconPath("measure_lines")},
        {"ID_MeasureArea", "measure_area", themeIconPath("measure_area")},
        {"ID_MeasureAngle", "measure_angle", themeIconPath("measure_angle")},
        {"ID_DeleteMeasure", "delete_measure", themeIconPath("remove")},
        {"ID_MeasureLegendEx", "measure_legend_ex", themeIconPath("measure_legend_ex")},
        {"ID_DisplayGray", toggle("isgraymode", "showoriginal", "showgray"), themeIconPath("drawing_gray")},
        {"ID_HideMarks", toggle("markvisible", "hidemark", "showmark"), themeIconPath("hide_marks")},
        {"ID_CollectTable", "showcollecttable", themeIconPath("collect_table")},
        {"ID_LinearDim", "linear_dim", themeIconPath("linear_dim")},
        {"ID_TextDim", "text_dim", themeIconPath("text_dim")},
        {"ID_TextIndexDim", "text_index_dim", themeIconPath("text_index_dim")},
        {"ID_CustomDim", "custom_dim", themeIconPath("custom_dim")},
        {"ID_TranslateDrawing", "translate_drawing", themeIconPath("translate_drawing")},
        {"ID_Explode", "explode_drawing", themeIconPath("explode")},
        {"ID_ExportToDrawing", "export_to_drawing", themeIconPath("export_to_drawing")},
        {"ID_QuantityTable", toggle("qtystate", "qtyclose", "qty"), themeIconPath("quantity")},
        {"ID_Properties", toggle("opmstate", "propertiesclose", "properties"), themeIconPath("property")},
        {"ID_SnapSettings", toggle("snapbarstate", "hide_snap_settings_bar", "show_snap_settings_bar"),
         themeIconPath("snap_settings")},
        {"ID_Help", "help", themeIconPath("help")},
        {"ID_Feedback", "feedback", themeIconPath("feedback")},
        {"ID_Privacy", "privacy", themeIconPath("license")},
        {"ID_About", "about", themeIconPath("about")},
        {"ID_Settings", "settings", themeIconPath("settings")},
        {"ID_Language", "switch_language", themeIconPath("language")},
    };
}

// clang-format off
std::vector<RibbonPanelRow> ribbonPanelRows() {
    return {
        {QT_TRANSLATE_NOOP("WfCustomization", "图纸"), QT_TRANSLATE_NOOP("WfCustomization", "文件"), {
            {"ID_Open", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "打开"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "打开图纸（Ctrl+O）\n"
                 "支持打开从dwg2000到最新版本格式的DWG图纸，并支持同时打开多个图纸文件。在打开的图纸中，"
                 "用户的标记数据自动会加载。")},
            {nullptr, kAlways, kPlain, nullptr,
             QT_TRANSLATE_NOOP("WfCustomization", "最近打开的文件的列表。可以快速找到并打开最近打开过的图纸。")},
            {"ID_ExportTable", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "导出数据"),
             QT_TRANSLATE_NOOP("WfCustomization", "把当前图纸的测量和标注数据导出为数据文件，便于备份或交给他人。")},
            {"ID_ImportTable", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "加载数据"),
             QT_TRANSLATE_NOOP("WfCustomization", "从数据文件加载测量和标注数据到当前图纸。")},
            {"ID_FileInfo", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "文件信息"),
             QT_TRANSLATE_NOOP("WfCustomization", "查看图纸文件的相关信息，比如使用的软件版本、创建作者等。")},
            {"ID_SaveAsVersion", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "版本转换"),
             QT_TRANSLATE_NOOP("WfCustomization", "把图纸另存为其他版本的DWG文件。")},
            {"ID_SaveAsDXF", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "存为DXF"),
             QT_TRANSLATE_NOOP("WfCustomization", "把图纸另存为DXF文件。")},
            {"ID_PrintPreview", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "打印"),
             QT_TRANSLATE_NOOP("WfCustomization", "打印（Ctrl+P）\n打印图纸。所见即所打。")},
            {"ID_StartDiffView", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "对比"),
             QT_TRANSLATE_NOOP("WfCustomization", "对比两张图纸，找出新增、删除和修改的图形。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "图纸"), QT_TRANSLATE_NOOP("WfCustomization", "图层"), {
            {"ID_Layer", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "打开或关闭图层面板（F4）。")},
            {"ID_RestoreLayers", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "恢复初始图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "把图纸的图层恢复到打开图纸时的显示状态，测量数据的图层除外。")},
            {"ID_DisplayAllLayers", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "显示全部图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "显示图纸的全部图层。")},
            {"ID_HideAllLayers", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "隐藏全部图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "隐藏图纸的全部图层。")},
            {"ID_HideSelLayers", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "隐藏选中图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "选择图形，隐藏它们所在的图层。")},
            {"ID_KeepSelLayers", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "保留选中"),
             QT_TRANSLATE_NOOP("WfCustomization", "选择图形，只显示它们所在的图层。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "图纸"), QT_TRANSLATE_NOOP("WfCustomization", "视图缩放"), {
            {"ID_ZoomWindow", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "窗口缩放"),
             QT_TRANSLATE_NOOP("WfCustomization", "框选一个区域，放大到充满窗口。")},
            {"ID_ZoomIn", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "放大"),
             QT_TRANSLATE_NOOP("WfCustomization", "把视图放大一倍。")},
            {"ID_ZoomOut", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "缩小"),
             QT_TRANSLATE_NOOP("WfCustomization", "把视图缩小一半。")},
            {"ID_ZoomExtents", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "充满视口"),
             QT_TRANSLATE_NOOP("WfCustomization", "缩放视图，显示整张图纸。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "图纸"), QT_TRANSLATE_NOOP("WfCustomization", "提取"), {
            {"ID_ExtractText", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "提取文字"),
             QT_TRANSLATE_NOOP("WfCustomization", "选择图纸中的文字，提取其内容以便复制。")},
            {"ID_ExtractTable", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "导出表格"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "导出表格\n"
                 "支持导出CAD内置表格和使用线条自行绘制的表格。\n"
                 "建议一次只选择一个表格导出。\n"
                 "将不相关线条和文字隐藏后再选中表格，能取得更好导出效果。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "图纸"), QT_TRANSLATE_NOOP("WfCustomization", "工具"), {
            {"ID_FindText", kWithDrawing, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "查找文字"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "查找文字（Ctrl+F）\n"
                 "查找图纸中的文字，支持模糊匹配。并将查到的结果以列表显示。单击列表内容，"
                 "可自动聚焦显示查找到的文字。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "测量"), QT_TRANSLATE_NOOP("WfCustomization", "模式"), {
            {"ID_ViewMode", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "浏览"),
             QT_TRANSLATE_NOOP("WfCustomization", "浏览模式：按住左键拖动即可移动视图。")},
            {"ID_Select", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "选择"),
             QT_TRANSLATE_NOOP("WfCustomization", "选择模式：用左键点选或框选测量标记。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "测量"), QT_TRANSLATE_NOOP("WfCustomization", "比例"), {
            {"ID_ScaleDrawing", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "测量比例"),
             QT_TRANSLATE_NOOP("WfCustomization", "设置图上长度与实际长度的比例，测量结果按此比例换算。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "测量"), QT_TRANSLATE_NOOP("WfCustomization", "基本测量"), {
            {"ID_MeasureCount", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "个数"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "个数（C）\n"
                 "用于测量实体个数。自动累加每一次的点击。一次命令连续操作会被统计到一个分类行下。命令结束后，"
                 "如果想要在原分类行下继续累加，在表格或图纸中选中，再在图纸中右键选择继续测量个数。")},
            {"ID_MeasureLegend", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "图形识别"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "图形识别（S）\n"
                 "智能测量图形个数。需要先指定特定图形，软件自动搜索并识别出与指定图形一致的形状。"
                 "之后可一键生成测量个数到表格中。")},
            {"ID_MeasureLine", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "长度"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "长度（L）\n"
                 "用于测量单段线长度，测量后每段线会生成一个单独的分类行。支持测量直线段和弧线段。"
                 "直线段使用两点绘制测量，弧线段使用三点画弧测量。无论是直线段还是弧线段，都支持快速拾取测量。"
                 "可在分类表格中输入属性，按属性分类统计。快捷键L。")},
            {"ID_MeasureLines", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "多段线长度"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "多段线长度（P）\n"
                 "用于测量多段线长度，测量结果会生成一个单独的分类行。支持直线和弧线的混合连续测量。"
                 "直线支持两点绘制测量，弧线支持三点画弧测量。无论是直线段还是弧线段，都支持快速拾取测量。"
                 "对于多段组合线，支持整体拾取，也支持分段拾取。多段线测量过程中不生成数据行，"
                 "右键完成后整体生成一行。")},
            {"ID_MeasureArea", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "面积"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "面积（A）\n"
                 "用于测量多边形面积，边线支持直线和弧线，同时支持绘制和拾取，右键自动闭合。"
                 "同时提供矩形和圆形的快速测量。对于封闭的组合线条，还可以直接拾取面。快捷键A。")},
            {"ID_MeasureAngle", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "角度"),
             QT_TRANSLATE_NOOP("WfCustomization", "测量两条线之间的夹角。")},
            {"ID_DeleteMeasure", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "删除"),
             QT_TRANSLATE_NOOP("WfCustomization", "选择并删除测量结果和标注。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "测量"), QT_TRANSLATE_NOOP("WfCustomization", "显示"), {
            {"ID_DisplayGray", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "底图灰显"),
             QT_TRANSLATE_NOOP("WfCustomization", "把图纸显示为灰色，让标记更醒目。再次单击恢复原色。")},
            {"ID_HideMarks", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "隐藏标记"),
             QT_TRANSLATE_NOOP("WfCustomization", "隐藏图纸上的全部测量标记和标注。再次单击重新显示。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "测量"), QT_TRANSLATE_NOOP("WfCustomization", "汇总表"), {
            {"ID_CollectTable", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "分类汇总"),
             QT_TRANSLATE_NOOP("WfCustomization", "按所选的列对测量结果分组，生成汇总表。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "标注"), QT_TRANSLATE_NOOP("WfCustomization", "标注"), {
            {"ID_LinearDim", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "线性标注"),
             QT_TRANSLATE_NOOP("WfCustomization", "标注两点之间的距离。")},
            {"ID_CustomDim", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "记号笔"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "记号笔（M）\n"
                 "用于对图纸局部进行标记，常用于表示此部分已处理或需凸显此部分。")},
            {"ID_TextDim", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "单行文字"),
             QT_TRANSLATE_NOOP("WfCustomization", "单行文字（T）\n在图纸指定位置插入单行文字。")},
            {"ID_TextIndexDim", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "编号文字"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "编号文字（Ctrl+T）\n"
                 "在图纸中连续插入多个文字，文字按指定编号规律自动增加。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "编辑"), QT_TRANSLATE_NOOP("WfCustomization", "编辑"), {
            {"ID_TranslateDrawing", kInModelSpace, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "平移图纸"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "平移图纸。\n"
                 "整体移动图纸，改变图纸位置坐标。平移的目标点既支持在图纸上捕捉特定点，"
                 "也支持手动输入WCS世界坐标点。常用于对齐要对比的两张图纸或者对齐特定标注。")},
            {"ID_Explode", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "打散"),
             QT_TRANSLATE_NOOP("WfCustomization",
                 "打散（Ctrl+E）\n"
                 "将复合对象打散为其部件对象，每次打散一层。可以打散的对象有：块、填充。"
                 "在图形识别时如果遇到整块的块参照和填充图案无法识别时，可以先进行打散。")},
            {"ID_ExportToDrawing", kWithDrawing, kCheckable, QT_TRANSLATE_NOOP("WfCustomization", "保存到图纸"),
             QT_TRANSLATE_NOOP("WfCustomization", "将标注的文字（单行文字和编号文字）另存到新图纸中，其他翎岫数据不保存。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "视图"), QT_TRANSLATE_NOOP("WfCustomization", "面板"), {
            {"ID_QuantityTable", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "表格"),
             QT_TRANSLATE_NOOP("WfCustomization", "打开或关闭工程量表面板（F2）。")},
            {"ID_Layer", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "图层"),
             QT_TRANSLATE_NOOP("WfCustomization", "打开或关闭图层面板（F4）。")},
            {"ID_Properties", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "属性"),
             QT_TRANSLATE_NOOP("WfCustomization", "打开或关闭属性面板（F3）。")},
            {"ID_SnapSettings", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "捕捉"),
             QT_TRANSLATE_NOOP("WfCustomization", "显示或隐藏捕捉设置栏。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "帮助"), QT_TRANSLATE_NOOP("WfCustomization", "帮助"), {
            {"ID_Help", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "帮助"),
             QT_TRANSLATE_NOOP("WfCustomization", "查看使用帮助（F1）。")},
            {"ID_Feedback", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "反馈"),
             QT_TRANSLATE_NOOP("WfCustomization", "向我们反馈问题或建议。")},
            {"ID_Privacy", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "隐私协议"),
             QT_TRANSLATE_NOOP("WfCustomization", "查看隐私协议。")},
            {"ID_About", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "关于"),
             QT_TRANSLATE_NOOP("WfCustomization", "查看软件版本和许可信息。")},
        }},
        {QT_TRANSLATE_NOOP("WfCustomization", "帮助"), QT_TRANSLATE_NOOP("WfCustomization", "设置"), {
            {"ID_Settings", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "设置"),
             QT_TRANSLATE_NOOP("WfCustomization", "修改软件的各项设置。")},
            {"ID_Language", kAlways, kPlain, QT_TRANSLATE_NOOP("WfCustomization", "语言"),
             QT_TRANSLATE_NOOP("WfCustomization", "切换界面语言，重新启动后生效。")},
        }},
    };
}
// clang-format on
