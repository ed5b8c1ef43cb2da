#include "APPS/Fieldor/core/pointview/PointImport.h"

#include <QSet>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/LineFields.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Table;

const QString kTitle = QStringLiteral("Import punktów");

void EditOrAppend(Table& points, const QString& nr) {
    if (points.FindKey({{u"NrNum", PktNrNum(nr)}, {u"Nr", nr}})) return points.Edit();
    points.Append();
    points[u"Nr"].Set(nr);
    points[u"NrNum"].Set(platform::Value(PktNrNum(nr)));
}

}  // namespace

std::vector<PointImport::Line> PointImport::Read(platform::Database& job, platform::TextReader& file,
                                                 const std::function<bool()>& replace) const {
    const qsizetype number = columns.indexOf(QStringLiteral("Nr"));
    if (number < 0) throw DataError(QStringLiteral("Wśród pól importu musi być numer punktu (Nr)"));
    std::vector<Line> lines;
    QSet<QString> met;
    for (platform::Progress progress(kTitle); !file.AtEnd(); progress.Step()) {
        Line line{file.LineNumber()};
        platform::Tokenizer tokens(platform::WithDecimalPoints(file.ReadLine()));
        if (tokens.Rest().size() < 2) continue;
        for (qsizetype i = 0; i < columns.size(); ++i) line.texts << tokens.NextToken(u"\t ,:;|");
        line.nr = StripSpaces(line.texts[number]);
        if (line.nr.isEmpty() || ((met.contains(line.nr) || HasPoint(job, line.nr)) && !replace())) continue;
        met.insert(line.nr);
        lines.push_back(std::move(line));
    }
    return lines;
}

// A table of its own: the points that a filter hides exist all the same.
QStringList PointImport::GenericImport(platform::Database& job, const std::vector<Line>& lines) const {
    const platform::LargeCache cache(job);
    Table points(job, QStringLiteral("POINTS"));
    points.BeforePost = [&] { StampDate(points); };
    points.Open();
    QStringList refused;
    platform::Progress progress(kTitle, std::ssize(lines));
    for (const Line& line : lines) {
        progress.Step();
        const auto refuse = [&](const QString& why) { refused << platform::ReadError{why, line.number}.Message(); };
        if (const QString why = WhatIsWrongWithNumber(line.nr); !why.isEmpty()) {
            refuse(Refusal(line.nr, why));
            continue;
        }
        const auto set = [&](const QString& field, const QString& text) {
            if (field.isEmpty() || field == u"Nr" || text.isEmpty()) return;
            try {
                points[field].SetDisplayText(text);
            } catch (const DataError& e) {
                refuse(QString::fromUtf8(e.what()));
            }
        };
        EditOrAppend(points, line.nr);
        for (qsizetype i = 0; i < columns.size(); ++i) set(columns[i], line.texts[i]);
        for (auto value = values.begin(); value != values.end(); ++value) set(value.key(), value.value());
        points.Post();
    }
    return refused;
}

}  // namespace fieldor
