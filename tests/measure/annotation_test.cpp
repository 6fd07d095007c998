#include "tests/core_support/measure_test.h"

#include "core/services/options.h"

#include <QAbstractButton>
#include <QLineEdit>
#include <QMessageBox>
#include <QSpinBox>

class Annotations : public MeasureTest {
protected:
    static const WfQuantityDetailSubItem& part(int row, int index = 0) {
        return *table().itemAt(row)->subItems().at(index);
    }
    static QStringList texts() {
        QStringList all;
        for (const WfQuantityDetailItem* item : table().items())
            all << item->subItems().first()->text();
        return all;
    }
    void confirm(std::function<void(QDialog&)> fill) {
        atDialog([fill](QDialog& dialog) {
            fill(dialog);
            QMetaObject::invokeMethod(button(dialog, "确定"), "click", Qt::QueuedConnection);
        });
    }
};

TEST_F(Annotations, ADimensionLiesWhereItWasPulledToAlsoWhenThePointIsTyped) {
    clickAt({{20, -30}, {60, -20}, {90, -25}});
    clickAt({{100, -30}, {100, -30}, {120, -10}});
    clickAt({{100, -35}, {140, -35}});
    atWait([] {
        EXPECT_EQ(table().options()->value("CurrentMeasuerCmd"), 9);
        point({120, -15});
        EXPECT_TRUE(shows(kPreviewColor, {110, -15}));
        point({120, -25});
        EXPECT_FALSE(shows(kPreviewColor, {110, -15}));
    });
    clickAt({{120, -20}});
    rightClick();
    run("linear_dim");
    WfQuantityScaleManager& scales = *table().scaleManager();
    scales.setCurrentScale(0, scales.addScale("twice", 0, 2));
    run("linear_dim 0,0 30,10 15,-20 ^C");
    ASSERT_EQ(table().itemCount(), 3);
    EXPECT_EQ(part(0).linearDimension()->length(), 10) << "pulled to the side, it measures the height";
    EXPECT_EQ(part(1).linearDimension()->length(), 40);
    EXPECT_EQ(part(2).linearDimension()->length(), 30);
    EXPECT_EQ(part(2).linearDimension()->linePoint.y, -20);
    OdGePoint3d position;
    OdGeVector3d direction;
    EXPECT_EQ(part(2).linearDimension()->measurementText(table().itemAt(2)->scaleFactor(), position, direction), "60");
}

TEST_F(Annotations, ADimensionTurnsToTheSideThatItWasPulledFurtherTo) {
    struct {
        OdGePoint3d end, line;
        bool wasLevel, isLevel;
    } const cases[] = {
        {{100, 1, 0}, {50, -40, 0}, false, true},  {{100, 1, 0}, {103, -40, 0}, false, true},
        {{100, 1, 0}, {-3, 40, 0}, false, true},   {{100, 60, 0}, {140, 70, 0}, true, false},
        {{100, 60, 0}, {140, 30, 0}, true, false}, {{100, 60, 0}, {50, 30, 0}, false, false},
        {{100, 60, 0}, {50, 30, 0}, true, true},   {{100, 0, 0}, {140, -3, 0}, false, true},
        {{0, 60, 0}, {3, 100, 0}, true, false},
    };
    for (const auto& [end, line, wasLevel, isLevel] : cases) {
        WfLinearDimensionData data;
        data.p2 = end;
        data.linePoint = line;
        data.updateOrientation(false, wasLevel);
        EXPECT_EQ(data.horizontal, isLevel) << end.y << ", " << line.y;
    }
}

TEST_F(Annotations, ATextIsAskedForAndPlacedOnce) {
    confirm([](QDialog&) {});
    run("text_dim");
    EXPECT_EQ(table().itemCount(), 0);

    confirm([](QDialog& dialog) { dialog.findChild<QLineEdit*>()->setText("A & B"); });
    clickAt({{60, -30}});
    run("text_dim");
    ASSERT_EQ(texts(), QStringList("A & B"));
    EXPECT_TRUE(isNear(part(0).position(), {60, -30, 0}));
}

TEST_F(Annotations, NumberedTextsCountOnAndSpaceTakesTheLastOneBack) {
    confirm([](QDialog& dialog) {
        dialog.findChildren<QLineEdit*>().at(0)->setText("A-");
        dialog.findChildren<QSpinBox*>().at(0)->setValue(5);
        dialog.findChildren<QSpinBox*>().at(1)->setValue(2);
    });
    pressKey(Qt::Key_Space);
    clickAt({{20, -30}, {60, -30}, {100, -30}});
    pressKey(Qt::Key_Space);
    clickAt({{140, -30}});
    rightClick();
    run("text_index_dim");
    EXPECT_EQ(texts(), (QStringList{"A-5", "A-7", "A-9"}));
    EXPECT_TRUE(isNear(part(2).position(), {140, -30, 0}));

    atDialog([](QDialog& dialog) {
        EXPECT_EQ(dialog.findChildren<QSpinBox*>().at(0)->value(), 5) << "remembered";
        QMetaObject::invokeMethod(&dialog, "reject", Qt::QueuedConnection);
    });
    run("text_index_dim");
    EXPECT_EQ(table().itemCount(), 3);
}

TEST_F(Annotations, AllStrokesOfARunMakeOneMarkerWhichStartsWhereTheButtonWentDown) {
    const auto stroke = [this](std::vector<OdGePoint3d> way) {
        atWait([way] { press(pixelOf(way.front())); });
        atWait([way] {
            for (const OdGePoint3d& at : way)
                move(pixelOf(at));
            release(pixelOf(way.back()));
        });
    };
    stroke({{20, -30, 0}, {40, -20, 0}, {60, -30, 0}});
    stroke({{80, -30, 0}});
    stroke({{100, -30, 0}, {140, -30, 0}});
    rightClick();
    run("custom_dim");
    ASSERT_EQ(table().itemCount(), 1);
    ASSERT_EQ(table().itemAt(0)->subItems().size(), 2);
    ASSERT_EQ(part(0).pointList().size(), 3u);
    EXPECT_TRUE(isNear(part(0).pointList().front(), {20, -30, 0}));
    EXPECT_TRUE(isNear(part(0, 1).pointList().back(), {140, -30, 0}));
}

TEST_F(Annotations, EditingMovesTheTextsThatAreSelected) {
    for (const char* text : {"one", "two"}) {
        confirm([text](QDialog& dialog) { dialog.findChild<QLineEdit*>()->setText(text); });
        clickAt({{60, -30}});
        run("text_dim");
    }
    table().setSelectedItems({table().itemAt(1)});
    run("edit_entity 0,0 30,10 ^C");
    EXPECT_TRUE(isNear(part(0).position(), {60, -30, 0}));
    EXPECT_TRUE(isNear(part(1).position(), {90, -20, 0}));

    clickAt({{90, -20}});
    atWait([] {
        point({130, -30});
        EXPECT_TRUE(isNear(part(1).position(), {130, -30, 0}));
    });
    escape();
    run("edit_entity");
    EXPECT_TRUE(isNear(part(1).position(), {90, -20, 0}));

    run("linear_dim 0,0 30,10 15,-20 ^C");
    table().setSelectedItems({table().itemAt(2)});
    atDialog([](QDialog& message) {
        EXPECT_TRUE(dynamic_cast<QMessageBox&>(message).text().contains("只移动文字"));
        QMetaObject::invokeMethod(&message, "accept", Qt::QueuedConnection);
    });
    run("edit_entity");
}
