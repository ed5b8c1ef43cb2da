#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/exchange/recorder/Parsers.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/writers/GeoTableWriters.h"
#include "PLATFORM/testing/Print.h"

using namespace fieldor;

namespace {

// A line for each point.
QStringList Read(const char* parser, const QString& path) {
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    const FieldImport import = ParseFieldFile(FindParser(parser), file.readAll(), TSetup());
    QStringList lines;
    for (const PointLine& line : import.points) {
        QStringList fields{line.point.Nr};
        for (const double value : {line.point.X, line.point.Y, line.point.H}) fields << QString::number(value, 'f', 3);
        lines << fields.join(u' ');
    }
    return lines;
}

}  // namespace

TEST(PointraFiles, AreReadWithTheirAxesAndSigns) {
    const QTemporaryDir dir;
    const QString path = dir.filePath("points");
    const auto table = gis::CreateMemoryGeoTable();
    table->AddPoint({"A10", "K", -100.25, 99999.999});
    QStringList expected{"A10 -100.250 99999.999 0.000"};
    ASSERT_TRUE(gis::WriteGsiFile(*table, false, path));
    EXPECT_EQ(Read("ParseLeicaGsiFile", path), expected);

    table->AddPoint({"1201", "OSP", 5796218.901, 7483453.27, -1.973});
    table->AddPoint({"1202", "dom 2,a", 5796219, 7483453.5});
    table->AddPoint({"Rp1", "", gis::kEmptyCoordinate, gis::kEmptyCoordinate, 101.5});
    expected << "1201 5796218.901 7483453.270 -1.973"
             << "1202 5796219.000 7483453.500 0.000";
    ASSERT_TRUE(gis::WriteGsiFile(*table, true, path));
    EXPECT_EQ(Read("ParseLeicaGsiFile", path), expected);
    ASSERT_TRUE(gis::WriteSokkiaSdrFile(*table, path));
    EXPECT_EQ(Read("ParseSdr33File", path), expected);
}
