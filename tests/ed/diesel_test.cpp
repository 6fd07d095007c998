#include "kit/ed/diesel.h"

#include <QStringList>
#include <gtest/gtest.h>

#include <random>

namespace {

class Service : public OdDieselService {
    std::optional<QString> variable(const QString& name) const override {
        const std::map<QString, QString> variables = {{"filename", "a,b).dwg"},
                                                      {"macro", "$(+,1,2)"},
                                                      {"iscmd(zoom)", "1"},
                                                      {"bomb", "$(if,0$(eval,$(getvar,bomb))$(eval,$(getvar,bomb)),)"}};
        const auto found = variables.find(name);
        return found == variables.end() ? std::nullopt : std::optional(found->second);
    }
    std::optional<QString> environmentValue(const QString&) const override { return std::nullopt; }
    std::optional<QString> documentProperty(const QString& name) const override { return "of " + name; }
    OdDbUnitsFormatter unitsFormatter() const override { return {}; }
};

TEST(Diesel, Evaluates) {
    const std::pair<const char*, const char*> cases[] = {
        {"图层 \"(a,b)\" $ $(+,1,2,0.5)!", "图层 \"(a,b)\" $ 3.5!"},
        {"$(-,10,1,2) $(*,-1,0) $(/,1,8) $(fix,-2.7)", "7 0 0.125 -2"},
        {"$(=,1,1.0)$(!=,1,1)$(<,1,2)$(>,1,2)$(<=,2,2)$(>=,1,2)", "101010"},
        {"$(and,6) $(and,6,3) $(or,6,3) $(xor,6,3)", "6 2 7 5"},
        {"$(if,0,$(nonsense),no)$(if,2,yes,$(nonsense))$(if,0,x)", "noyes"},
        {"$(if,$(>,$(strlen,$(getvar,filename)),0),,~)", ""},
        {"$(upper,$(getvar,filename))", "A,B).DWG"},
        {"$(getvar,macro) $(eval,$(getvar,macro))", "$(+,1,2) 3"},
        {"$(GetVar, iscmd(zoom))", "1"},
        {"$(strlen,\"Hello, world)\") $(strlen,图𠀀) $(strlen,\"a\"\"b\") $(strlen,)", "13 2 3 0"},
        {"$(substr,打开图纸,2,2)|$(substr,abc,2)|$(substr,abc,9)", "开图|bc|"},
        {"$(index,1,\"a,b\")$(index,5,a)$(nth,2,x,y,z)$(nth,7,x)", "bz"},
        {"$(eq,a,a)$(eq,a,A)", "10"},
        {"$(getenv,unset)$(docprop,TITLE)", "of TITLE"},
        {"$(rtos,1.5) $(rtos,1.26,2,1) $(angtos,3.14159265358979,0,1)", "1.5000 1.3 180.0"},
        {"$(edtime,2451545.75,DDD\",\" D MON YYYY H:MM am/pm) $(edtime,2451545.75,YY-MO-DD HH)",
         "Sat, 1 Jan 2000 6:00 pm 00-01-01 18"},
    };
    for (const auto& [expression, value] : cases) {
        const OdDieselResult result = odDieselEvaluate(expression, Service());
        EXPECT_EQ(result.errorColumn, 0) << expression;
        EXPECT_EQ(result.text.toStdString(), value) << expression;
    }
}

TEST(Diesel, NamesTheColumnOfTheCallThatFails) {
    const std::pair<QString, int> cases[] = {
        {"ab$(+,1", 3},
        {"$(+,1,$(nonsense))", 7},
        {"x$(/,1,0)", 2},
        {"$(+,1,one)", 1},
        {"$(eq,a)", 1},
        {"$(getvar,unknown)", 1},
        {"$(rtos,1,9)", 1},
        {"  $(eval,$(getvar,bomb))", 3},
        {QString("$(+,").repeated(65) + QString(65, u')'), 64 * 4 + 1},
        {QString(513, u'x'), 513},
    };
    for (const auto& [expression, column] : cases)
        EXPECT_EQ(odDieselEvaluate(expression, Service()).errorColumn, column) << expression.toStdString();
}

TEST(Diesel, RandomTextsGiveABoundedValueOrAColumnInsideThem) {
    const QStringList pieces = {"$(",
                                "$(if,",
                                "$(eval,",
                                "$(substr,",
                                "$(nth,",
                                "$(index,",
                                "$(rtos,",
                                "$(angtos,",
                                "$(edtime,",
                                "$(*,",
                                ")",
                                ")",
                                ")",
                                ",",
                                ",",
                                "\"",
                                "(",
                                "1",
                                "-3",
                                "1e308",
                                "2e9",
                                "图",
                                "$(getvar,macro)"};
    std::mt19937 random(1);
    for (int round = 0; round < 20000; ++round) {
        QString text;
        for (int count = random() % 12; count > 0; --count)
            text += pieces[random() % pieces.size()];
        const OdDieselResult result = odDieselEvaluate(text, Service());
        ASSERT_LE(result.text.size(), 512) << text.toStdString();
        ASSERT_LE(result.errorColumn, text.size()) << text.toStdString();
    }
}

} // namespace
