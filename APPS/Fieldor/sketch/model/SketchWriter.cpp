#include <QStringList>

#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/sketch/model/Letters.h"
#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/SketchFile.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

// The lines of one object, a value on each.
class Record {
public:
    QStringList Lines;

    explicit Record(int tag) { Int(tag); }
    void Int(qint64 value) { Lines << QString::number(value); }
    void Real(double value) { Lines << platform::FixedNumber(value, 4); }
    void Flag(bool value) { Lines << (value ? u"True"_s : u"False"_s); }
    void Text(const QString& text) { Lines << OneLine(text); }
    void Place(const T_Node& node) {
        Real(node.X), Real(node.Y);
        Int(node.LayerNumber), Int(node.Color);
    }
    // Older programs skip lines between objects that are no number.
    void Name(const T_Node& node) {
        if (!node.Name.isEmpty()) Text(u"Name "_s + node.Name);
    }
};

// The fourth decimal of the height tells whether the point has a circle.
double HeightAndType(const T_Free_Point& point) {
    const double height = platform::RoundAsShown(point.Height, 3);
    return point.Typ ? height + std::copysign(0.0001, height) : height;
}

Record Serialize(const T_Free_Point& point) {
    Record record(0);
    record.Text(point.Number);
    record.Real(HeightAndType(point));
    record.Text(point.Code);
    record.Place(point);
    return record;
}

void WriteExtras(Record& record, const T_Line& line) {
    if (line.BrushColor != 0) record.Text(u"Fill %1"_s.arg(line.BrushColor));
    record.Name(line);
    if (std::ranges::all_of(line.VertexList(), [](const T_Line_Point& v) { return v.h == 0; })) return;
    QStringList heights{u"Heights"_s};
    for (const T_Line_Point& v : line.VertexList()) heights << platform::FixedNumber(v.h, 4);
    record.Text(heights.join(u' '));
}

Record Serialize(const T_Line& line) {
    Record record(2);
    record.Int(line.LineCode);
    record.Real(line.Width);
    record.Real(line.ContourHeight);
    record.Int(qint64(line.VertexList().size()));
    for (const T_Line_Point& vertex : line.VertexList()) {
        record.Int(1);
        record.Real(vertex.x), record.Real(vertex.y);
    }
    record.Place(line);
    WriteExtras(record, line);
    return record;
}

Record Serialize(const T_Text& text) {
    Record record(4);
    record.Real(int(text.HideBackground));
    record.Real(text.Angle.Degrees());
    record.Text(text.Text);
    record.Text(text.Font.name);
    record.Int(text.Font.size);
    for (const bool style : {text.Font.bold, text.Font.italic, text.Font.underline, text.Font.strikeout})
        record.Flag(style);
    record.Place(text);
    record.Name(text);
    return record;
}

Record Serialize(const T_Arc& arc) {
    Record record(5);
    for (const double value : {arc.X1, arc.Y1, arc.X2, arc.Y2, arc.X3, arc.Y3, arc.X4, arc.Y4, arc.Width})
        record.Real(value);
    record.Int(arc.Code);
    record.Place(arc);
    return record;
}

QStringList Header(const T_Viewport& view) {
    QStringList lines{u"[PARAMETERS]"_s, QString::number(view.Scale())};
    for (const double value : {view.minxv, view.minyv, view.maxxv, view.maxyv})
        lines << platform::FixedNumber(value, 4);
    lines << u"[LAYERS]"_s;
    constexpr QStringView kLayers[] = {u"NUMERY_FD", u"OPISY_FD", u"RYSUNEK_FD"};
    for (int i = 0; i < 3; ++i)
        lines << u"[Layer]"_s << QString::number(i + 1) << kLayers[i].toString() << u"0"_s << u"0"_s << u"1.3000"_s;
    return lines << u"[SYMBOLS]"_s << u"[LINES]"_s << u"[OBJECTS]"_s;
}

}  // namespace

std::expected<void, QString> WriteSketchFile(const QString& FileName, const T_Object_List& ObjectList,
                                             const T_Viewport& Viewport) {
    QStringList lines = Header(Viewport);
    for (const auto& node : ObjectList) {
        if (!IsSound(*node))
            return std::unexpected(
                u"Błąd przy odczycie danych z pliku\nSzkic nie został zapisany: jeden z obiektów ma błędne współrzędne"_s);
        Visit(*node, [&](const auto& object) { lines << Serialize(object).Lines; });
    }
    if (const auto kept = BackupToBak(FileName); !kept)
        return std::unexpected(u"Nie mogę zachować poprzedniego pliku jako *.BAK\n"_s + kept.error());
    return platform::WriteFile(FileName, platform::EncodeFile(lines.join(u"\r\n"_s) + u"\r\n"_s));
}

}  // namespace fieldor
