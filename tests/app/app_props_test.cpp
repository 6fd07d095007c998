#include "core/host/app_props.h"
#include "tests/core_support/application_test.h"

#include <QDateTime>
#include <QDir>
#include <QMessageBox>

namespace {

struct AppProps : ApplicationTest {
    static OdqAppProps& props() { return *static_cast<OdqAppProps*>(getIqAppProps()); }
};

TEST_F(AppProps, ReadsTheShippedDescription) {
    EXPECT_EQ(props().getInt("Vars/propobjlimit"), 200);
    EXPECT_EQ(props().getUInt("Vars/background"), 0xFFFFFFu);
    EXPECT_EQ(props().valueType("Vars/background"), PropertyType::colorRef);
    EXPECT_EQ(props().getUInt("Vars/tiggraph"), 0xFFFFFFFFu);
    EXPECT_FALSE(props().getBool("Vars/persistentundo", true));
    EXPECT_EQ(props().getString("Vars/absent", "default"), "default");
    EXPECT_TRUE(props().childNames("Options\\Display", true).contains("WindowElements/TollbarLargeButtons"));
    EXPECT_FALSE(props().childNames("Vars/", true).contains("osmode"));
}

TEST_F(AppProps, WritesThroughReferencesAndResets) {
    EXPECT_TRUE(props().setValue("Vars/background", 0x1234));
    EXPECT_EQ(props().getString("Options/Display/ModelBackground"), "0x001234");
    EXPECT_TRUE(props().setValue("Vars/usevs", false));
    EXPECT_FALSE(props().setValue("Vars/new", 0.1 + 0.2));
    EXPECT_FALSE(props().setValue("/new", 1, "int"));
    EXPECT_TRUE(props().setValue("Vars/new", 0.1 + 0.2, "Double"));
    EXPECT_EQ(props().getDouble("Vars/new"), 0.1 + 0.2);

    EXPECT_EQ(props().resetAppVars(), QStringList({"BACKGROUND", "USEVS"}));
    EXPECT_TRUE(props().getBool("Vars/usevs"));
    EXPECT_EQ(props().valueType("Vars/new"), PropertyType::none);
}

TEST_F(AppProps, AUserCopyCountsOnlyWhileItMatchesAndGoesWithAReset) {
    const QFileInfo base(":/oda_qt_props.xml");
    const QString copy = QDir(home.path()).relativeFilePath(userCopyPath(base.filePath()));
    const auto limitWithCopyOfSize = [&](qint64 size) {
        const QString xml = "<Properties BaseSize='%1' BaseTime='%2'>"
                            "<Property Path='Vars' Name='propobjlimit' Type='int' Value='7'/></Properties>";
        restart([&] { home.write(copy, xml.arg(size).arg(base.lastModified().toString()).toUtf8()); });
        return props().getInt("Vars/propobjlimit");
    };
    EXPECT_EQ(limitWithCopyOfSize(base.size() + 1), 200);
    EXPECT_EQ(limitWithCopyOfSize(base.size()), 7);
    EXPECT_EQ(props().resetAppVars(), QStringList("PROPOBJLIMIT"));
    EXPECT_FALSE(QFile::exists(home.path(copy)));
}

TEST_F(AppProps, ABrokenDescriptionIsReportedAndChangesNothing) {
    const AtNextDialog user([](QDialog& box) {
        EXPECT_TRUE(dynamic_cast<QMessageBox&>(box).text().contains("broken.xml\" 行2"));
        box.accept();
    });
    EXPECT_FALSE(props().loadDescription(home.write("broken.xml", "<Properties>\n<Property</Properties>")));
    EXPECT_EQ(props().getInt("Vars/propobjlimit"), 200);
}

TEST(PropertyDescription, IndexesItsRootAndEndsOnCircles) {
    OdqXmlUtils xml;
    ASSERT_EQ(xml.loadFromString(R"(<?xml version="1.0" encoding="windows-1252"?><Properties>
        <Property Path="L" Name="a" Type="ref" Value="L/b"/><Property Path="L" Name="b" Type="ref" Value="L/a"/>
        <Property Path="L" Name="old" Value="图层"/><Property Path="L/old" Name="child" Type="BOOL" Value="1"/>
        <Property Path="L" Name="old" SkipBase="true"/><Property Path="L" Name="old" Value="second"/>
        <Property Path="Later" Name="x"/></Properties>)",
                                 "L"),
              "");
    EXPECT_EQ(xml.propertyPaths(), QStringList({"L/a", "L/b", "L/old", "L/old/child", "L/old"}));
    EXPECT_EQ(xml.propertyTypeCode("L/a"), PropertyType::none);
    EXPECT_FALSE(xml.setPropertyValue("L/a", 1));
    EXPECT_EQ(xml.propertyDefaultValue("L/a"), "L/b");
    EXPECT_EQ(xml.propertyDefaultValue("L/old"), "图层");
    EXPECT_EQ(xml.propertyElement("L/old").attribute("Value"), "second");
    EXPECT_EQ(xml.propertyElement("L/old/child").attribute("Skip"), "true");
    EXPECT_TRUE(variantToBool(xml.propertyDefaultValue("L/old/child")));
}

} // namespace
