#pragma once

#include "kit/dwg/container/container.h"
#include "tests/db/drawing_fixture.h"

inline constexpr std::array kWrittenVersions = {OdDb::vR13,   OdDb::vR14,   OdDb::vR2000, OdDb::vR2004,
                                                OdDb::vR2007, OdDb::vR2010, OdDb::vR2013, OdDb::vR2018};

class DwgTest : public DrawingTest {
protected:
    /// Leaves what the writer had to say in `written`.
    dwg::Bytes write(const OdDbDatabase& drawing, OdDb::DwgVersion version, OdDb::SaveType type = OdDb::kDwg);
    OdDbDatabasePtr read(dwg::ByteSpan file);
    OdDbDatabasePtr recover(dwg::ByteSpan file);

    /// Fills `db` with entities and objects of the kinds that the version has, with values other than their defaults.
    /// Above all with those that no sample drawing has.
    void addManyKinds(OdDb::DwgVersion version);

    OdDbNotices written;
};

/// Runs a test for each version that we write.
class DwgVersionTest : public DwgTest, public testing::WithParamInterface<OdDb::DwgVersion> {};
#define FOR_EACH_VERSION(Suite) \
    using Suite = DwgVersionTest; \
    INSTANTIATE_TEST_SUITE_P(Dwg, Suite, testing::ValuesIn(kWrittenVersions), \
                             [](auto& test) { return std::string(OdDb::releaseName(test.param)); })

/// The first lines in which two dumps differ, with their object; empty when there are none.
std::string difference(const QByteArray& expected, const QByteArray& found);
/// One line for each notice of that type.
std::string listed(const OdDbNotices& notices, OdDbNotices::Type type);
OdDbObjectIdArray modelEntities(const OdDbDatabase& drawing);
