// The labels and letters of utility networks.
#include "COMMON/CAD/objects/LabelTexts.h"
#include "COMMON/CAD/objects/Schema.h"

namespace cad {
namespace {

using namespace objects;

// Asked for anew at each use, since the letter goes with the schema in force: the tests expect Z
// under 2 and X under 3.
QString UnknownNetwork() { return misc::SharedAttributeSettings().GesutUnknownKindLetter; }

QString LetterAfter(QStringView prefix, const QString& text) {
    const qsizetype at = text.indexOf(prefix);
    return at < 0 ? QString() : text.mid(at + prefix.size(), 1);
}

// Builds one label and is then spent: FindLetter, FindType and Build each overwrite fLetter, and
// the parts that follow read what they left there. Make a new one for each label.
class LineLabel {
public:
    LineLabel(const QString& attributes, const QString& className, const QString& letter)
        : fAttributes(attributes), fClass(className), fLetter(letter) {
        const misc::GesutLinearClass kind = misc::CheckGesutLinearClass(className);
        // Without a class the object counts as a line, and the letter handed in stays, since
        // FindLetter has no class to read it from.
        fIsLine = kind == misc::GesutLinearClass::Cable || className.isEmpty();
        fIsHousing = kind == misc::GesutLinearClass::HousingOrAccessory;
    }

    QString Build() {
        FindLetter();
        const auto housing = HousingKind();
        // A technological duct ends here, without count or dimensions. The search for status=p
        // also hits status=projektowany.
        if (housing && IsOneOf(*housing, {u"kanalTechnologiczny", u"l"}))
            return Schema() == k2021 && fAttributes.contains(u"status=p") ? (u"proj."_qs + fLetter).trimmed()
                                                                          : u"KT"_qs;
        // Has to come before the letter is defaulted and before the status is put in front: in the
        // older schemas FindType may still find the network. With an empty letter and typGaz set,
        // it turns the letter into g.
        const QString type = FindType();
        if (fLetter.isEmpty()) fLetter = UnknownNetwork().toLower();
        // Whatever has a status shows only that and its letter: liczbaPrzewodow=2;istnienie=p
        // gives proj.w, without the count.
        if (const QString status = Status(); !status.isEmpty()) return status + fLetter;

        QString label = Count();
        if (housing) label += misc::DictionaryShortValue(u"obudowa"_qs, *housing);
        label += Course() + fLetter;
        if (fIsLine) label += type + Source();
        return label + Dimensions() + Use();
    }

private:
    // A key with an unfilled value still gives an optional that holds something, so FindType,
    // which asks only whether there is one, takes the row of typGaz=$typ all the same.
    std::optional<QString> Find(const QString& key) const {
        const auto value = FindByKeyOrShortKey(fAttributes, key);
        return value ? std::optional(Filled(*value)) : value;
    }
    int Integer(const QString& key) const { return IntegerOf(Find(key)); }
    QString Code(const QString& key) const { return misc::DictionaryShortValue(key, Find(key).value_or(QString())); }
    QString CodeIn(const QString& className, const QString& key) const {
        return misc::DictionaryShortValueEx(u"GES"_qs, className, key, Find(key).value_or(QString()));
    }

    void FindLetter() {
        // The class is searched for Niezident first, as the letter after the prefix would be a
        // plain N.
        if (fIsLine && !fClass.isEmpty())
            fLetter =
                (fClass.contains(u"Niezident") ? UnknownNetwork() : LetterAfter(u"GES_Przewod", fClass)).toLower();
        const QString network = fIsHousing ? Find(u"rodzajSieci"_qs).value_or(QString()) : QString();
        // Several networks, joined by |, tell no single letter, so the one handed in stands.
        if (!network.isEmpty() && !network.contains(u'|'))
            fLetter = (network.contains(u"niezident") ? UnknownNetwork() : network.left(1)).toLower();
    }

    std::optional<QString> HousingKind() const {
        if (!fIsHousing || Schema() == k2013) return std::nullopt;
        return Find(Schema() == k2015 ? u"obudowa"_qs : u"rodzajUrzadzenia"_qs);
    }

    // In the older schemas the key of the type also tells the network.
    QString FindType() {
        struct Network {
            QStringView Letter, OlderKey;
            int LongestCode;
        };
        static constexpr Network kNetworks[] = {{u"w", u"typWodoc", 1},
                                                {u"k", u"typKanal", 1},
                                                {u"g", u"typGaz", 1},
                                                {u"c", u"typCiep", 2},
                                                {u"e", u"typElektr", 2}};
        const bool isOlder = Schema() < k2021;
        for (const Network& network : kNetworks) {
            const QString key = isOlder ? network.OlderKey.toString() : u"typPrzewodu"_qs;
            // An empty letter lets the first row whose key is present decide, but only in the
            // older schemas, where each row has a key of its own; typPrzewodu would fit them all.
            if ((fLetter != network.Letter && !(fLetter.isEmpty() && isOlder)) || !Find(key)) continue;
            fLetter = network.Letter.toString();
            const QString code = CodeIn(fClass, key);
            // A code equal to the letter is dropped, or k with the code k would read kk; so is one
            // longer than the row allows.
            if (code.size() > network.LongestCode || code == fLetter) return {};
            return fLetter == u"e" ? code.toUpper() : code;
        }
        const QString code = isOlder ? QString() : CodeIn(fClass, u"typPrzewodu"_qs);
        return (fLetter == u"t" && code == u"s") || (fLetter == u"s" && code.size() == 1) ? code : QString();
    }

    QString Status() const {
        if (Schema() == k2021)
            return IsOneOf(Find(u"status"_qs).value_or(QString()), {u"projektowany", u"p"}) ? u"proj."_qs : QString();
        const QString code = Schema() == k2015 ? Code(u"istnienie"_qs) : QString();
        return code == u"p" ? u"proj."_qs : code == u"b" ? u"bud."_qs : QString();
    }

    // One or less leaves no number. Housings are counted in schema 2015 alone, and in 2013 nothing
    // is.
    QString Count() const {
        int count = 0;
        if (fIsLine && Schema() >= k2015) count = Integer(u"liczbaPrzewodow"_qs);
        if (fIsHousing && Schema() == k2015) count = Integer(u"liczbaRur"_qs);
        return count > 1 ? QString::number(count) : QString();
    }

    QString Course() const {
        const QString code = fIsLine && Schema() < k2021 ? Code(u"przebieg"_qs) : QString();
        return IsOneOf(code, {u"n", u"z"}) ? u'R' + code : QString();
    }

    QString Source() const {
        const QString code = CodeIn({}, u"zrodlo"_qs);
        return code.size() == 1 && code != u"O" ? code : QString();
    }

    QString Dimensions() const {
        const int vertical = Integer(u"wymiarPionowy"_qs), horizontal = Integer(u"wymiarPoziomy"_qs);
        const auto stated = Find(u"srednica"_qs);
        // Only in 2013 does the horizontal size stand in for a diameter, and only when srednica is
        // absent: wymiarPoziomy=50 gives g50. A diameter that is stated as 0 blocks it.
        const int diameter = !stated && Schema() == k2013 ? horizontal : IntegerOf(stated);
        if (diameter > 0 && (fIsLine || Schema() == k2013)) return QString::number(diameter);
        const bool isRectangle = fIsLine && Schema() >= k2015 && vertical > 0 && horizontal > 0;
        return isRectangle ? u"%1/%2"_qs.arg(vertical).arg(horizontal) : QString();
    }

    QString Use() const {
        if (!fIsLine || Schema() == k2013 || Code(u"eksploatacja"_qs) != u"n") return {};
        return Schema() == k2015 ? u"-n"_qs : u"-niecz."_qs;
    }

    // References to the caller's strings, which must outlive the object; BuildUtilityLineLabel
    // uses it within one expression.
    const QString &fAttributes, &fClass;
    QString fLetter;
    bool fIsLine, fIsHousing;
};

QString LetterOfOlderDevice(const QString& attributes, const QString& className) {
    // Within accepts a whole entry and, in the second pass, a part of one; WithinOrEmpty also an
    // empty value; Equal takes part in the first pass only.
    enum Match { Within, WithinOrEmpty, Equal };
    struct Row {
        QStringView Class, Key, Values;
        char16_t Letter;
        Match By = Within;
    };
    static constexpr QStringView kDevice = u"ges:GES_UrzadzenieTechniczneZwiazaneZSiecia";
    static constexpr Row kRows[] = {
        {kDevice, u"rodzajUrzadz", u"kratkaSciekowa;odwodnienieLiniowe;osadnikKanalizacjiLokalnej;wylotKanalu;e;",
         u'K'},
        {kDevice, u"rodzajUrzadz", u"hydrant;hydrofornia;studnia;studniaGlebinowa;zdrojUliczny;r;h;g;", u'W'},
        {kDevice, u"rodzajUrzadz", u"kontenerTelekomunikacyjny;slupekTelekomunikacyjny;szafaTelekomunikacyjna", u'T'},
        {kDevice, u"rodzajUrzadz",
         u"slupowaStacjaTransformatorowa;stacjaTransformatorowa;szafaElektroenergetyczna;t;o;a;", u'E'},
        {kDevice, u"rodzajUrzadz", u"stacjaGazowa;szafaGazowa;v;", u'G'},
        {u"ges:GES_BudowlaPodziemna", u"rodzajBudowli",
         u"przejsciePodziemne;tunelDrogowy;tunelKolejowy;tunelMetra;tunelTramwajowy;kanalTechnologiczny;inna", u'M',
         WithinOrEmpty},
        {u"ges:GES_ObudowaPrzewodu", u"obudowa", u"kanalCieplowniczy", u'C', Equal},
        {u"ges:GES_ObudowaPrzewodu", u"obudowa", u"rurociagTelekomunikacyjny", u'T', Equal},
        {u"ges:GES_SlupIMaszt", u"rodzajSlup",
         u"latarnia;masztOswietleniowy;slupTrakcjiKolejowej,slupTrakcjiTramwajowej,slupTrakcjiTrolejbusowej,"
         u"turbinaWiatrowa",
         u'E'},
        {u"ges:GES_SlupIMaszt", u"rodzajSlup", u"masztTelekomunikacyjny;wiezaTelekomunikacyjna", u'T'}};
    // A whole entry goes before a part of one: the code "h" stands in nearly every list.
    for (const bool wholeOnly : {true, false}) {
        // The first row that fits wins. For t the first pass finds the entry in a row of E; a
        // search for parts would have stopped at kratkaSciekowa and said K.
        for (const Row& row : kRows) {
            if (className != row.Class || (row.By == Equal && !wholeOnly)) continue;
            const QString value = misc::GetXDataValue(attributes, row.Key);
            const bool isListed =
                wholeOnly ? row.Values.split(u';').contains(QStringView(value)) : row.Values.contains(value);
            // Emptiness is asked first, because contains() is true for an empty string and a list
            // that ends in a semicolon has an empty entry.
            if (value.isEmpty() ? row.By == WithinOrEmpty : isListed) return QChar(row.Letter);
        }
    }
    return {};
}

QString LetterOfLine(const QString& letter) { return letter == u"N" ? UnknownNetwork() : letter; }

QString LetterOfClass(const QString& attributes, const QString& className) {
    constexpr QStringView kLine = u"ges:GES_Przewod", kDevices = u"ges:GES_UrzadzeniaSiec";
    if (className.startsWith(kLine) && className != kLine) {
        return LetterOfLine(LetterAfter(kLine, className).toUpper());
    }
    // Without attributes there is no answer, not even the M that an empty rodzajBudowli would
    // give.
    if (Schema() < k2021) return attributes.isEmpty() ? QString() : LetterOfOlderDevice(attributes, className);
    if (IsOneOf(className, {u"ges:GES_UrzadzenieNiezidentyfikowane", u"ges:GES_UrzadzeniaSiecNiezidentyfikowana"}))
        return UnknownNetwork();
    if (className == u"ges:GES_UrzadzeniaTechniczneSieciSpecjalnej") return u"S"_qs;
    return className.startsWith(kDevices) ? LetterAfter(kDevices, className) : QString();
}

QString LetterOfLayer(const QString& name) {
    if (name.startsWith(u"EGB") || name.size() < 4) return {};
    const qsizetype mark = name.indexOf(u'_');
    // No underscore gives -1 and comes in here, too. SUPG yields G in the older schemas, SUNP the
    // letter of an unknown network in the newer.
    if (mark < 3) {
        if (Schema() < k2021) return name.startsWith(u"SUP") ? name.mid(3, 1) : QString();
        return name.startsWith(u"SU") && name[2] != u'P' && name[3] == u'P' ? LetterOfLine(name[2]) : QString();
    }
    // An underscore at the end is turned away, so that a character after it exists below.
    if ((mark == 4 && !name.startsWith(u'S')) || mark == name.size() - 1) return {};
    if (name.startsWith(u"SUEP") || name.startsWith(u"SUTP")) return name.mid(2, 1);
    // SUUK_01 has a digit after the underscore and takes the K before it.
    return name[mark + 1].isDigit() ? name[mark - 1] : name[mark + 1];
}

}  // namespace

QString BuildUtilityLineLabel(const QString& attributes, const QString& className, const QString& networkLetter) {
    return LineLabel(attributes, className, networkLetter).Build();
}

// The attributes go before the class, and the class before the layer, which is asked only when
// there is no class: a hydrant on SUPG is W, not G.
QString GetUtilityNetworkLetter(const QString& attributes, const QString& className, const QString& layerName) {
    if (attributes.contains(u"obudowa=kanalTechnologiczny")) return u"M"_qs;
    if (const QString network = Filled(misc::GetXDataValue(attributes, u"rodzajSieci")); !network.isEmpty())
        return network.contains(u"iezidentyfikowan") ? UnknownNetwork() : network.left(1).toUpper();
    return className.isEmpty() ? LetterOfLayer(layerName) : LetterOfClass(attributes, className);
}

}  // namespace cad
