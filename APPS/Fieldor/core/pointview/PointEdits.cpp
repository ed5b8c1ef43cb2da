#include "APPS/Fieldor/core/pointview/PointEdits.h"

#include <algorithm>

#include "APPS/Fieldor/core/pointview/PointView.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextReader.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {
namespace {

using platform::DataError;
using platform::Field;
using platform::Table;
using Answer = PointEdit::Answer;

double OrZero(const Field& field) { return field.Number().value_or(0); }

void Add(Field& field, const Answer& d) { field.Set(OrZero(field) + d.number); }

// What isn't known has nothing to be added to.
void AddToHeight(Field& h, const Answer& d) {
    if (OrZero(h) != 0) Add(h, d);
}

void Negate(Field& field) {
    if (const double v = OrZero(field); v != 0) field.Set(-v);
}

void Round(Table& point, const Answer& answer) {
    Field &x = point[u"X"], &y = point[u"Y"];
    if (x.IsNull()) return;
    for (Field* field : {&x, &y})
        if (const auto v = field->Number()) field->Set(platform::RoundAsShown(*v, answer.ndig));
}

void ExchangeHeights(Table& point, const Answer&) {
    Field &h = point[u"H"], &h2 = point[u"H2"];
    const double before = OrZero(h);
    h.Set(OrZero(h2));
    h2.Set(before);
}

// 1200: found out by method 1, meets the standard 2.
void SplitType(Table& point, const Answer&) {
    const auto type = point[u"Type"].Integer();
    if (type < 1000 || type > 9999) return;
    point[u"ZRD"].Set(int(type / 1000));
    point[u"BPP"].Set(int(type / 100 % 10));
}

void JoinType(Table& point, const Answer&) {
    if (const auto type = platform::ReadInteger(point[u"ZRD"].Text() + point[u"BPP"].Text()))
        point[u"Type"].Set(platform::Value(*type));
}

constexpr PointEdit kEdits[] = {
    {.name = "SBKod",
     .caption = "Zmiana kodu",
     .input = PointEdit::Text,
     .title = "Zmiana kodu grupy punktów",
     .prompt = "Podaj nowy kod",
     .change = [](Table& p, const Answer& code) { p[u"Code"].Set(code.text.left(kCodeSize)); }},
    {.name = "ZmianaTypuBtn",
     .caption = "Zmiana typu",
     .input = PointEdit::Whole,
     .title = "Zmiana typu grupy punktów",
     .prompt = "Podaj nowy typ",
     .proposed = "0",
     .change = [](Table& p, const Answer& type) { p[u"Type"].Set(type.number); }},

    {.name = "Dodaniedx1",
     .caption = "Przesunięcie dX",
     .input = PointEdit::Number,
     .title = "Dodanie/Odjęcie dx",
     .prompt = "Podaj dx",
     .change = [](Table& p, const Answer& d) { Add(p[u"X"], d); },
     .concerns = IsPlaced},
    {.name = "Wprowadzeniedy1",
     .caption = "Przesunięcie dY",
     .input = PointEdit::Number,
     .title = "Dodanie/Odjęcie dy",
     .prompt = "Podaj dy",
     .change = [](Table& p, const Answer& d) { Add(p[u"Y"], d); },
     .concerns = IsPlaced},
    {.name = "Wprowadizeniedh1",
     .caption = "Zmiana wys. dH",
     .input = PointEdit::Number,
     .title = "Dodanie/Odjęcie dh",
     .prompt = "Podaj dh",
     .change = [](Table& p, const Answer& d) { AddToHeight(p[u"H"], d); }},
    {.name = "Wprowadizeniedh2",
     .caption = "Zmiana wys. dH2",
     .input = PointEdit::Number,
     .title = "Dodanie/Odjęcie dh",
     .prompt = "Podaj dh",
     .change = [](Table& p, const Answer& d) { AddToHeight(p[u"H2"], d); }},
    {.name = "dHXdH21",
     .caption = "H +dh -> H2",
     .input = PointEdit::Number,
     .title = "Dodanie dh do H (wynik w H2)",
     .prompt = "Podaj dh",
     .change = [](Table& p, const Answer& d) { p[u"H2"].Set(OrZero(p[u"H"]) + d.number); },
     .aboutNoHeight = "Dodawać dH także do pikiety z H=0?"},

    {.name = "ZmianaznakuX2", .caption = "Zmiana znaku &X", .change = [](Table& p, const Answer&) { Negate(p[u"X"]); }},
    {.name = "ZmianaznakuX1", .caption = "Zmiana znaku &Y", .change = [](Table& p, const Answer&) { Negate(p[u"Y"]); }},
    {.name = "WyczypolaH01",
     .caption = "Wyczyść pola &H=0",
     .change =
         [](Table& p, const Answer&) {
             if (OrZero(p[u"H"]) == 0) p[u"H"].Clear();
         }},
    {.name = "ZaokrglenieXY1", .caption = "&Zaokrąglenie XY", .change = Round},
    {.name = "ZamianaH1iH21", .caption = "Zamiana H1 z H2", .change = ExchangeHeights, .stampsAll = false},
    {.name = "Dodajkomentachomp1",
     .caption = "Uzupełnij brakujące mp",
     .change =
         [](Table& p, const Answer&) {
             if (OrZero(p[u"MP"]) <= 0) p[u"MP"].Set(0.02);
         },
     .stampsAll = false},
    {.name = "RozbicietypunaatrybG51",
     .caption = "Rozbicie typu na atryb. G5",
     .change = SplitType,
     .stampsAll = false},
    {.name = "PoczenieatrybG5wTyp1", .caption = "Połączenie atryb.G5 w Typ", .change = JoinType},
};

QString Capitals(const QString& code) {
    constexpr int kLongest = 50;
    return code.trimmed().toUpper().left(kLongest);
}

}  // namespace

void ApplyEdit(const PointEdit& edit, const TSetup& setup, Table& points, const Answer& answer) {
    if (!edit.concerns || edit.concerns(setup, CurrentPoint(points))) edit.change(points, answer);
}

std::span<const PointEdit> PointEdits() { return kEdits; }

const PointEdit& FindPointEdit(QStringView name) {
    const auto found =
        std::ranges::find_if(kEdits, [&](const PointEdit& edit) { return name == QLatin1String(edit.name); });
    if (found == std::end(kEdits)) throw std::logic_error("no edit " + name.toString().toStdString());
    return *found;
}

Answer ReadAnswer(const PointEdit& edit, const QString& text, int ndig) {
    if (edit.input == PointEdit::Whole) {
        const auto number = platform::ReadInt(text);
        if (!number) throw DataError(QStringLiteral("\"%1\" nie jest liczbą całkowitą").arg(text));
        return {text, double(*number), ndig};
    }
    if (edit.input == PointEdit::Number) {
        const auto number = platform::ReadNumber(text, platform::DecimalMark::Either);
        if (!number) throw DataError(QStringLiteral("\"%1\" nie jest liczbą").arg(text));
        return {text, *number, ndig};
    }
    return {text, 0, ndig};
}

// --- columns

namespace {

// A value on its way into another column. Its text is what the user sees.
struct Carried {
    platform::Value value;
    QString text;
    Field::Type type;

    explicit Carried(const Field& from) : value(from.Get()), text(from.DisplayText()), type(from.type()) {}
    void Into(Field& to) const {
        type == to.type() && type != Field::Type::Text ? to.Set(value) : to.SetDisplayText(text);
    }
};

}  // namespace

QString Fitting(const Field& to, const QString& text) {
    const bool isDescription = to.Size > 0 && !to.Name().startsWith(u"Nr", Qt::CaseInsensitive);
    return isDescription ? text.left(to.Size) : text;
}

void CopyColumn(Field& from, Field& to, bool exchange) {
    Carried source(from);
    const Carried target(to);
    if (!exchange) source.text = Fitting(to, source.text);  // the whole one stays where it is
    source.Into(to);
    if (exchange) target.Into(from);
}

// --- codes

RecodeTable RecodeTable::LoadRecodeTable(const QString& file) {
    auto lines = platform::TextReader::Open(file);
    if (!lines) throw DataError(lines.error().Message());
    RecodeTable table;
    while (!lines->AtEnd()) {
        platform::Tokenizer words(lines->ReadLine().trimmed());
        const QString old = Capitals(words.NextToken(u"\t ,"));
        if (!old.isEmpty() && !table.fCodes.contains(old)) table.fCodes.insert(old, Capitals(words.NextToken(u" ")));
    }
    return table;
}

QString RecodeTable::RecodeLookup(const QString& code) const { return fCodes.value(code.toUpper(), code); }

}  // namespace fieldor
