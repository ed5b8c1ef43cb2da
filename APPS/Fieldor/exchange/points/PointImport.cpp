#include "APPS/Fieldor/exchange/points/PointImport.h"

#include <QHash>

#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/exchange/points/PointLetters.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {
namespace {

using platform::ReadError;

// Reads the fields of one line.
class LineReader {
public:
    LineReader(const PointLayout& layout, int line) : fLayout(layout) { fPoint.line = line; }

    std::expected<PointLine, ReadError> Read(const QString& text) {
        const QStringView separators = fLayout.mark == platform::DecimalMark::Comma ? u"\t :;|" : u"\t ,:;|";
        platform::Tokenizer fields(text);
        for (qsizetype i = 0; i < fLayout.columns.size(); ++i) {
            const QString field = fields.NextToken(separators);
            if (field.isEmpty()) continue;
            if (!Take(fLayout.columns[i], field)) return Wrong(i, field);
            fGiven += fLayout.columns[i];
        }
        for (const auto& [one, other] : {std::pair(u'x', u'y'), std::pair(u'y', u'x')})
            if (fGiven.contains(one) && !fGiven.contains(other) && fLayout.columns.contains(other))
                return Wrong(fLayout.columns.indexOf(other), {});
        if (fPoint.point.Nr.isEmpty()) fPoint.point.Nr = QString::number(fPoint.line);
        return std::move(fPoint);
    }

private:
    std::unexpected<ReadError> Wrong(qsizetype column, const QString& field) const {
        return std::unexpected(
            ReadError{QStringLiteral("Błędny format liczby [%1]").arg(field), fPoint.line, int(column) + 1});
    }

    // False: the field can't be read as what the letter asks.
    bool Take(QChar letter, const QString& field) {
        Punkt& point = fPoint.point;
        switch (letter.unicode()) {
            case u'*':
                return true;
            case u'n':
                point.Nr = field.right(kKeySize);
                return !field.contains(u',');  // no number of a point holds one
            case u'x':
                return TakeCoordinate(point.X, field);
            case u'y':
                return TakeCoordinate(point.Y, field);
            case u'h':
                return TakeCoordinate(point.H, field);
            case u'k':
                point.kod = field.left(kCodeSize);
                return true;
            case u't': {
                const auto type = platform::ReadInt(field);
                point.typ = type.value_or(0);
                return type.has_value();
            }
            default:
                return TakeOther(*FindPointLetter(letter), field);
        }
    }

    bool TakeCoordinate(double& target, const QString& field) {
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
    QString fGiven;  // letters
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

}  // namespace

PointFile ReadPointFile(platform::TextReader& file, const PointLayout& layout) {
    PointFile read;
    while (!file.AtEnd()) {
        const int line = file.LineNumber();
        const QString text = file.ReadLine();
        if (text.size() < 2 || text.trimmed().isEmpty()) continue;
        if (auto point = LineReader(layout, line).Read(text))
            read.points.push_back(std::move(*point));
        else
            read.errors.push_back(point.error());
    }
    return read;
}

StoredPoints StorePoints(Points& points, const std::vector<PointLine>& lines) {
    StoredPoints stored;
    QHash<QString, int> lineOf;  // by the number of its point
    for (const PointLine& line : lines) {
        const QString why = Store(points, line);
        if (!why.isEmpty()) {
            stored.remarks.push_back({why, line.line});
            continue;
        }
        ++stored.count;
        if (!line.hasCoordinates) continue;
        int& before = lineOf[points.LastSavedPktNr];
        if (before)
            stored.remarks.push_back(
                {QStringLiteral("punkt %1 jest też w linii %2").arg(points.LastSavedPktNr, QString::number(before)),
                 line.line});
        before = line.line;
    }
    return stored;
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
