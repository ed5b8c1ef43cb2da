#include "APPS/Fieldor/exchange/points/PointImport.h"

#include <QFile>
#include <QHash>
#include <QStringConverter>
#include <algorithm>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/LineFields.h"

namespace fieldor {
namespace {

using platform::ReadError;

const QString kTitle = QStringLiteral("Import punktów");

// Reads the fields of one line.
class LineReader {
public:
    LineReader(const PointLayout& layout, int line) : fLayout(layout) { fPoint.line = line; }

    std::expected<PointLine, ReadError> Read(const QString& text) {
        const QStringView separators = fLayout.mark == platform::DecimalMark::Comma ? u"\t :;|" : u"\t ,:;|";
        const QString line = fLayout.mark == platform::DecimalMark::Comma ? text : platform::WithDecimalPoints(text);
        QStringView rest = line;
        for (qsizetype i = 0; i < fLayout.columns.size(); ++i) {
            const QStringView field = platform::TakeField(rest, separators);
            if (field.isEmpty()) continue;
            if (!Take(fLayout.columns[i], field)) return Wrong(i, field);
            fHasX |= fLayout.columns[i] == u'x';
            fHasY |= fLayout.columns[i] == u'y';
        }
        if (fHasX != fHasY)
            if (const qsizetype missing = fLayout.columns.indexOf(fHasX ? u'y' : u'x'); missing >= 0)
                return Wrong(missing, {});
        if (fPoint.point.Nr.isEmpty()) fPoint.point.Nr = QString::number(fPoint.line);
        return std::move(fPoint);
    }

private:
    std::unexpected<ReadError> Wrong(qsizetype column, QStringView field) const {
        return std::unexpected(
            ReadError{QStringLiteral("Błędny format liczby [%1]").arg(field), fPoint.line, int(column) + 1});
    }

    // False: the field can't be read as what the letter asks.
    bool Take(QChar letter, QStringView field) {
        Punkt& point = fPoint.point;
        switch (letter.unicode()) {
            case u'*':
                return true;
            case u'n':
                point.Nr = field.right(kKeySize).toString();
                return !field.contains(u',');  // no number of a point holds one
            case u'x':
                return TakeCoordinate(point.X, field);
            case u'y':
                return TakeCoordinate(point.Y, field);
            case u'h':
                return TakeCoordinate(point.H, field);
            case u'k':
                point.kod = field.left(kCodeSize).toString();
                return true;
            case u't': {
                const auto type = platform::ReadInt(field);
                point.typ = type.value_or(0);
                return type.has_value();
            }
            default:
                return TakeOther(*FindPointLetter(letter), field.toString());
        }
    }

    bool TakeCoordinate(double& target, QStringView field) {
        const auto number = platform::ReadNumber(field, fLayout.mark);
        target = number.value_or(0);
        fPoint.hasCoordinates = true;
        return number.has_value();
    }

    bool TakeOther(const PointLetter& letter, QString field) {
        using enum PointLetter::Value;
        switch (letter.value) {
            case Coordinate:
            case Height:
                if (!platform::ReadNumber(field, fLayout.mark)) return false;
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
        fPoint.others.emplace_back(letter.column, field);
        return true;
    }

    const PointLayout& fLayout;
    PointLine fPoint;
    bool fHasX = false, fHasY = false;
};

// What to tell when nothing was stored; empty: something was.
QString Store(Points& points, const PointLine& line) {
    const Punkt& point = line.point;
    if (line.hasCoordinates) {
        if (points.SavePktNr(point).isEmpty()) return QStringLiteral("punkt %1 pozostał bez zmian").arg(point.Nr);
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

// Which line wrote a row last. New rows come in rising order, so a million of them need no hash table.
class WrittenRows {
public:
    // One block: small ones would split up the memory that the queue sets free, and the job's pages couldn't take it.
    explicit WrittenRows(qsizetype lines) { fRising.reserve(lines); }

    // The line that wrote this row before, if any.
    std::optional<int> Note(std::int64_t id, int line) {
        if (fRising.empty() || id > fRising.back().id) {
            fRising.push_back({id, line});
            return {};
        }
        if (const auto row = std::ranges::lower_bound(fRising, id, {}, &Row::id); row->id == id)
            return std::exchange(row->line, line);
        return std::exchange(fOthers[id], line);
    }

private:
    struct Row {
        std::int64_t id;
        int line;
    };
    std::vector<Row> fRising;
    QHash<std::int64_t, std::optional<int>> fOthers;
};

StoredPoints StoreAll(Points& points, qsizetype count, const std::function<PointLine()>& next) {
    StoredPoints stored;
    WrittenRows written(count);
    platform::Progress progress(kTitle, count);
    for (qsizetype i = 0; i < count; ++i) {
        progress.Step();
        const PointLine line = next();
        if (const QString why = Store(points, line); !why.isEmpty()) {
            stored.remarks.push_back({why, line.line});
            continue;
        }
        ++stored.count;
        if (!line.hasCoordinates) continue;
        if (const auto before = written.Note(points.LastSavedRow(), line.line))
            stored.remarks.push_back(
                {QStringLiteral("punkt %1 jest też w linii %2").arg(points.LastSavedPktNr, QString::number(*before)),
                 line.line});
    }
    std::ranges::stable_sort(stored.remarks, {}, &ReadError::line);
    return stored;
}

// Reads the pieces of one file, each of whole lines.
class PieceReader {
public:
    PieceReader(const PointLayout& layout, TakePointLine take) : fLayout(layout), fTake(std::move(take)) {}

    void Read(platform::TextReader& piece) {
        for (; !piece.AtEnd(); fProgress.Step()) {
            const int line = fLinesBefore + piece.LineNumber();
            const QString text = piece.ReadLine();
            if (text.size() < 2 || QStringView(text).trimmed().isEmpty()) continue;
            if (const auto point = LineReader(fLayout, line).Read(text))
                fTake(*point);
            else
                errors.push_back(point.error());
        }
        fLinesBefore += piece.LineNumber() - 1;
    }

    std::vector<ReadError> errors;

private:
    const PointLayout& fLayout;
    const TakePointLine fTake;
    platform::Progress fProgress{kTitle};
    int fLinesBefore = 0;
};

}  // namespace

std::expected<std::vector<ReadError>, ReadError> ForEachPointLine(const QString& path, const PointLayout& layout,
                                                                  TakePointLine take) {
    constexpr qint64 kPieceSize = 32 * 1024;
    QFile file(path);
    const auto failure = [&] { return std::unexpected(ReadError{path + QStringLiteral(": ") + file.errorString()}); };
    if (!file.open(QIODevice::ReadOnly)) return failure();
    const bool isMarked = QStringConverter::encodingForData(file.peek(4)).has_value();  // then it is one piece
    PieceReader reader(layout, std::move(take));
    for (;;) {
        QByteArray bytes = isMarked ? file.readAll() : file.read(kPieceSize);
        bytes += file.readLine();
        if (file.error() != QFile::NoError) return failure();
        if (bytes.isEmpty()) return std::move(reader.errors);
        platform::TextReader piece(isMarked ? platform::DecodeFile(bytes) : platform::Decode(bytes));
        reader.Read(piece);
    }
}

PointFile ReadPointFile(platform::TextReader& file, const PointLayout& layout) {
    std::vector<PointLine> points;
    PieceReader reader(layout, [&](const PointLine& line) { points.push_back(line); });
    reader.Read(file);
    return {std::move(points), std::move(reader.errors)};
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

StoredPoints StorePoints(Points& points, PointQueue lines) {
    return StoreAll(points, lines.Size(), [&] { return lines.Pop(); });
}

std::expected<StoredPoints, ReadError> ImportPointsBySpec(Points& points, const QString& file, QString columns) {
    auto reader = platform::TextReader::Open(file);
    if (!reader) return std::unexpected(reader.error());
    columns.replace(u'i', u'z').replace(u'a', u'p');
    for (QChar& letter : columns)
        if (letter == u'u' || letter == u'w' || !kReadableLetters.contains(letter)) letter = u'*';
    PointFile read = ReadPointFile(*reader, {columns});
    StoredPoints stored = StorePoints(points, read.points);
    stored.remarks.insert(stored.remarks.begin(), read.errors.begin(), read.errors.end());
    return stored;
}

}  // namespace fieldor
