#include "APPS/Fieldor/core/data/testing/FormerJobs.h"

#include <gtest/gtest.h>

#include <QFile>

#include "PLATFORM/data/testing/FormerTables.h"
#include "PLATFORM/system/Files.h"

namespace fieldor {

void MakeFormer(const QString& job, bool oldest, platform::CodePage page) {
    const struct {
        QString table;
        QStringList never, later;
    } tables[] = {
        {"MASTER", {"State"}, {"Operat", "COMMENT", "DATA", "DATA_M"}},
        {"DETAIL", {"State"}, {"F7", "F8", "F9", "F10"}},
        {"AREA", {}, {}},
        {"POINTS",
         {"ID"},
         {"ZRD", "BPP", "STB", "RZG", "Operat", "COMMENT", "Nr2", "H2", "MP", "MH", "DATA", "DATA_M"}},
    };
    ASSERT_TRUE(QFile::rename(platform::ExistingPath(job + "/POINTS.DB"), job + "/now"));
    {
        platform::Database now(job + "/now", platform::Database::Access::Existing);
        for (const auto& [table, never, later] : tables)
            platform::WriteFormerTable(now, table, job + u'/' + table + ".DB", oldest ? never + later : never, page);
    }
    QFile::remove(job + "/now");
}

}  // namespace fieldor
