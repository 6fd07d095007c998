/*
 * Converts small texts between the forms that people, files and the system use: XML escapes, file
 * extensions, environment variables, typed numbers and captions. The functions keep no state
 * between calls apart from compiled patterns. Both XML directions read one table, from opposite
 * ends, and typedNumber() relies on mayHaveThousands() to refuse a comma that could be read in two
 * ways.
 */
#include "core/services/text_helpers.h"

#include "kit/base/numbers.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

struct Replacement {
    const char* from;
    const char* to;
};

/// The ampersand comes first, so that escaping doesn't touch its own results.
constexpr Replacement kXmlEntities[] = {
    {"&", "&amp;"}, {"\"", "&quot;"}, {"<", "&lt;"}, {">", "&gt;"}, {"'", "&apos;"}};

// The Chinese texts are the source texts for translation, so they are what the user sees when no
// translation is loaded. The match is exact, which is why both "Plot style" and "Plot Style" are
// listed.
constexpr Replacement kPropertyCaptions[] = {
    {"Tools", QT_TRANSLATE_NOOP("WfPropertyTr", "工具")},
    {"PICKADD", QT_TRANSLATE_NOOP("WfPropertyTr", "多选")},
    {"SelectObjects", QT_TRANSLATE_NOOP("WfPropertyTr", "选择对象")},
    {"Merged", QT_TRANSLATE_NOOP("WfPropertyTr", "合并")},
    {"General", QT_TRANSLATE_NOOP("WfPropertyTr", "常规")},
    {"Geometry", QT_TRANSLATE_NOOP("WfPropertyTr", "几何")},
    {"Color", QT_TRANSLATE_NOOP("WfPropertyTr", "颜色")},
    {"Material", QT_TRANSLATE_NOOP("WfPropertyTr", "材质")},
    {"Layer", QT_TRANSLATE_NOOP("WfPropertyTr", "图层")},
    {"Linetype", QT_TRANSLATE_NOOP("WfPropertyTr", "线型")},
    {"Plot style", QT_TRANSLATE_NOOP("WfPropertyTr", "打印样式")},
    {"Lineweight", QT_TRANSLATE_NOOP("WfPropertyTr", "线宽")},
    {"Transparency", QT_TRANSLATE_NOOP("WfPropertyTr", "透明度")},
    {"Hyperlink", QT_TRANSLATE_NOOP("WfPropertyTr", "链接")},
    {"Continuous", QT_TRANSLATE_NOOP("WfPropertyTr", "连续")},
    {"Linetype scale", QT_TRANSLATE_NOOP("WfPropertyTr", "线型系数")},
    {"3D Visualization", QT_TRANSLATE_NOOP("WfPropertyTr", "3D显示")},
    {"ByLayer", QT_TRANSLATE_NOOP("WfPropertyTr", "按图层")},
    {"VUD Comments", QT_TRANSLATE_NOOP("WfPropertyTr", "VUD备注")},
    {"ByColor", QT_TRANSLATE_NOOP("WfPropertyTr", "按颜色")},
    {"thickness", QT_TRANSLATE_NOOP("WfPropertyTr", "厚度")},
    {"Center X", QT_TRANSLATE_NOOP("WfPropertyTr", "中心X")},
    {"Center Y", QT_TRANSLATE_NOOP("WfPropertyTr", "中心Y")},
    {"Center Z", QT_TRANSLATE_NOOP("WfPropertyTr", "中心Z")},
    {"Radius", QT_TRANSLATE_NOOP("WfPropertyTr", "半径")},
    {"Diameter", QT_TRANSLATE_NOOP("WfPropertyTr", "直径")},
    {"Circumference", QT_TRANSLATE_NOOP("WfPropertyTr", "周长")},
    {"Normal X", QT_TRANSLATE_NOOP("WfPropertyTr", "法线X")},
    {"Normal Y", QT_TRANSLATE_NOOP("WfPropertyTr", "法线Y")},
    {"Normal Z", QT_TRANSLATE_NOOP("WfPropertyTr", "法线Z")},
    {"Status", QT_TRANSLATE_NOOP("WfPropertyTr", "状态")},
    {"Name", QT_TRANSLATE_NOOP("WfPropertyTr", "名称")},
    {"On", QT_TRANSLATE_NOOP("WfPropertyTr", "开")},
    {"Freeze", QT_TRANSLATE_NOOP("WfPropertyTr", "冻结")},
    {"Lock", QT_TRANSLATE_NOOP("WfPropertyTr", "锁定")},
    {"Plot Style", QT_TRANSLATE_NOOP("WfPropertyTr", "打印样式")},
    {"Plot", QT_TRANSLATE_NOOP("WfPropertyTr", "打印")},
    {"Description", QT_TRANSLATE_NOOP("WfPropertyTr", "说明")},
    {"All", QT_TRANSLATE_NOOP("WfPropertyTr", "全部")},
    {"All Used Layers", QT_TRANSLATE_NOOP("WfPropertyTr", "所有使用的图层")},
    {"File", QT_TRANSLATE_NOOP("WfPropertyTr", "文件")},
    {"Path", QT_TRANSLATE_NOOP("WfPropertyTr", "路径")},
    {"Load", QT_TRANSLATE_NOOP("WfPropertyTr", "加载")},
    {"Unload", QT_TRANSLATE_NOOP("WfPropertyTr", "卸载")},
    {"Loaded Applications", QT_TRANSLATE_NOOP("WfPropertyTr", "已加载的应用程序")},
    {"Startup Suite", QT_TRANSLATE_NOOP("WfPropertyTr", "启动组")},
    {"Add", QT_TRANSLATE_NOOP("WfPropertyTr", "添加")},
    {"Remove", QT_TRANSLATE_NOOP("WfPropertyTr", "删除")},
    {"Close", QT_TRANSLATE_NOOP("WfPropertyTr", "关闭")},
    {"Ok", QT_TRANSLATE_NOOP("WfPropertyTr", "确定")},
    {"Cancel", QT_TRANSLATE_NOOP("WfPropertyTr", "取消")},
    {"Imperial", QT_TRANSLATE_NOOP("WfPropertyTr", "英制")},
    {"Metric", QT_TRANSLATE_NOOP("WfPropertyTr", "公制")},
    {"*VARIES*", QT_TRANSLATE_NOOP("WfPropertyTr", "*多种*")},
};

} // namespace

QString escapeXml(QString text) {
    for (const Replacement& entity : kXmlEntities)
        text.replace(entity.from, entity.to);
    return text;
}

QString unescapeXml(QString text) {
    // Backwards, so that the ampersand comes last: "&amp;lt;" gives "&lt;" and isn't unescaped a
    // second time.
    for (auto entity = std::rbegin(kXmlEntities); entity != std::rend(kXmlEntities); ++entity)
        text.replace(entity->to, entity->from);
    return text;
}

QString extensionsFromFilter(const QString& filter, const QString& separator) {
    // In "Images (*.png *.jpg)" this finds "png" and "jpg"; "*.*" adds nothing, since an asterisk
    // is no word character.
    static const QRegularExpression kPattern(R"(\*\.(\w+))");
    QStringList extensions;
    for (auto matches = kPattern.globalMatch(filter); matches.hasNext();)
        extensions << matches.next().captured(1);
    return separator.isEmpty() ? extensions.value(0) : extensions.join(separator);
}

QString withKnownExtension(const QString& path, const QStringList& extensions) {
    // An empty path stays empty. The suffix is what follows the last dot, so "office V1.2" has the
    // suffix "2" and becomes "office V1.2.xlsx" when the list holds just "xlsx". The extensions
    // are given without a dot.
    const bool isComplete =
        path.isEmpty() || extensions.isEmpty() || extensions.contains(QFileInfo(path).suffix(), Qt::CaseInsensitive);
    return isComplete ? path : path + '.' + extensions.first();
}

QString expandEnvironmentVariables(const QString& text) {
    QString result;
    int done = 0;
    while (true) {
        const int open = text.indexOf('%', done);
        const int close = open < 0 ? -1 : text.indexOf('%', open + 1);
        // Ends the loop when no percent sign is left or the last one has no partner: in "50%
        // done", open is 2 and close is -1, so the text is kept as it is.
        if (close <= open + 1)
            return result + text.mid(done);
        const QByteArray name = text.midRef(open + 1, close - open - 1).toLocal8Bit();
        result += text.mid(done, open - done) + qEnvironmentVariable(name);
        // With A set to "C:", the text "%A%/x" adds "C:", moves on to position 3 and ends with
        // "/x". The search runs over the original text, so it doesn't see inserted values.
        done = close + 1;
    }
}

std::optional<double> typedNumber(const QString& text, const QString& unit) {
    QString number = text.trimmed();
    if (!unit.isEmpty() && number.endsWith(unit))
        number.chop(unit.size());
    // The check has to see the comma before it becomes a point. "2,5" is parsed as "2.5", while
    // "1,250" gives nothing.
    return mayHaveThousands(number) ? std::nullopt : odParseDouble(QStringView(number.replace(u',', u'.')));
}

bool mayHaveThousands(const QString& number) {
    // One to three digits that don't begin with zero, a comma and exactly three more: "12,500"
    // matches, but "0,250", "1250,500" and "1,2500" don't.
    static const QRegularExpression kForm(R"(^\s*[-+]?[1-9]\d{0,2},\d{3}(\D|$))");
    return kForm.match(number).hasMatch();
}

QString documentsFolder() {
    // The location may be empty when the system knows none; that and a bare "/" are passed over in
    // favour of the usual storage path on Android.
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return folder.size() > 1 ? folder : QStringLiteral("/sdcard");
}

QString translatePropertyCaption(const QString& caption) {
    for (const Replacement& known : kPropertyCaptions) {
        if (caption == QLatin1String(known.from))
            return QCoreApplication::translate("WfPropertyTr", known.to);
    }
    return caption;
}

void logInfo(const QString& text) {
    // The text is passed as an argument, so that percent signs in it aren't taken for format
    // codes.
    qInfo("%s", qUtf8Printable(text));
}
