// make_pictures FOLDER SHEET.svg...
// Draws every picture of the sheets into FOLDER, with pictures.qrc and a contact sheet for each source. README.md
// tells how a sheet is written.

#include <QDir>
#include <QDomDocument>
#include <QPainter>
#include <QRegularExpression>
#include <QSvgRenderer>

#include <cstdio>
#include <stdexcept>

namespace {

void require(bool condition, const QString& problem) {
    if (!condition)
        throw std::runtime_error(problem.toStdString());
}

QByteArray readFile(const QString& path) {
    QFile file(path);
    require(file.open(QIODevice::ReadOnly), "can't read " + path);
    return file.readAll();
}

/// A setting of the picture, or else of its sheet.
QString setting(const QDomElement& picture, const QString& name) {
    return picture.attribute(name, picture.parentNode().toElement().attribute(name));
}

/// The declarations of the sheet's style by selector: "svg" or a class.
QHash<QString, QString> readRules(const QDomElement& sheet, const QDir& folder) {
    QString css = sheet.firstChildElement("style").text();
    if (css.startsWith("@import"))
        css = readFile(folder.filePath(css.section('"', 1, 1)));
    QHash<QString, QString> rules;
    for (auto matches = QRegularExpression(R"((\w+) \{(.*)\})").globalMatch(css); matches.hasNext();) {
        const QRegularExpressionMatch rule = matches.next();
        rules.insert(rule.captured(1), rule.captured(2));
    }
    return rules;
}

/// Qt's renderer doesn't combine a style sheet with an element's own attributes.
void turnRulesIntoAttributes(QDomElement element, const QHash<QString, QString>& rules) {
    for (const QString& declaration : rules.value(element.attribute("class", element.tagName())).split(';')) {
        const QString name = declaration.section(':', 0, 0).trimmed();
        if (!name.isEmpty() && !element.hasAttribute(name))
            element.setAttribute(name, declaration.section(':', 1).trimmed());
    }
    for (QDomElement child = element.firstChildElement(); !child.isNull(); child = child.nextSiblingElement())
        turnRulesIntoAttributes(child, rules);
}

QByteArray aloneInItsSheet(const QDomElement& picture) {
    const QDomNode sheet = picture.parentNode();
    QDomDocument document;
    QDomNode root = document.appendChild(document.importNode(sheet, false));
    root.appendChild(document.importNode(sheet.firstChildElement("defs"), true));
    root.appendChild(document.importNode(picture, true));
    return document.toByteArray();
}

QImage render(const QByteArray& svg, int size) {
    QImage image(size, size, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    QSvgRenderer(svg).render(&painter);
    return image;
}

/// All pictures on a light ground, and below that on a dark one.
QImage contactSheet(const QList<QImage>& images) {
    constexpr int kColumns = 16;
    constexpr int kPitch = 104;
    const int height = (images.size() + kColumns - 1) / kColumns * kPitch;
    QImage sheet(kColumns * kPitch, 2 * height, QImage::Format_RGB32);
    QPainter painter(&sheet);
    for (const int top : {0, height}) {
        painter.fillRect(0, top, sheet.width(), height, top == 0 ? QColor(Qt::white) : QColor(0x1F2937));
        for (int i = 0; i < images.size(); ++i) {
            const QPoint centre(i % kColumns * kPitch + kPitch / 2, top + i / kColumns * kPitch + kPitch / 2);
            painter.drawImage(centre - images[i].rect().center(), images[i]);
        }
    }
    return sheet;
}

class PictureFolder {
public:
    explicit PictureFolder(const QString& path) : m_folder(path) {}

    void drawSheet(const QFileInfo& source) {
        QDomDocument document;
        require(document.setContent(readFile(source.filePath())), source.filePath() + " is no well-formed XML");
        const QDomElement root = document.documentElement();
        turnRulesIntoAttributes(root, readRules(root, source.dir()));
        QList<QImage> samples;
        for (QDomElement g = root.firstChildElement("g"); !g.isNull(); g = g.nextSiblingElement("g"))
            samples << (setting(g, "data-colors").isEmpty() ? drawInScales(g) : drawInColors(g, samples.size()));
        save("contact_" + source.baseName() + ".png", contactSheet(samples));
    }

    void writeResourceList() const {
        const QByteArray list = "<RCC><qresource>\n" + m_entries.toUtf8() + "</qresource></RCC>\n";
        QFile file(m_folder.filePath("pictures.qrc"));
        require(file.open(QIODevice::WriteOnly) && file.write(list) == list.size(), "can't write " + file.fileName());
    }

private:
    QImage drawInScales(const QDomElement& picture) {
        const QByteArray svg = aloneInItsSheet(picture);
        add(picture, "", svg, 1);
        add(picture, "@3x", svg, 3);
        return add(picture, "@2x", svg, 2);
    }

    /// Answers another colour for each `turn`.
    QImage drawInColors(const QDomElement& picture, int turn) {
        QList<QImage> images;
        for (const QString& color : setting(picture, "data-colors").split(' ', Qt::SkipEmptyParts)) {
            const QByteArray svg = aloneInItsSheet(picture).replace("currentColor", color.section('=', 1).toUtf8());
            images << add(picture, '_' + color.section('=', 0, 0), svg, 1);
        }
        return images[turn % images.size()];
    }

    QImage add(const QDomElement& picture, const QString& ending, const QByteArray& svg, int scale) {
        const QString name = setting(picture, "data-folder") + picture.attribute("id") + ending + ".png";
        const QImage image = render(svg, setting(picture, "data-size").toInt() * scale);
        save(name, image);
        m_entries += "<file>" + name + "</file>\n";
        return image;
    }

    void save(const QString& name, const QImage& image) const {
        const QFileInfo file(m_folder.absoluteFilePath(name));
        require(m_folder.mkpath(file.path()) && image.save(file.filePath()), "can't write " + file.filePath());
    }

    QDir m_folder;
    QString m_entries;
};

} // namespace

int main(int argc, char** argv) {
    try {
        require(argc > 2, "usage: make_pictures FOLDER SHEET.svg...");
        PictureFolder folder(QFile::decodeName(argv[1]));
        for (int i = 2; i < argc; ++i)
            folder.drawSheet(QFileInfo(QFile::decodeName(argv[i])));
        folder.writeResourceList();
        return 0;
    } catch (const std::runtime_error& error) {
        std::fprintf(stderr, "make_pictures: %s\n", error.what());
        return 1;
    }
}
