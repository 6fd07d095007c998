#include "tests/db/drawing_fixture.h"

#include "kit/db/dump.h"
#include "kit/db/system_variables.h"
#include "kit/db/units_formatter.h"

using Variables = DrawingTest;

TEST_F(Variables, EveryWritableOneTakesItsOwnValueWithoutAChange) {
    const QByteArray before = dumpDrawing(*db);
    for (const auto& [name, variable] : odSysVars()) {
        const OdResBuf value = variable.get(*db);
        if (!variable.set)
            continue;
        EXPECT_EQ(errorOf([&, name = name] { db->setSysVar(name, value); }), eOk) << name.toStdString();
        EXPECT_EQ(variable.get(*db), value) << name.toStdString();
    }
    EXPECT_FALSE(db->isEdited());
    EXPECT_EQ(dumpDrawing(*db), before);
}

TEST_F(Variables, ValuesAreCheckedAndShown) {
    addSymbol<LayerData>("Walls");
    struct Case {
        const char* name;
        OdResBuf::Value value;
        const char* shown;
    };
    const auto number = [](int64_t whole) { return OdResBuf::Value(whole); };
    const Case cases[] = {
        {"clayer", OdString("walls"), "Walls"},
        {"CLAYER", OdString("none"), nullptr},
        {"CLAYER", number(1), nullptr},
        {"LIMMAX", OdGePoint3d(3500000.125, 2, 0), "3500000.125,2"},
        {"LTSCALE", 0.0, nullptr},
        {"LUNITS", 2.5, nullptr},
        {"FILLMODE", number(0), "false"},
        {"FILLMODE", number(2), nullptr},
        {"ANGBASE", OdPI2, "90"},
        {"CECOLOR", number(OdCmEntityColor(1, 2, 3).color()), "1,2,3"},
        {"PICKBOX", number(7), "7"},
        {"PICKBOX", number(70000), nullptr},
        {"CANNOSCALE", OdString("1:50"), "1:50"},
        {"CANNOSCALE", OdString("1:7"), nullptr},
        {"DIMBLK", OdString(), ""},
        {"TILEMODE", number(0), "false"},
    };
    for (const Case& c : cases) {
        const OdResBuf value(db->getSysVar(c.name).restype(), c.value);
        EXPECT_EQ(errorOf([&] { db->setSysVar(c.name, value); }), c.shown ? eOk : eInvalidInput) << c.name;
        if (c.shown) {
            EXPECT_EQ(odFormatValue(db->getSysVar(c.name), db).toStdString(), c.shown);
        }
    }
    EXPECT_EQ(services.variable("PickBox").getInt16(), 7);
    EXPECT_EQ(errorOf([&] { db->getSysVar("nothing"); }), eKeyNotFound);
}

TEST_F(Variables, DashesFollowTheAnnotationScaleUnlessTheDrawingSaysOtherwise) {
    EXPECT_TRUE(db->getSysVar("MSLTSCALE").getBool());
    db->setSysVar("MSLTSCALE", OdResBuf(OdResBuf::kDxfBool, int64_t(0)));
    EXPECT_FALSE(db->getSysVar("MSLTSCALE").getBool());
}

TEST(Units, LengthsAreWrittenAndReadInEveryForm) {
    struct Case {
        int units, precision, zeros, mode;
        double value;
        const char* text;
    };
    const Case cases[] = {
        {1, 2, 0, 0, 1550, "1.55E+03"},   {2, 4, 0, 0, 15.5, "15.5000"},
        {2, 4, 12, 0, -0.5, "-.5"},       {3, 2, 0, 0, 15.5, "1'-3.50\""},
        {4, 4, 0, 0, 15.5, "1'-3 1/2\""}, {4, 4, 0, 1, -15.5, "-1'3-1/2\""},
        {4, 4, 0, 0, 24, "2'"},           {4, 4, 1, 0, 24, "2'-0\""},
        {4, 4, 0, 0, 0.25, "1/4\""},      {4, 4, 1, 0, 12.25, "1'-0 1/4\""},
        {5, 3, 0, 0, 15.375, "15 3/8"},   {4, 4, 1, 0, 0.5, "0'-0 1/2\""},
    };
    for (const Case& c : cases) {
        OdDbUnitsFormatter units;
        std::tie(units.lunits, units.luprec, units.dimzin, units.unitmode) =
            std::tuple(c.units, c.precision, c.zeros, c.mode);
        EXPECT_EQ(units.formatLinear(c.value).toStdString(), c.text);
        EXPECT_EQ(OdDbUnitsFormatter().unformatLinear(c.text), c.value) << c.text;
    }
    OdDbUnitsFormatter units;
    EXPECT_EQ(units.formatLinear(-0.00001), "0.0000");
    units.lunits = 4;
    EXPECT_EQ(units.formatLinear(23.999), "2'");
    for (const char* bad : {"", "-", "\"", "1,5", "1/0", "1'x", "nan", "1e999"})
        EXPECT_EQ(errorOf([&] { units.unformatLinear(bad); }), eInvalidInput) << bad;
}

TEST(Units, AnglesAreWrittenAndReadInEveryForm) {
    const std::tuple<int, int, const char*> cases[] = {
        {0, 1, "112.5"}, {1, 4, "112d30'0\""}, {2, 0, "125g"}, {3, 6, "1.963495r"}};
    OdDbUnitsFormatter units;
    for (const auto& [aunits, precision, text] : cases) {
        units.aunits = aunits;
        units.auprec = precision;
        EXPECT_EQ(units.formatAngle(odToRadians(112.5)).toStdString(), text);
        EXPECT_NEAR(OdDbUnitsFormatter().unformatOrientation(text), odToRadians(112.5), 1e-6) << text;
    }
    units = {};
    units.angbase = OdPI2;
    units.angdir = true;
    EXPECT_NEAR(units.unformatOrientation("270"), OdPI, 1e-12);
    EXPECT_NEAR(units.unformatOrientation("N 22d30' W"), odToRadians(112.5), 1e-12);
}
