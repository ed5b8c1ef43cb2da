#pragma once
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/reports/testing/ReportLines.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/stations/Pickets.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

namespace fieldor {

// A job with one recorded station, number 1. Messages are collected.
struct StationJob : testing::Test {
    QTemporaryDir dir;
    platform::ScriptedPrompts prompts;
    Session session;
    StationTask task = Open();
    platform::Table &station = task.header, &rows = task.rows;
    MessageMode collecting{session.Mesg(), TMsgType::mtWsad};

    StationTask Open() {
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
        session.Setup().DecimalSeparator = u'.';
        session.Setup().naglowek = 2;  // none
        session.SetReport(std::make_unique<ReportWriter>(session.Setup(), session.Format()));
        Job& job = session.Job();
        job.TabSt.Append();
        job.TabSt[u"N1"].Set(QStringLiteral("1"));
        job.TabSt.Post();
        return {session, job.TabSt, job.TabObs};
    }
    void AddPoints(std::initializer_list<Punkt> points) {
        for (const Punkt& point : points) session.Points().SavePkt(point);
    }
    void Set(platform::Table& table, std::initializer_list<std::pair<QStringView, double>> values) {
        for (const auto& [column, value] : values) table[column].Set(value);
        table.PostIfModified();
    }
    void Add(StationTask::RowType type, const QString& nr,
             std::initializer_list<std::pair<QStringView, double>> values) {
        rows.Append();
        rows[u"Nr"].Set(nr);
        rows[u"Type"].Set(int(type));
        Set(rows, values);
    }
    // X, Y and H to the millimetre; empty: no such point.
    std::string Stored(const QString& nr) {
        Punkt p;
        return session.Points().FindPkt(nr, p) ? Text({p.X, p.Y, p.H}) : std::string();
    }
    std::string Row(int number) {
        rows.First();
        rows.MoveBy(number);
        QStringList values;
        for (const char* column : {"X", "Y", "H"}) {
            const auto v = rows[QString::fromLatin1(column)].Number();
            values << (v ? QString::fromStdString(Text({*v})) : QStringLiteral("-"));
        }
        return values.join(u' ').toStdString();
    }

private:
    static std::string Text(std::initializer_list<double> values) {
        QStringList texts;
        for (double v : values) texts << QString::number(std::round(v * 1000) / 1000 + 0.0, 'g', 12);
        return texts.join(u' ').toStdString();
    }
};

}  // namespace fieldor
