#include "core/services/iq_application.h"
#include "core/services/refresh_events.h"
#include "core/services/text_conversion.h"
#include "core/services/text_helpers.h"
#include "kit/base/error.h"
#include "tests/core_support/application_test.h"

#include <QLabel>
#include <QMainWindow>
#include <QStatusBar>

class Listener : public QObject {
    Q_OBJECT

public:
    Listener(const QString& names, std::function<void(const QString&)> react) : m_react(std::move(react)) {
        getIqApplication()->registerSharedObject(names, this);
    }

public slots:
    void refresh(const QString&, const QString& argument) { m_react(argument); }

private:
    std::function<void(const QString&)> m_react;
};

namespace {

using ApplicationObject = ApplicationTest;

TEST_F(ApplicationObject, APlainNameHoldsOneLivingObject) {
    IqApplication& application = *getIqApplication();
    auto first = std::make_unique<QObject>();
    QObject second;
    EXPECT_TRUE(application.registerSharedObject("oda.Service", first.get()));
    EXPECT_TRUE(application.registerSharedObject("oda.Service", first.get()));
    EXPECT_FALSE(application.registerSharedObject("oda.Service | other", &second));
    EXPECT_EQ(application.getSharedObject("ODA. service"), first.get());
    EXPECT_EQ(application.getSharedObject("other"), &second);

    first.reset();
    EXPECT_EQ(application.getSharedObject("oda.Service"), nullptr);
    EXPECT_TRUE(application.registerSharedObject("oda.Service", &second));
    application.unregisterSharedObject("oda.Service|other", &second);
    EXPECT_TRUE(application.getSharedObjects("other").isEmpty());
}

TEST_F(ApplicationObject, ABroadcastSurvivesReceiversThatBroadcastDieOrThrow) {
    QStringList calls;
    const Listener last(RefreshEvent::layerChanged, [&](const QString& text) { calls << "last " + text; });
    auto victim = std::make_unique<Listener>(RefreshEvent::layerChanged, [&](const QString&) { calls << "victim"; });
    const Listener units(RefreshEvent::unitChanged, [&](const QString& text) { calls << "units " + text; });
    const Listener first(RefreshEvent::layerChanged, [&](const QString& text) {
        calls << "first " + text;
        victim.reset();
        getIqApplication()->refresh(RefreshEvent::unitChanged, "inner");
        throw OdError(eInvalidInput);
    });
    getIqApplication()->refresh(RefreshEvent::layerChanged, "outer");
    EXPECT_EQ(calls, QStringList({"first outer", "units inner", "last outer"}));
}

TEST_F(ApplicationObject, ALongPermanentMessageKeepsBothEnds) {
    getIqApplication()->showStatusMessage("start" + QString(500, 'x') + "end", IqApplication::kPermanent);
    const QLabel* label = getIqApplication()->mainWindow()->statusBar()->findChildren<QLabel*>().last();
    EXPECT_TRUE(label->text().startsWith("start") && label->text().endsWith("end"));
    EXPECT_LE(label->fontMetrics().horizontalAdvance(label->text()), 480);
    getIqApplication()->mainWindow()->resize(1200, 600);
    getIqApplication()->mainWindow()->show();
    EXPECT_GE(label->width(), label->sizeHint().width());
}

TEST(TextHelpers, ConvertAsPromised) {
    EXPECT_EQ(escapeXml("<a b='&amp;'>\""), "&lt;a b=&apos;&amp;amp;&apos;&gt;&quot;");
    EXPECT_EQ(unescapeXml(escapeXml("&lt; & '")), "&lt; & '");
    EXPECT_EQ(extensionsFromFilter("Drawings (*.dwg *.* *.dxf)", "|"), "dwg|dxf");
    EXPECT_EQ(extensionsFromFilter("Drawings (*.dwg *.dxf)", {}), "dwg");
    EXPECT_EQ(translatePropertyCaption("Layer"), "图层");
    EXPECT_EQ(translatePropertyCaption("layer"), "layer");
    EXPECT_EQ(toOdString(QString("图𠀀") + QChar(0) + "rest"), QString("图𠀀"));
}

TEST(TextHelpers, AVariableThatNamesItselfIsExpandedOnce) {
    qputenv("WRENFEL_LOOP", "<%WRENFEL_LOOP%>");
    EXPECT_EQ(expandEnvironmentVariables("a%WRENFEL_LOOP%b%WRENFEL_UNSET%c 5%"), "a<%WRENFEL_LOOP%>bc 5%");
}

} // namespace

#include "application_object_test.moc"
