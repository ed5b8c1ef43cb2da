#include "APPS/Fieldor/exchange/points/RegisterPoints.h"

#include <QHash>
#include <cmath>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {
namespace {

using platform::DecimalMark;
using platform::ReadError;
using platform::TextReader;
using platform::XmlNode;

QString NumberError(const QString& text) { return QStringLiteral("Błędny format liczby [%1]").arg(text); }

// Collects the points of a file. What is wrong with one field of a point costs only this field.
class Collector {
public:
    PointFile File;

    void Begin(int line) {
        fPoint = {.line = line};
        fHasX = fHasY = false;
    }
    PointLine& Point() { return fPoint; }
    void End() {
        if (fPoint.point.Nr.isEmpty())
            Wrong(QStringLiteral("punkt bez numeru"));
        else if (!fDamaged && fHasX != fHasY)
            Wrong(QStringLiteral("punkt %1 ma tylko jedną ze współrzędnych X, Y").arg(fPoint.point.Nr));
        else if (!fDamaged)
            File.points.push_back(std::move(fPoint));
        fDamaged = false;
    }

    void Coordinate(double Punkt::*which, const QString& text) {
        const QString digits = DelSpacesTabs(text);
        if (digits.isEmpty()) return;
        const auto number = platform::ReadNumber(digits, DecimalMark::Either);
        if (number) {
            fPoint.point.*which = *number;
            fPoint.hasCoordinates = true;
            fHasX |= which == &Punkt::X;
            fHasY |= which == &Punkt::Y;
        } else {
            Wrong(NumberError(text));
            fDamaged = true;
        }
    }

    void Attribute(const char* column, const QString& text, bool isNumber) {
        if (text.isEmpty()) return;
        if (isNumber && !platform::ReadInt(text)) return Wrong(NumberError(text));
        fPoint.others.emplace_back(column, text);
    }

    void Wrong(const QString& what) { File.errors.push_back({what, fPoint.line}); }

private:
    PointLine fPoint;
    bool fDamaged = false, fHasX = false, fHasY = false;
};

bool IsNumber(QByteArrayView column) {
    return column == "ZRD" || column == "BPP" || column == "STB" || column == "RZG";
}

QString PointNumber(QString identifier, Identifiers identifiers) {
    if (identifier.startsWith(u"D.")) identifier.remove(0, 2);
    if (identifier.size() >= kKeySize) identifier.remove(0, identifier.indexOf(u'.') + 1);
    if (identifiers == Identifiers::Short) identifier = AfterLastDot(identifier);
    return StripSpaces(identifier);
}

// A point object may have its number among its attributes.
QString TangoNumberOf(const QStringList& lines, int object) {
    for (int i = object + 1; i < lines.size() && !lines[i].startsWith(u"A,"); ++i) {
        if (!lines[i].startsWith(u"C,NRI=") && !lines[i].startsWith(u"C,_number=")) continue;
        if (const QString number = StripSpaces(lines[i].section(u'=', 1)); !number.isEmpty()) return number;
    }
    return {};
}

}  // namespace

PointFile ReadTangoPoints(TextReader& file) {
    Collector points;
    QStringList lines;
    while (!file.AtEnd()) lines << file.ReadLine();
    bool isInOutline = false, isInSymbol = false;  // of a line or an area; of a point object
    QString objectNumber;                          // of its first coordinates: others are of a former system
    for (int i = 0; i < lines.size(); ++i) {
        points.Begin(i + 1);
        const QStringList fields = lines[i].split(u',');
        if (fields[0] == u"A") {
            const QString kind = fields.value(2).trimmed();
            isInOutline = kind == u"2" || kind == u"3";
            isInSymbol = kind == u"1";
            objectNumber = TangoNumberOf(lines, i);
        }
        if (!fields[0].startsWith(u'B', Qt::CaseInsensitive)) continue;
        const QString number = StripSpaces(fields.value(1)), ofObject = std::exchange(objectNumber, {});
        if (number.isEmpty() && isInOutline) continue;  // a mere vertex: a number that follows is its object's
        points.Point().point.Nr = number.isEmpty() ? ofObject : number;
        if (points.Point().point.Nr.isEmpty() && isInSymbol) continue;  // drawn, but not surveyed
        points.Coordinate(&Punkt::X, fields.value(2));
        points.Coordinate(&Punkt::Y, fields.value(3));
        points.Coordinate(&Punkt::H, fields.value(4));
        points.End();
    }
    return std::move(points.File);
}

PointFile ReadOdgikWarsawPoints(TextReader& file) {
    Collector points;
    bool isCatalogue = false;  // as it goes to the office: with a header, and the height and code if there are any
    while (!file.AtEnd()) {
        points.Begin(file.LineNumber());
        const QStringList fields = file.ReadLine().simplified().split(u' ');
        isCatalogue |= fields[0].startsWith(u';');
        if (fields[0].isEmpty() || fields[0].startsWith(u';')) continue;
        points.Point().point.Nr = fields[0];
        points.Coordinate(&Punkt::X, fields.value(1));
        points.Coordinate(&Punkt::Y, fields.value(2));
        const QString height = fields.value(3);
        const bool hasHeight = platform::ReadNumber(height, DecimalMark::Either) && !platform::ReadInt(height);
        if (isCatalogue || hasHeight) {
            if (hasHeight) points.Coordinate(&Punkt::H, height);
            points.Point().point.kod = fields.mid(hasHeight ? 4 : 3).join(u' ').left(kCodeSize);
            points.End();
            continue;
        }
        const QString type = fields.value(3) + fields.value(4) + fields.value(5);
        if (const auto number = platform::ReadInt(type))
            points.Point().point.typ = *number;
        else if (!type.isEmpty())
            points.Wrong(NumberError(type));
        points.End();
    }
    return std::move(points.File);
}

// --- attributes of EWMAPA

namespace {

// What the first name in a header line means; nullptr: the column isn't read.
const char* ColumnOf(const QString& header) {
    constexpr std::pair<const char*, const char*> kColumns[] = {
        {"NumerPkt", "Nr"}, {"NrDot", "Nr2"}, {"Oznaczenie", "Nr2"}, {"KodStab", "STB"}, {"Zrodlo", "ZRD"},
        {"BladPol", "BPP"}, {"RZG", "RZG"},   {"STB", "STB"},        {"ZRD", "ZRD"},     {"BPP", "BPP"},
        {"SPD", "ZRD"},     {"ISD", "BPP"},   {"Info", "COMMENT"}};
    for (const auto& [name, column] : kColumns)
        if (header.contains(QLatin1String(name))) return column;
    return nullptr;
}

// Between quotes a comma belongs to the value.
QStringList ValuesOf(const QString& line) {
    QStringList values;
    bool quoted = false;
    for (const QString& part : line.split(u',')) {
        if (quoted)
            values.last() += u',' + part;
        else
            values << part;
        const QString value = values.last().trimmed();
        quoted = value.startsWith(u'"') && (value.size() == 1 || !value.endsWith(u'"'));
    }
    return values;
}

}  // namespace

PointFile ReadEwmapaAttributes(TextReader& file) {
    std::vector<const char*> columns;
    while (!file.AtEnd()) {
        const QString header = file.ReadLine().trimmed();
        if (header == u"****" || header == u"**") break;
        columns.push_back(ColumnOf(header));
    }
    Collector points;
    while (!file.AtEnd()) {
        points.Begin(file.LineNumber());
        const QString line = file.ReadLine().trimmed();
        if (line.isEmpty()) continue;
        const QStringList values = ValuesOf(line);
        for (size_t i = 0; i < columns.size() && i < size_t(values.size()); ++i) {
            if (!columns[i] || values[qsizetype(i)].contains(QLatin1String("<<"))) continue;
            const QString value = QString(values[qsizetype(i)]).remove(u'"').trimmed();
            if (qstrcmp(columns[i], "Nr") == 0)
                points.Point().point.Nr = StripSpaces(value);
            else
                points.Attribute(columns[i], value, IsNumber(columns[i]));
        }
        points.End();
    }
    return std::move(points.File);
}

// --- SWDE

namespace {

class SwdeReader {
public:
    explicit SwdeReader(Identifiers identifiers) : fIdentifiers(identifiers) {}

    PointFile Read(TextReader& file) {
        std::vector<std::pair<int, QString>> lines;
        while (!file.AtEnd()) {
            const int number = file.LineNumber();
            lines.emplace_back(number, file.ReadLine().trimmed());
        }
        // Points may name documents that come after them.
        for (const auto& [number, line] : lines) ReadDocument(line);
        for (const auto& [number, line] : lines) ReadPoint(number, line);
        if (fInside) fPoints.Wrong(QStringLiteral("plik urywa się w środku punktu"));
        return std::move(fPoints.File);
    }

private:
    // Counted from 1.
    static QString Field(const QString& line, int number) {
        return line.section(u',', number - 1, number - 1).section(u';', 0, 0).trimmed();
    }

    void ReadDocument(const QString& line) {
        if (line.startsWith(u"RD,") && line.contains(u"G5DOK")) fDocument = Field(line, 4);
        if (line.contains(u"D,G5SYG") && !fDocument.isEmpty()) fSignatures.insert(fDocument, Field(line, 4));
    }

    void ReadPoint(int number, const QString& line) {
        if (line.startsWith(u"RP,")) {
            fPoints.Begin(number);
            fIdentifier.clear();
            fInside = true;
        }
        if (!fInside) return;
        if (line.startsWith(u"X;") || line.startsWith(u"XC,")) return EndPoint();
        if (line.startsWith(u"P,G,")) {
            fPoints.Coordinate(&Punkt::X, Field(line, 3));
            fPoints.Coordinate(&Punkt::Y, Field(line, 4));
            fPoints.Coordinate(&Punkt::H, Field(line, 5));
        } else if (line.startsWith(u"D,G5NRP,")) {
            fPoints.Point().point.Nr = PointNumber(Field(line, 4), fIdentifiers);
        } else if (line.startsWith(u"D,G5OZR,")) {
            fIdentifier = PointNumber(Field(line, 4), fIdentifiers);
        } else if (line.contains(u",G5RKRG,")) {
            fPoints.Attribute("Operat", fSignatures.value(Field(line, 4)), false);
        }
        for (const char* column : {"BPP", "ZRD", "STB", "RZG"})
            if (line.startsWith(QLatin1String("D,G5") + QLatin1String(column) + u','))
                fPoints.Attribute(column, Field(line, 4), true);
    }

    void EndPoint() {
        fInside = false;
        QString& nr = fPoints.Point().point.Nr;
        if (nr.isEmpty()) nr = fIdentifier;
        fPoints.End();
    }

    const Identifiers fIdentifiers;
    Collector fPoints;
    QHash<QString, QString> fSignatures;  // of documents
    QString fDocument, fIdentifier;
    bool fInside = false;
};

}  // namespace

PointFile ReadSwdePoints(TextReader& file, Identifiers identifiers) { return SwdeReader(identifiers).Read(file); }

// --- GML

namespace {

// In the system 2000, where the easting begins with its zone.
bool IsEastFirst(const PointLine& line) {
    const auto isNorth = [](double v) { return v > 5.4e6 && v < 6.1e6; };
    const auto isEast = [](double v) { return v > 5e6 && v < 9e6 && std::abs(std::fmod(v, 1e6) - 5e5) < 1.3e5; };
    const auto& [X, Y] = std::pair(line.point.X, line.point.Y);
    return isEast(X) && isNorth(Y) && !(isNorth(X) && isEast(Y));
}

}  // namespace

std::expected<PointFile, ReadError> ReadGmlBoundaryPoints(const XmlNode& document, Identifiers identifiers) {
    // Later ones hold when a point has both.
    constexpr std::pair<const char16_t*, const char*> kAttributes[] = {{u"egb:zrodloDanychZRD", "ZRD"},
                                                                       {u"egb:sposobPozyskania", "ZRD"},
                                                                       {u"egb:bladPolozeniaWzgledemOsnowy", "BPP"},
                                                                       {u"egb:spelnienieWarunkowDokl", "BPP"},
                                                                       {u"egb:kodStabilizacji", "STB"},
                                                                       {u"egb:rodzajStabilizacji", "STB"},
                                                                       {u"egb:kodRzeduGranicy", "RZG"},
                                                                       {u"egb:oznWMaterialeZrodlowym", "Nr2"},
                                                                       {u"egb:dodatkoweInformacje", "COMMENT"},
                                                                       {u"egb:numerOperatuTechnicznego", "Operat"}};
    if (document.name != u"gml:FeatureCollection" && document.name != u"gmgml:FeatureCollection")
        return std::unexpected(ReadError{QStringLiteral("to nie jest zbiór obiektów GML")});
    Collector points;
    int number = 0;
    for (const XmlNode* member : document.Children(u"gml:featureMember")) {
        const auto feature = std::ranges::find_if(member->children, [](const XmlNode& child) {
            return child.name.section(u':', -1) == u"EGB_PunktGraniczny";
        });
        if (feature == member->children.end()) continue;
        const auto text = [&](const char16_t* element) {
            const XmlNode* found = feature->Find(element);
            return found ? found->text.simplified() : QString();  // a line break would end its line in a file
        };
        points.Begin(++number);
        points.Point().point.Nr = PointNumber(text(u"egb:idPunktu"), identifiers);
        const QStringList position = text(u"gml:pos").simplified().split(u' ');
        points.Coordinate(&Punkt::X, position.value(0));
        points.Coordinate(&Punkt::Y, position.value(1));
        for (const auto& [element, column] : kAttributes) points.Attribute(column, text(element), IsNumber(column));
        points.End();
    }
    PointFile& file = points.File;
    if (std::ranges::any_of(file.points, IsEastFirst))
        for (PointLine& line : file.points) std::swap(line.point.X, line.point.Y);
    return std::move(file);
}

}  // namespace fieldor
