#pragma once
#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

namespace fieldor {

// A job into which files of instruments are read. What is new in it comes back as text:
//
//     st 12 i=1.55 X=100 Y=200        the station, its instrument's height, and where the file puts it
//     st 12 i=1.55 horizontal dh      with horizontal distances and height differences
//     * 5 d=100 s=20.5 v=99.5 t=1.6   a reference: direction, distance, vertical reading, target height
//     7,BUD d=101                     a picket with a code
//     pt 5 1000 2000 110              a point
//     NWK 1>2 h1=100 res=3            another task, with its ends
//     1,Wstecz F1=12345 F2=20         its rows: number, kind of the reading, and the columns that are filled
struct RecorderJob : testing::Test {
    QTemporaryDir dir;
    platform::ScriptedPrompts prompts;
    Session session;
    MessageMode collecting{session.Mesg(), TMsgType::mtWsad};

    RecorderJob() {
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
        session.Setup().kolizja = kOverwrite;
    }

    QStringList TakeNew() {
        QStringList lines;
        platform::Database& job = session.Database();
        platform::Query tasks(job, "select * from MASTER order by ID");
        for (tasks.Open(); !tasks.Eof(); tasks.Next()) {
            if (tasks.Text(u"Type") != u"STN") {
                lines << OtherTask(job, tasks);
                continue;
            }
            QString line = QStringLiteral("st ") + tasks.Text(u"N1") + Value(tasks, "i=", u"F1");
            line += Value(tasks, "X=", u"X1") + Value(tasks, "Y=", u"Y1") + Value(tasks, "H=", u"H1");
            if (tasks.Integer(u"Typ1") == 1) line += QStringLiteral(" horizontal");
            if (tasks.Integer(u"Typ2") == 1) line += QStringLiteral(" dh");
            lines << line;
            platform::Query rows(job, "select * from DETAIL where Master = :Master order by ID");
            for (rows.Bind("Master", tasks.Integer(u"ID")).Open(); !rows.Eof(); rows.Next()) lines << Row(rows);
        }
        platform::Query points(job, "select * from POINTS order by ID");
        for (points.Open(); !points.Eof(); points.Next()) {
            QString line = QStringLiteral("pt ") + Item(points.Text(u"Nr"), points.Text(u"Code"));
            for (const char16_t* column : {u"X", u"Y", u"H"}) line += Value(points, "", column);
            lines << line;
        }
        for (const char* table : {"DETAIL", "MASTER", "POINTS"})
            platform::Query(job, QByteArray("delete from ") + table).Execute();
        return lines;
    }

private:
    static QString Item(const QString& nr, const QString& code) { return code.isEmpty() ? nr : nr + u',' + code; }
    static QString Value(const platform::Query& row, const char* name, QStringView column) {
        const auto v = row.Number(column);
        return v ? u' ' + QString::fromLatin1(name) + QString::number(std::round(*v * 1e5) / 1e5, 'g', 12) : QString();
    }
    static QString Row(const platform::Query& row) {
        return (row.Integer(u"Type") == 1 ? QStringLiteral("* ") : QString()) +
               Item(row.Text(u"Nr"), row.Text(u"Nr1")) + Value(row, "d=", u"F1") + Value(row, "s=", u"F2") +
               Value(row, "v=", u"F3") + Value(row, "t=", u"F4") + Value(row, "aside=", u"F5") +
               Value(row, "along=", u"F6") + Value(row, "X=", u"X") + Value(row, "Y=", u"Y") + Value(row, "H=", u"H") +
               Value(row, "F7=", u"F7") + Value(row, "F8=", u"F8") + Value(row, "F9=", u"F9");
    }
    static QStringList OtherTask(platform::Database& job, const platform::Query& task) {
        QStringList lines(task.Text(u"Type") + u' ' + task.Text(u"N1") + u'>' + task.Text(u"N2") +
                          Value(task, "h1=", u"H1") + Value(task, "h2=", u"H2") + Value(task, "res=", u"Typ1"));
        platform::Query rows(job, "select * from DETAIL where Master = :Master order by ID");
        for (rows.Bind("Master", task.Integer(u"ID")).Open(); !rows.Eof(); rows.Next())
            lines << Item(rows.Text(u"Nr") + rows.Text(u"Nr1"), rows.Text(u"Nr2")) + Value(rows, "F1=", u"F1") +
                         Value(rows, "F2=", u"F2") + Value(rows, "F6=", u"F6");
        return lines;
    }
};

}  // namespace fieldor
