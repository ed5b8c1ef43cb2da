#include "APPS/Morvel/frames/FrameProject.h"

#include <QLocale>
#include <QRegularExpression>
#include <cmath>

#include "APPS/Morvel/strokes/tools/Symbols.h"
#include "COMMON/CAD/bridge/HostPoints.h"
#include "COMMON/CAD/exchange/TextsAndBlocks.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/text/Fields.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace morvel::frames {
namespace {

double OwnOr(const QStringList& row, int column, double standard) {
    const double own = NumberIn(row, column);
    return own != 0 ? own : standard;
}

bool ReadEmblem(const QString& name, TFrameSheet& sheet) {
    if (name.startsWith(u'"')) return false;
    const gis::MapSheet named = gis::ParseMapSheetName(name);
    if (named.Scale == 0) return false;
    sheet = {.X = named.X, .Y = named.Y, .H = named.DX, .W = named.DY, .Scale = named.Scale, .FromEmblem = true};
    sheet.Emblem = name;
    return true;
}

bool ReadCorner(const FrameProject& project, const QStringList& row, TFrameSheet& sheet) {
    using C = SheetColumn;
    if (row.value(C::X).trimmed().isEmpty() || row.value(C::Y).trimmed().isEmpty()) return false;
    const double scale = std::nearbyint(OwnOr(row, C::Scale, project.Scale));
    if (scale < 1 || scale > 1e8) throw std::runtime_error("Nieprawidłowa skala arkusza.");
    sheet = {.X = NumberIn(row, C::X), .Y = NumberIn(row, C::Y), .Scale = int(scale)};
    sheet.H = sheet.Metres(OwnOr(row, C::Height, project.Height));
    sheet.W = sheet.Metres(OwnOr(row, C::Width, project.Width));
    sheet.Name = row.value(C::Name).remove(u'"');
    return true;
}

void FillConstant(QString& text, QString constant) {
    const qsizetype sign = constant.indexOf(u'=');
    if (sign <= 0) return;
    const QStringList fields = misc::SplitFields(constant.replace(sign, 1, u'|'), misc::KeepBlanks);
    if (!fields.isEmpty()) text.replace(u'$' + fields[0], fields.value(1));
}

// What can't be read is not a number, and so is all that is computed from it.
class TFatExpression {
public:
    explicit TFatExpression(QString text) : fText(text.remove(u' ')) {}

    double Value() {
        const double value = Sum();
        return fAt == fText.size() ? value : NAN;
    }

private:
    bool Takes(char16_t sign) { return fAt < fText.size() && fText[fAt] == sign && ++fAt; }

    double Sum() {
        for (double value = Product();;)
            if (Takes(u'+'))
                value += Product();
            else if (Takes(u'-'))
                value -= Product();
            else
                return value;
    }

    double Product() {
        for (double value = Factor();;)
            if (Takes(u'*'))
                value *= Factor();
            else if (Takes(u'/'))
                value /= Factor();
            else
                return value;
    }

    double Factor() {
        if (Takes(u'-')) return -Factor();
        if (Takes(u'+')) return Factor();
        if (Takes(u'(')) {
            const double value = Sum();
            return Takes(u')') ? value : NAN;
        }
        static const QRegularExpression kNumber(uR"(\G(\d+\.?\d*|\.\d+)([eE][-+]?\d+)?)"_s);
        const QString number = kNumber.match(fText, fAt).captured();
        fAt += number.size();
        return number.isEmpty() ? NAN : number.toDouble();
    }

    const QString fText;
    qsizetype fAt = 0;
};

// A line of a form: a keyword, a rectangle and more fields.
struct FormLine {
    explicit FormLine(const QString& line) : fields(misc::SplitFields(line, 0)) {}

    QString Field(int fromOne) const { return fields.value(fromOne - 1); }
    double Number(int fromOne) const { return NumberIn(fields, fromOne - 1); }
    double MapArea() const { return Field(1) == u"POLE_ROBOCZE" ? (x2 - x1) * (y2 - y1) : 0; }
    QString Color(int fromOne) const {
        constexpr int kColors[] = {0, 0, 0, 4, 3, 2, 9, 1};
        const double code = std::nearbyint(Number(fromOne));
        return QString::number(code >= 0 && code < std::size(kColors) ? kColors[int(code)] : 0);
    }

    const QStringList fields;
    double x1 = Number(2), y1 = Number(3), x2 = Number(4), y2 = Number(5);
};

QString Tenths(double millimetres) { return misc::FloatToStrFixedInv(millimetres, 1); }
QString WeightOfPen(double millimetres) { return QString::number(cad::PenWidthToWeight(millimetres)); }

QStringList LineRow(double x1, double y1, double x2, double y2, const Pen& pen) {
    return {Tenths(x1), Tenths(y1), Tenths(x2), Tenths(y2), pen.Layer, pen.Weight, pen.Color, pen.Style};
}

QStringList TextRow(const FormLine& f) {
    static const QStringList kAnchors{"LD", "LG", "SG", "LS", "SS", "PS", "LD", "SD", "PD"};  // by their codes
    const QString anchor = kAnchors.value(f.Field(6).toInt(), u"LD"_s);
    const QString text = f.fields.mid(9).join(u' ');
    const double height = f.Number(9);
    using C = TextColumn;
    QStringList row(C::Count);
    row[C::Text] = text.isEmpty() ? u"XXXX"_s : text;
    row[C::X] = Tenths(anchor[1] == u'D' ? f.x1 : anchor[1] == u'G' ? f.x2 : (f.x1 + f.x2) / 2);
    row[C::Y] = Tenths(anchor[0] == u'L' ? f.y1 : anchor[0] == u'P' ? f.y2 : (f.y1 + f.y2) / 2);
    row[C::Corner] = u"LD"_s;
    row[C::Height] = f.Field(9);
    row[C::Width] = Tenths(height * 0.73);
    row[C::Alignment] = anchor;
    row[C::Weight] = WeightOfPen(height * 0.1);
    row[C::Color] = f.Color(7);
    return row;
}

}  // namespace

double NumberIn(const QStringList& row, int column) { return misc::StrToFloatLoose(row.value(column)); }

std::optional<TFrameSheet> ReadSheet(const FrameProject& project, const QStringList& row) {
    using C = SheetColumn;
    TFrameSheet sheet;
    if (!ReadEmblem(row.value(C::Name), sheet) && !ReadCorner(project, row, sheet)) return {};
    sheet.MarginBottom = sheet.Metres(OwnOr(row, C::Bottom, project.Bottom));
    sheet.MarginLeft = sheet.Metres(OwnOr(row, C::Left, project.Left));
    sheet.MarginTop = sheet.Metres(OwnOr(row, C::Top, project.Top));
    sheet.MarginRight = sheet.Metres(OwnOr(row, C::Right, project.Right));
    sheet.Constants = row.value(C::Constants).split(u';');
    return sheet;
}

Strokes CrossMarks(const TFrameSheet& sheet) {
    constexpr double kReach = 1e-3;
    const double step = sheet.Metres(100), arm = step / 20;
    const double north = sheet.X + sheet.H, east = sheet.Y + sheet.W;
    const auto first = [&](double from) { return std::ceil((from - kReach) / step) * step; };
    const auto isInside = [&](double X, double Y) {
        return X > sheet.X + kReach && X < north - kReach && Y > sheet.Y + kReach && Y < east - kReach;
    };
    Strokes marks;
    for (double X = first(sheet.X); X < north + kReach; X += step)
        for (double Y = first(sheet.Y); Y < east + kReach; Y += step)
            for (const auto& [dX, dY] : {std::pair(-arm, 0.0), {arm, 0.0}, {0.0, -arm}, {0.0, arm}})
                if (isInside(X + dX, Y + dY)) marks.push_back({cad::HostPoint(X, Y), cad::HostPoint(X + dX, Y + dY)});
    return marks;
}

QString FillPlaceholders(QString text, const TFrameSheet& sheet, const QStringList& constants, const QString& system,
                         QDate today) {
    const QString south = CoordinateLabel(sheet.X), north = CoordinateLabel(sheet.X + sheet.H);
    const QString west = CoordinateLabel(sheet.Y), east = CoordinateLabel(sheet.Y + sheet.W);
    const std::pair<QString, QString> placeholders[] = {
        {"$SKALA", QString::number(sheet.Scale)},
        {"$LDX", south},
        {"$PDX", south},
        {"$LGX", north},
        {"$PGX", north},
        {"$LDY", west},
        {"$LGY", west},
        {"$PDY", east},
        {"$PGY", east},
        {"$NRSEKCJI", sheet.Emblem},
        {"$NAZWA", sheet.Name},
        {"$UKŁAD", system},
        {"$DATA", today.toString(u"dd.MM.yyyy")},
        {"$MCS", QLocale(QLocale::Polish).standaloneMonthName(today.month())},
        {"$MC", today.toString(u"MM")},
        {"$ROK", today.toString(u"yyyy")},
    };
    for (const auto& [placeholder, value] : placeholders) text.replace(placeholder, value);
    for (const QString& constant : constants + sheet.Constants) FillConstant(text, constant);
    return text.contains(u"$del") || text.trimmed().isEmpty() ? QString() : text;
}

std::optional<double> EvaluateExpression(const QString& expression) {
    constexpr int kLongest = 1000;  // keeps the nesting within the stack
    const double value = expression.size() > kLongest ? NAN : TFatExpression(expression).Value();
    return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

std::optional<FormArea> LargestFormArea(const QStringList& form) {
    std::optional<FormArea> largest;
    for (const QString& line : form)
        if (const FormLine f(line); f.MapArea() > (largest ? largest->Height * largest->Width : 0))
            largest = {f.x1, f.y1, f.x2 - f.x1, f.y2 - f.y1};
    return largest;
}

FormRows ReadFormRows(const QStringList& form, double bottomMargin, double leftMargin) {
    FormRows rows;
    for (const QString& line : form) {
        FormLine f(line);
        for (double* x : {&f.x1, &f.x2}) *x -= bottomMargin;
        for (double* y : {&f.y1, &f.y2}) *y -= leftMargin;
        if (f.MapArea() > 0) {
            const Pen thin{.Weight = u"0"_s};
            rows.Lines.insert(rows.Lines.end(),
                              {LineRow(f.x1, f.y1, f.x2, f.y1, thin), LineRow(f.x1, f.y2, f.x2, f.y2, thin),
                               LineRow(f.x1, f.y1, f.x1, f.y2, thin), LineRow(f.x2, f.y1, f.x2, f.y2, thin)});
        } else if (f.Field(1) == u"LINIA") {
            rows.Lines.push_back(
                LineRow(f.x1, f.y1, f.x2, f.y2, {{}, WeightOfPen(f.Number(8)), f.Color(6), f.Field(7)}));
        } else if (f.Field(1) == u"TEKST") {
            rows.Texts.push_back(TextRow(f));
        }
    }
    return rows;
}

}  // namespace morvel::frames
