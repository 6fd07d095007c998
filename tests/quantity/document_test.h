#pragma once

#include "core/quantity/model/collect_table.h"
#include "core/quantity/model/detail_table.h"
#include "core/quantity/model/file_index.h"
#include "core/quantity/model/model.h"
#include "tests/core_support/temporary_home.h"

#include <gtest/gtest.h>

/// A quantity document in a home of its own, without the rest of the program.
class DocumentTest : public testing::Test {
protected:
    ~DocumentTest() override {
        WfQuantityFileIndex::destroyInstance();
        WfOptions::destroyInstance();
    }

    WfQuantityDetailItem* addItem(int type, const QString& category = {}) {
        std::unique_ptr<WfQuantityDetailItem> item = table.createItem(type);
        table.prepareItem(item.get(), nullptr);
        item->setCategory(category);
        return table.addItem(std::move(item));
    }

    WfQuantityDetailItem* addLength(double length, const QString& category = {}) {
        WfQuantityDetailItem* item = addItem(WfItemType::length, category);
        item->createSubItem(WfItemType::length)->setCurve(OdGeLineSeg3d({0, 0, 0}, {length, 0, 0}));
        return item;
    }

    WfQuantityDetailItem* addArea(const WfPolygon2d& polygon) {
        WfQuantityDetailItem* item = addItem(WfItemType::area);
        item->createSubItem(WfItemType::area)->setPolygon(polygon);
        return item;
    }

    static WfQuantityColumn* addColumn(WfQuantityColumnManager& set, const QString& code, int type,
                                       WfExpressions cases = {}) {
        std::unique_ptr<WfQuantityColumn> column = set.createColumn(code);
        column->setDataType(type);
        column->setExpressions(std::move(cases));
        return set.addColumn(std::move(column));
    }

    int useScale(double factor) {
        const int id = table.scaleManager()->addScale({}, model.currentLayout(), factor);
        table.scaleManager()->setCurrentScale(model.currentLayout(), id);
        return id;
    }

    static QString shown(const WfQuantityCells* row, const QString& code) {
        return row->displayValue(row->columnSet().findColumn(code)).toString();
    }

    const TemporaryHome home;
    WfQuantityModel model;
    WfQuantityDetailTable& table = *model.detailTable();
    WfQuantityColumnManager& columns = *table.columnManager();
};
