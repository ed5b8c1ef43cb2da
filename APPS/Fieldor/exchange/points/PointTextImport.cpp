#include "APPS/Fieldor/exchange/points/PointTextImport.h"

#include <QFile>
#include <QHash>
#include <QScopedValueRollback>
#include <QStringConverter>
#include <algorithm>

#include "APPS/Fieldor/core/points/PlacedPoints.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/PointReader.h"

namespace fieldor {
namespace {

using platform::ReadError;

const QString kTitle = QStringLiteral("Import punktów");

// The letters that the reader knows; the others are texts to it.
platform::PointTextFormat FormatOf(const PointLayout& layout) {
    platform::PointTextFormat format;
    for (const QChar letter : layout.columns)
        format.columns += letter == u'*'                           ? 'P'
                          : QStringView(u"nxyhk").contains(letter) ? letter.toUpper().toLatin1()
                                                                   : 'T';
    if (layout.mark == platform::DecimalMark::Comma) format.mark = layout.mark;
    return format;
}

QString TextOf(std::string_view utf8) { return QString::fromUtf8(QByteArrayView(utf8)); }

// Reads the lines of one file.
class LinesReader {
public:
    LinesReader(const PointLayout& layout, TakePointLine take)
        : fLayout(layout), fTake(std::move(take)), fReader(FormatOf(layout)) {}

    void Read(std::string_view line) {
        fProgress.Step();
        const auto read = fReader.Read(line.size() < 2 ? std::string_view() : line);
        if (!read) return fErrors.push_back(read.error());
        if (const platform::PointText* text = *read) Take(*text);
    }

    // After the last line. What speaks against the file as a whole comes first.
    std::vector<ReadError> TakeErrors() {
        if (const auto whole = fReader.Finish(); !whole) fErrors.insert(fErrors.begin(), whole.error());
        return std::move(fErrors);
    }

private:
    void Take(const platform::PointText& text) {
        PointLine line{.line = fReader.LineNumber(), .hasCoordinates = text.X || text.Y || text.H};
        line.point = {TextOf(text.number), text.X.value_or(0), text.Y.value_or(0), text.H.value_or(0),
                      TextOf(text.code).simplified().left(kCodeSize)};
        if (line.point.Nr.isEmpty()) line.point.Nr = QString::number(line.line);
        TakeCodeOff(line.point.Nr, line.point.kod);
        if (const QString why = WhatIsWrongWithNumber(StripSpaces(line.point.Nr)); !why.isEmpty())
            return fErrors.push_back({QStringLiteral("punkt %1: %2").arg(line.point.Nr, why), line.line});
        for (std::size_t i = 0; i < std::min(text.fields.size(), std::size_t(fLayout.columns.size())); ++i) {
            if (QStringView(u"*nxyhk").contains(fLayout.columns[i])) continue;
            const QString field = TextOf(text.fields[i]);
            if (field.isEmpty() || field == u"-") continue;
            if (!TakeOther(line, fLayout.columns[i], field))
                return fErrors.push_back(
                    {QStringLiteral("Błędny format liczby [%1]").arg(field), line.line, int(i) + 1});
        }
        for (std::size_t i = fLayout.columns.size(); i < text.fields.size() && line.further.isEmpty(); ++i)
            if (text.fields[i] != "-") line.further = TextOf(text.fields[i]);
        fTake(line);
    }

    // False: the field can't be read as what the letter asks.
    static bool TakeOther(PointLine& line, QChar letter, QString field) {
        using enum PointLetter::Value;
        if (letter == u't') {
            const auto type = platform::ReadInt(field);
            line.point.typ = type.value_or(0);
            return type.has_value();
        }
        const PointLetter& column = *FindPointLetter(letter);
        switch (column.value) {
            case Coordinate:
            case Height:
                if (!platform::ReadNumber(field.replace(u',', u'.'))) return false;
                break;
            case Integer:
                if (!platform::ReadInt(field)) return false;
                break;
            case Date: {
                const QDate date = ReadShortDate(field);
                if (!date.isValid()) return false;
                field = date.toString(Qt::ISODate);
                break;
            }
            default:
                break;
        }
        line.others.emplace_back(column.column, field);
        return true;
    }

    const PointLayout& fLayout;
    const TakePointLine fTake;
    platform::PointReader fReader;
    std::vector<ReadError> fErrors;
    platform::Progress fProgress{kTitle};
};

// What to tell when nothing was stored; empty: something was.
QString Store(Points& points, const PointLine& line, const Storing& how) {
    const Punkt& point = line.point;
    if (const QString why = points.WhatIsWrongWith(point); !why.isEmpty())
        return QStringLiteral("punkt %1: %2").arg(point.Nr, why);
    if (line.hasCoordinates) {
        const bool hasLongCode = point.kod.contains(u' ');  // storing a point would join its words
        Storing withOthers = how;
        withOthers.hasAttributes = !line.others.empty();
        if (points.SavePktNr(point, withOthers).isEmpty())
            return QStringLiteral("punkt %1 pozostał bez zmian").arg(point.Nr);
        if (hasLongCode) points.SetLastPktField(u"Code", point.kod);
        for (const auto& [column, text] : line.others) points.SetLastPktField(QString::fromLatin1(column), text);
        return {};
    }
    if (points.GetPktField(point.Nr, u"Nr").isEmpty())
        return QStringLiteral("punkt %1 nie ma współrzędnych, a w obiekcie go nie ma").arg(point.Nr);
    if (point.kod.isEmpty() && line.others.empty()) return QStringLiteral("brak danych punktu %1").arg(point.Nr);
    if (!point.kod.isEmpty()) points.SetPktField(point.Nr, u"Code", point.kod);
    for (const auto& [column, text] : line.others) points.SetPktField(point.Nr, QString::fromLatin1(column), text);
    return {};
}

// Which line wrote a row last. New rows follow one another, so a million of them need no hash table.
class WrittenRows {
public:
    // One block: small ones would split up the memory that the queue sets free, and the job's pages couldn't take it.
    explicit WrittenRows(qsizetype lines) { fLines.reserve(lines); }

    // The line that wrote this row before, if any.
    std::optional<int> Note(std::int64_t id, int line) {
        if (fLines.empty()) fFirst = id;
        const std::int64_t place = id - fFirst;
        if (place >= 0 && place < std::ssize(fLines)) return std::exchange(fLines[place], line);
        if (place != std::ssize(fLines) || fOthers.contains(id)) return std::exchange(fOthers[id], line);
        fLines.push_back(line);
        return {};
    }

private:
    std::int64_t fFirst = 0;
    std::vector<int> fLines;  // of the rows from the first one on
    QHash<std::int64_t, std::optional<int>> fOthers;
};

StoredPoints StoreAll(Points& points, qsizetype count, const std::function<PointLine()>& next,
                      const Storing& how = {}) {
    StoredPoints stored;
    WrittenRows written(count);
    bool isMeant = false;  // the first position speaks for all
    const QString brokenOff = RunImport(points, [&] {
        platform::Progress progress(kTitle, count);
        for (qsizetype i = 0; i < count; ++i) {
            progress.Step();
            const PointLine line = next();
            if (!isMeant && line.point.X != 0 && line.point.Y != 0 && points.WhatIsWrongWith(line.point).isEmpty()) {
                isMeant = points.IsFileMeant(line.point);
                if (!isMeant) throw platform::Abort();
            }
            if (const QString why = Store(points, line, how); !why.isEmpty()) {
                stored.remarks.push_back({why, line.line});
                continue;
            }
            ++stored.count;
            if (!line.hasCoordinates) continue;
            if (const QString nr = PktNrOf(line.point.Nr); nr != points.LastSavedPktNr)
                stored.newNumbers[nr] = stored.newNumbersByPlace[i] = points.LastSavedPktNr;
            if (const auto before = written.Note(points.LastSavedRow(), line.line))
                stored.remarks.push_back({QStringLiteral("punkt %1 jest też w linii %2")
                                              .arg(points.LastSavedPktNr, QString::number(*before)),
                                          line.line});
        }
    });
    std::ranges::stable_sort(stored.remarks, {}, &ReadError::line);
    if (!brokenOff.isEmpty()) stored.remarks.insert(stored.remarks.begin(), {brokenOff});
    return stored;
}

}  // namespace

std::expected<std::vector<ReadError>, ReadError> ForEachPointLine(const QString& path, const PointLayout& layout,
                                                                  TakePointLine take) {
    constexpr qint64 kPieceSize = 64 * 1024;
    QFile file(path);
    const auto failure = [&] { return std::unexpected(ReadError{path + QStringLiteral(": ") + file.errorString()}); };
    if (!file.open(QIODevice::ReadOnly)) return failure();
    const bool isMarked = QStringConverter::encodingForData(file.peek(4)).has_value();  // then it is one piece
    LinesReader reader(layout, std::move(take));
    for (;;) {
        QByteArray bytes = isMarked ? file.readAll() : file.read(kPieceSize);
        bytes += file.readLine();
        if (file.error() != QFile::NoError) return failure();
        if (bytes.isEmpty()) return reader.TakeErrors();
        const QByteArray piece = platform::Utf8OfFile(bytes);
        for (std::string_view rest(piece.data(), piece.size()); !rest.empty();) reader.Read(platform::TakeLine(rest));
    }
}

PointFile ReadPointFile(platform::TextReader& file, const PointLayout& layout) {
    std::vector<PointLine> points;
    LinesReader reader(layout, [&](const PointLine& line) { points.push_back(line); });
    while (!file.AtEnd()) reader.Read(file.ReadLine().toStdString());
    return {std::move(points), reader.TakeErrors()};
}

void PointQueue::Push(const PointLine& line) {
    const Punkt& p = line.point;
    fLines.push_back({p.X, p.Y, p.H, line.line, p.typ, std::uint16_t(p.Nr.size()), std::uint16_t(p.kod.size()),
                      line.hasCoordinates, !line.others.empty()});
    for (const QString* text : {&p.Nr, &p.kod}) fTexts.insert(fTexts.end(), text->begin(), text->end());
    if (!line.others.empty()) fOthers.push_back(line.others);
}

QString PointQueue::PopText(qsizetype size) {
    if (size == 0) return {};
    QString text(size, Qt::Uninitialized);
    std::copy_n(fTexts.begin(), size, text.data());
    fTexts.erase(fTexts.begin(), fTexts.begin() + size);
    return text;
}

PointLine PointQueue::Pop() {
    const Packed p = fLines.front();
    fLines.pop_front();
    PointLine line{p.line, {PopText(p.nrSize), p.X, p.Y, p.H, PopText(p.codeSize), p.typ}, p.hasCoordinates};
    if (p.hasOthers) {
        line.others = std::move(fOthers.front());
        fOthers.pop_front();
    }
    return line;
}

void PointQueue::DropAfter(int line) {
    for (; !fLines.empty() && fLines.back().line > line; fLines.pop_back()) {
        const Packed& last = fLines.back();
        fTexts.resize(fTexts.size() - last.nrSize - last.codeSize);
        if (last.hasOthers) fOthers.pop_back();
    }
}

StoredPoints StorePoints(Points& points, const std::vector<PointLine>& lines) {
    return StoreAll(points, std::ssize(lines), [line = lines.begin()]() mutable { return *line++; });
}

StoredPoints StorePoints(Points& points, PointQueue lines, const Storing& how) {
    return StoreAll(
        points, lines.Size(), [&] { return lines.Pop(); }, how);
}

std::expected<StoredPoints, ReadError> ImportPointsBySpec(Points& points, const QString& file, QString columns) {
    auto reader = platform::TextReader::Open(file);
    if (!reader) return std::unexpected(reader.error());
    columns.replace(u'i', u'z').replace(u'a', u'p');
    for (QChar& letter : columns)
        if (letter == u'u' || letter == u'w' || !kReadableLetters.contains(letter)) letter = u'*';
    PointFile read = ReadPointFile(*reader, {columns});
    for (const ReadError& error : read.errors)
        if (platform::AreColumnsInDoubt(error)) AskAboutColumns(error);
    StoredPoints stored = StorePoints(points, read.points);
    stored.remarks.insert(stored.remarks.begin(), read.errors.begin(), read.errors.end());
    return stored;
}

}  // namespace fieldor
