#pragma once
#include <gtest/gtest.h>

#include <QDir>
#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

struct JobOfTasks : testing::Test {
    QTemporaryDir dir;
    std::unique_ptr<Job> job;
    platform::Database& db;

    JobOfTasks() : job((CreateJobTables(dir.path()), std::make_unique<Job>(dir.path()))), db(job->Database()) {}
    void Run(const QByteArray& sql) { platform::Query(db, sql).Execute(); }
    // Rows as lines, values between blanks.
    std::string Rows(const QByteArray& sql) {
        QStringList lines;
        platform::Statement& s = db.Sql(sql);
        while (s.Step()) {
            QStringList values;
            for (int i = 0; i < sqlite3_column_count(s.Handle()); ++i)
                values << (s.IsNull(i) ? QStringLiteral("-") : platform::ToText(s.Column(i)));
            lines << values.join(u' ');
        }
        return lines.join(u'\n').toStdString();
    }
};

}  // namespace fieldor
