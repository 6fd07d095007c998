/*
 * Checks the property table for two entities: its texts, group headers, marks for unequal rows,
 * and how a list opens into elements. Each test appends entities to the base class's two drawings
 * and passes their property sets to compare(), which refills the fixture's one table. The tests
 * then read that table as plain lines through rows(), or find a line by name through rowOf().
 */
#include "core/compare/engine/diff_table.h"
#include "tests/compare_engine/drawing_pair.h"

class DiffTable : public DrawingPairTest {
protected:
    /// "name: first | second", with a mark for what differs; headers in brackets.
    QStringList rows() const {
        QStringList lines;
        for (int row = 0; row < table.rowCount(); ++row) {
            const QString name = table.valueText(row, table.Name);
            lines << (table.isGroupHeader(row)
                          ? '[' + name + ']'
                          : name + ": " + table.valueText(row, table.First) + " | " +
                                table.valueText(row, table.Second) + (table.isEqual(row) ? "" : " !"));
        }
        return lines;
    }

    // Gives the first row of that name. A missing name is recorded as a failure without stopping
    // the test, which goes on with row 0.
    int rowOf(const QString& name) const {
        for (int row = 0; row < table.rowCount(); ++row) {
            if (table.valueText(row, table.Name) == name)
                return row;
        }
        ADD_FAILURE() << "no row " << qPrintable(name);
        return 0;
    }

    WfEntityDiffProperties table;
};

TEST_F(DiffTable, ShowsWhatTheComparisonForgives) {
    const OdDbObjectId first = append(*old, lineFrom({1, 2, 3}, {10, 0, 0}));
    const OdDbObjectId second = append(*revised, lineFrom({1, 2, 3.05}, {10, 0, 0}));
    // The shift of 0.05 in Z is forgiven by the comparison of drawings, yet the table below still
    // marks 3.000000 against 3.050000.
    EXPECT_EQ(differences(), "");
    table.compare(WfEntityPropertySet(first), WfEntityPropertySet(second));
    const QStringList lines = rows();
    EXPECT_EQ(lines[0], "CAD图形类型: 直线 | 直线");
    EXPECT_EQ(lines[1], "[常规]");
    EXPECT_TRUE(lines.contains("起点X: 1.000000 | 1.000000"));
    EXPECT_TRUE(lines.contains("起点Z: 3.000000 | 3.050000 !"));
    EXPECT_LT(lines.indexOf("厚度: 0.000000 | 0.000000"), lines.indexOf("[三维效果]"));
    EXPECT_EQ(table.color(rowOf("颜色"), table.First), OdCmEntityColor::fromIndex(7));
}

TEST_F(DiffTable, ShowsAnAddedEntityWithoutMarks) {
    const OdDbObjectId line = append(*revised, lineFrom({0, 0, 0}, {10, 0, 0}));
    table.compare({}, WfEntityPropertySet(line));
    EXPECT_TRUE(table.isOneSideMissing());
    // The missing side gives an empty text, hence the two spaces after the colon, and the row
    // counts as unequal.
    EXPECT_TRUE(rows().contains("长度:  | 10.000000 !"));
    table.compare(WfEntityPropertySet(line), WfEntityPropertySet(append(*revised, CircleData())));
    EXPECT_EQ(rows(), QStringList("CAD图形类型: 直线 | 圆 !"));
}

TEST_F(DiffTable, TakesListsApart) {
    PolylineData polyline;
    polyline.points = {{0, 0}, {10, 0}};
    // The entity is passed by value, so the same variable can grow by a point and serve for the
    // second drawing.
    const OdDbObjectId first = append(*old, polyline);
    polyline.points.push_back({10, 10});
    table.compare(WfEntityPropertySet(first), WfEntityPropertySet(append(*revised, polyline)));
    const int row = rowOf("顶点坐标");
    ASSERT_TRUE(table.isList(row));
    EXPECT_EQ(table.valueText(row, table.First), "(0.000000, 0.000000) ...");

    WfEntityDiffProperties elements;
    elements.compareElements(table, row);
    // rows() reads the member table, so the elements are swapped in, after compareElements() has
    // used the parent table.
    std::swap(table, elements);
    EXPECT_EQ(rows(),
              QStringList({"[序号]", "1: (0.000000, 0.000000) | (0.000000, 0.000000)",
                           "2: (10.000000, 0.000000) | (10.000000, 0.000000)", "3:  | (10.000000, 10.000000) !"}));
}

TEST_F(DiffTable, NamesAttributesThatOneSideLacks) {
    // The reference gets no attribute of its own here; the 5 expected below is the text of the
    // definition in its block.
    const auto fill = [](OdDbDatabase& drawing, bool hasAttribute) {
        const OdDbObjectId block = addBlock(drawing, "B");
        if (hasAttribute) {
            AttributeDefinitionData definition;
            definition.tag = "N";
            definition.text = "5";
            append(drawing, definition, block);
        }
        return WfEntityPropertySet(insert(drawing, block));
    };
    table.compare(fill(*old, false), fill(*revised, true));
    EXPECT_EQ(rows().mid(table.rowCount() - 2), QStringList({"[属性]", "N: 无此属性 | 5 !"}));
    EXPECT_TRUE(rows().contains("X比例: 1.000000 | 1.000000"));
}
