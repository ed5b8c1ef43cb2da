#include "APPS/Fieldor/network/observations/files/ObservationFiles.h"

#include <QHash>
#include <QRegularExpression>
#include <cmath>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"
#include "APPS/Fieldor/geodesy/ConvertCoords.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::ReadError;
using platform::TextReader;

constexpr double kVectorError = 0.05, kRoverError = 0.01;  // metres, where a file tells none

std::optional<double> NumberIn(QStringView text) { return platform::ReadNumber(text, platform::DecimalMark::Either); }

QStringList LinesOf(TextReader& file) {
    QStringList lines;
    while (!file.AtEnd()) lines << file.ReadLine();
    return lines;
}

// A line of a text file, whose values are remarked upon when they are no numbers.
struct TextLine {
    QStringList fields;
    int number;
    std::vector<ReadError>& remarks;

    QString operator[](int field) const { return fields.value(field); }
    std::optional<double> Value(int field) const {
        const auto value = NumberIn(fields.value(field));
        if (!value) remarks.push_back({u"Błędny format liczby [%1]"_s.arg(fields.value(field)), number, field + 1});
        return value;
    }
    double Error(int field, double otherwise) const {
        const double own = NumberIn(fields.value(field)).value_or(0);
        return own != 0 ? own : otherwise;
    }
};

ObservationFile ReadLines(TextReader& file, ObservationRow (*read)(const TextLine&)) {
    ObservationFile found;
    for (int number = 1; !file.AtEnd(); ++number)
        if (const QString line = file.ReadLine().simplified(); !line.isEmpty())
            found.rows.push_back(read({line.split(u' '), number, found.remarks}));
    return found;
}

ObservationRow Vector(const Punkt& base, const QString& rover, double X, double Y, double error) {
    return {.Nr = base.Nr, .Nr1 = rover, .F1 = X - base.X, .F2 = Y - base.Y, .X = error, .Y = error};
}

}  // namespace

void RefuseUnfitNumbers(ObservationFile& file) {
    for (Punkt& point : file.points) TakeCodeOff(point.Nr, point.kod);
    QStringList refused;
    const auto isUnfit = [&](const QString& nr) {
        if (nr.isEmpty() || HoldsCode(nr) || WhatIsWrongWithNumber(nr).isEmpty()) return false;
        if (!refused.contains(nr)) refused << nr;
        return true;
    };
    std::erase_if(file.rows,
                  [&](const ObservationRow& row) { return isUnfit(row.Nr) || isUnfit(row.Nr1) || isUnfit(row.Nr2); });
    std::erase_if(file.points, [&](const Punkt& point) { return isUnfit(point.Nr); });
    for (const QString& nr : refused)
        file.remarks.push_back({u"punkt %1: %2, jego dane pominięto"_s.arg(nr, WhatIsWrongWithNumber(nr))});
}

ObservationFile ReadHeightDiffText(TextReader& file) {
    constexpr int kShortestLine = 10;
    ObservationFile found;
    for (int number = 1; !file.AtEnd(); ++number) {
        const QString text = file.ReadLine();
        if (text.size() < kShortestLine || text.trimmed().isEmpty()) continue;
        const TextLine line{text.simplified().split(u' '), number, found.remarks};
        const auto length = line.Value(2), dH = line.Value(3);
        if (!length || !dH) {
            found.error = std::exchange(found.remarks, {}).front();
            break;
        }
        found.rows.push_back({.Nr = line[0], .Nr1 = line[1], .F3 = dH, .H = *length / 1000});
    }
    return found;
}

ObservationFile ReadAngleText(TextReader& file) {
    return ReadLines(file, [](const TextLine& line) {
        return ObservationRow{.Nr = line[1], .Nr1 = line[0], .Nr2 = line[2], .F1 = line.Value(3)};
    });
}

ObservationFile ReadSideText(TextReader& file) {
    return ReadLines(
        file, [](const TextLine& line) { return ObservationRow{.Nr = line[0], .Nr1 = line[1], .F2 = line.Value(2)}; });
}

ObservationFile ReadVectorText(TextReader& file) {
    return ReadLines(file, [](const TextLine& line) {
        const double mx = line.Error(4, kVectorError);
        return ObservationRow{
            .Nr = line[0], .Nr1 = line[1], .F1 = line.Value(2), .F2 = line.Value(3), .X = mx, .Y = line.Error(5, mx)};
    });
}

// --- RW5: fields between commas, each behind two letters

namespace {

QString Rw5Name(const QStringList& fields) { return fields.value(1).trimmed().mid(2); }
std::optional<double> Rw5Number(const QStringList& fields, int i) { return NumberIn(fields.value(i).trimmed().mid(2)); }
bool IsBase(const QString& code) { return code == u"BP" || code == u"EP"; }

std::optional<int> MeridianIn(const QString& line) {
    const QString mark = u"POLAND/2000/zone"_s;
    const qsizetype at = line.indexOf(mark);
    const auto meridian = at < 0 ? std::nullopt : platform::ReadInt(line.mid(at + mark.size() + 1, 5));
    return meridian == 15 || meridian == 18 || meridian == 21 || meridian == 24 ? meridian : std::nullopt;
}

std::expected<Punkt, QString> Rw5Base(const QStringList& fields, int meridian) {
    const auto latitude = Rw5Number(fields, 2), longitude = Rw5Number(fields, 3);
    if (!latitude || !longitude) return std::unexpected(u"baza %1 nie ma współrzędnych"_s.arg(Rw5Name(fields)));
    const auto plane =
        ConvertCoords(CoordSystem::Blh84, CoordSystem::Uklad2000,
                      {*latitude, *longitude, Rw5Number(fields, 4).value_or(0)}, {.Meridian2000 = double(meridian)});
    if (!plane) return std::unexpected(plane.error());
    return Punkt{Rw5Name(fields), plane->X, plane->Y, plane->H};
}

QHash<QString, Punkt> ReadRw5Bases(const QStringList& lines, ObservationFile& found) {
    QHash<QString, Punkt> bases;
    int meridian = 0, number = 0;
    for (const QString& line : lines) {
        ++number;
        meridian = MeridianIn(line).value_or(meridian);
        const QStringList fields = line.split(u',');
        if (!IsBase(fields[0])) continue;
        const auto base = Rw5Base(fields, meridian);
        if (!base) {
            found.remarks.push_back({base.error(), number});
            continue;
        }
        found.points.push_back(*base);
        if (!bases.contains(base->Nr)) bases[base->Nr] = *base;
    }
    return bases;
}

double Rw5Error(const QString& line) {
    static const QRegularExpression separators(u"[ ,]+"_s), prefix(u"^V[XYZ]"_s);
    double variance = 0;
    for (QString term : line.split(separators).mid(1, 3)) variance += NumberIn(term.remove(prefix)).value_or(0);
    return variance > 0 ? 0.1 * std::sqrt(variance) : kRoverError;
}

}  // namespace

ObservationFile ReadRw5Vectors(TextReader& file) {
    ObservationFile found;
    const QStringList lines = LinesOf(file);
    const QHash<QString, Punkt> bases = ReadRw5Bases(lines, found);
    QString base;
    bool added = false;  // a row, for the last point measured
    int number = 0;
    for (const QString& line : lines) {
        ++number;
        const QStringList fields = line.split(u',');
        const QString code = fields[0].trimmed().section(u' ', 0, 0);
        if (IsBase(code)) base = Rw5Name(fields);
        if (code == u"G2" && added) found.rows.back().X = found.rows.back().Y = Rw5Error(line);
        if (code != u"GS" && code != u"--GS") continue;
        const auto north = Rw5Number(fields, 2), east = Rw5Number(fields, 3);
        if (!north || !east) found.remarks.push_back({u"punkt %1 nie ma współrzędnych"_s.arg(Rw5Name(fields)), number});
        added = north && east && bases.contains(base);
        if (added) found.rows.push_back(Vector(bases[base], Rw5Name(fields), *north, *east, kRoverError));
    }
    return found;
}

// --- JobXML: a tag on each line

namespace {

struct XmlPoint {
    QString nr, base;
    std::optional<double> north, east;
    bool isDeleted = false;

    void Read(const QString& line) {
        if (HasXmlTagValue(line, u"Name")) nr = XmlName(GetXmlTagValue(line, u"Name"));
        if (HasXmlTagValue(line, u"RTK_Base")) base = XmlName(GetXmlTagValue(line, u"RTK_Base"));
        if (HasXmlTagValue(line, u"North")) north = NumberIn(GetXmlTagValue(line, u"North"));
        if (HasXmlTagValue(line, u"East")) east = NumberIn(GetXmlTagValue(line, u"East"));
        isDeleted |= GetXmlTagValue(line, u"Deleted") == u"true";
    }
};

// Of each number the first.
QHash<QString, Punkt> ReadXmlPoints(const QStringList& lines, std::vector<Punkt>& inOrder) {
    QHash<QString, Punkt> points;
    std::optional<XmlPoint> open;
    for (const QString& line : lines) {
        if (line.contains(u"<Point>") || line.contains(u"<PointRecord ")) open.emplace();
        if (!open) continue;
        open->Read(line);
        if (!line.contains(u"</Point>") && !line.contains(u"</PointRecord ")) continue;
        const XmlPoint point = *std::exchange(open, {});
        if (point.nr.isEmpty() || !point.north || !point.east || points.contains(point.nr)) continue;
        inOrder.push_back(points[point.nr] = {point.nr, *point.north, *point.east});
    }
    return points;
}

}  // namespace

ObservationFile ReadJobXmlVectors(TextReader& file) {
    ObservationFile found;
    const QStringList lines = LinesOf(file);
    const QHash<QString, Punkt> points = ReadXmlPoints(lines, found.points);
    std::pair<QStringView, double> variances[] = {{u"VCVxx", 0}, {u"VCVyy", 0}, {u"VCVzz", 0}};  // hold until replaced
    XmlPoint rover;
    for (const QString& line : lines) {
        if (line.contains(u"<PointRecord")) rover = {};
        rover.Read(line);
        double sum = 0;
        for (auto& [tag, variance] : variances)
            sum += variance = NumberIn(GetXmlTagValue(line, tag)).value_or(variance);
        if (!line.contains(u"</PointRecord") || rover.base.isEmpty() || rover.nr.isEmpty() || rover.isDeleted) continue;
        if (points.contains(rover.base) && rover.north && rover.east)
            found.rows.push_back(Vector(points[rover.base], rover.nr, *rover.north, *rover.east,
                                        sum > 0 ? std::sqrt(sum) : kVectorError));
        else
            found.rows.push_back({.Nr = rover.base, .Nr1 = rover.nr});
    }
    return found;
}

}  // namespace fieldor
