#include "core/widgets/theme_icon.h"
#include "tests/support/paths.h"

#include <QDirIterator>
#include <QImage>
#include <QRegularExpression>
#include <QSet>
#include <gtest/gtest.h>

namespace {

QStringList filesBelow(const QString& folder, const QStringList& patterns) {
    QStringList files;
    for (QDirIterator entries(folder, patterns, QDir::Files, QDirIterator::Subdirectories); entries.hasNext();)
        files << entries.next();
    return files;
}

TEST(Pictures, AllThatTheSourcesNameExist) {
    const QRegularExpression mention(R"re((:/[\w/]+\.(?:png|svg))|themeIconPath\("(\w+)"\))re");
    int mentions = 0;
    for (const char* folder : {"core", "ribbon", "resources"}) {
        for (const QString& path : filesBelow(sourcePath(folder), {"*.cpp", "*.h", "*.qss", "*.xml"})) {
            QFile file(path);
            ASSERT_TRUE(file.open(QIODevice::ReadOnly));
            for (auto matches = mention.globalMatch(file.readAll()); matches.hasNext(); ++mentions) {
                const QRegularExpressionMatch match = matches.next();
                const QString picture =
                    match.captured(2).isEmpty() ? match.captured(1) : themeIconPath(match.captured(2));
                EXPECT_FALSE(QImage(picture).isNull()) << qPrintable(picture + " in " + path);
            }
        }
    }
    EXPECT_GT(mentions, 50);
}

TEST(Pictures, NoTwoLegendsLookAlike) {
    QSet<QByteArray> looks;
    for (const QString& path : filesBelow(":/legend/images/legend_pics", {"*.png"})) {
        const QImage image(path);
        looks << QByteArray(reinterpret_cast<const char*>(image.constBits()), image.sizeInBytes());
    }
    EXPECT_EQ(looks.size(), 656);
}

} // namespace
