#include "APPS/Fieldor/core/pointview/PointImport.h"

#include <QSet>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/pointview/PointEdits.h"
#include "APPS/Fieldor/core/pointview/Renumbering.h"
#include "PLATFORM/data/LargeCache.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/PointReader.h"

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

// For the reader. Columns that it doesn't know are texts to it.
std::string LettersOf(const QStringList& columns) {
    static const QHash<QString, char> letters{{QString(), 'P'},           {QStringLiteral("Nr"), 'N'},
                                              {QStringLiteral("X"), 'X'}, {QStringLiteral("Y"), 'Y'},
                                              {QStringLiteral("H"), 'H'}, {QStringLiteral("Code"), 'K'}};
    std::string all;
    for (const QString& column : columns) all += letters.value(column, 'T');
    return all;
}

QString TextFor(const QString& column, const platform::PointText& point, qsizetype place) {
    const auto number = [](std::optional<double> value) {
        return value ? QString::number(*value, 'g', QLocale::FloatingPointShortest) : QString();
    };
    if (column == u"X") return number(point.X);
    if (column == u"Y") return number(point.Y);
    if (column == u"H") return number(point.H);
    const bool isKnown = place < std::ssize(point.fields) && point.fields[place] != "-";
    return isKnown ? QString::fromUtf8(QByteArrayView(point.fields[place])) : QString();
}

}  // namespace

PointImport::Lines PointImport::Read(platform::Database& job, platform::TextReader& file,
                                     const std::function<bool()>& replace) const {
    if (!columns.contains(QStringLiteral("Nr")))
        throw DataError(QStringLiteral("Wśród pól importu musi być numer punktu (Nr)"));
    Lines lines;
    const bool placesPoints = std::ranges::any_of(
        columns, [](const QString& column) { return column == u"X" || column == u"Y" || column == u"H"; });
    QSet<QString> met;
    bool isMeant = false;  // the first position speaks for all
    platform::PointReader reader({.columns = LettersOf(columns)});
    for (platform::Progress progress(kTitle); !file.AtEnd(); progress.Step()) {
        const std::string text = file.ReadLine().toStdString();
        const auto read = reader.Read(text.size() < 2 ? std::string_view() : text);
        if (!read) {
            if (platform::AreColumnsInDoubt(read.error())) AskAboutColumns(read.error());
            lines.refused << read.error().Message();
            continue;
        }
        if (!*read) continue;
        Line line{reader.LineNumber(), StripSpaces(QString::fromStdString(std::string((*read)->number)))};
        TakeCodeOff(line.nr, line.code);
        const bool isPlaced = (*read)->X || (*read)->Y || (*read)->H;
        if (placesPoints && !isPlaced && !HasPoint(job, line.nr)) {  // "18;;"
            const QString why = Refusal(line.nr, QStringLiteral("nie ma współrzędnych, a w obiekcie go nie ma"));
            lines.refused << platform::ReadError{why, line.number}.Message();
            continue;
        }
        if (!isMeant && (*read)->X && (*read)->Y) {
            isMeant = Points::IsMeant(job, {line.nr, *(*read)->X, *(*read)->Y},
                                      QStringLiteral("Wczytać tak wszystkie punkty ?"));
            if (!isMeant) throw platform::Abort();
        }
        if (line.nr.isEmpty() || ((met.contains(line.nr) || HasPoint(job, line.nr)) && !replace())) continue;
        met.insert(line.nr);
        for (qsizetype i = 0; i < columns.size(); ++i) line.texts << TextFor(columns[i], **read, i);
        lines.points.push_back(std::move(line));
    }
    if (const auto whole = reader.Finish(); !whole) AskAboutColumns(whole.error());
    return lines;
}

// A table of its own: the points that a filter hides exist all the same.
QStringList PointImport::GenericImport(platform::Database& job, const TSetup& setup,
                                       const std::vector<Line>& lines) const {
    const platform::LargeCache cache(job);
    Table points(job, QStringLiteral("POINTS"));
    points.BeforePost = [&] { StampDate(points); };
    points.Open();
    QStringList refused;
    const bool setsPosition = columns.contains(QStringLiteral("X")) || columns.contains(QStringLiteral("Y"));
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
                points[field].SetDisplayText(Fitting(points[field], text));
            } catch (const DataError& e) {
                refuse(QString::fromUtf8(e.what()));
            }
        };
        const auto gives = [&](const QString& field) {
            return !line.texts.value(columns.indexOf(field)).isEmpty() || !values.value(field).isEmpty();
        };
        EditOrAppend(points, line.nr);
        const Punkt before = CurrentPoint(points);
        set(QStringLiteral("Code"), line.code);
        for (qsizetype i = 0; i < columns.size(); ++i) set(columns[i], line.texts[i]);
        for (auto value = values.begin(); value != values.end(); ++value) set(value.key(), value.value());
        const Punkt point = CurrentPoint(points);
        const QString why = setsPosition ? WhatIsWrongWithPosition(setup, point.X, point.Y) : QString();
        if (!why.isEmpty()) {
            refuse(Refusal(line.nr, why));
            points.Cancel();
            continue;
        }
        ForgetErrors(points, before, gives);
        points.Post();
    }
    return refused;
}

}  // namespace fieldor
