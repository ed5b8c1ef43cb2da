#include "APPS/Fieldor/core/services/Options.h"

#include <QDir>
#include <algorithm>

#include "APPS/Fieldor/core/geometry/Angles.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;
using platform::IniFile;

namespace fieldor {
namespace {

enum class Owner { Job, Machine };

struct Option {
    QString section, key;
    std::variant<int TSetup::*, bool TSetup::*, double TSetup::*, QString TSetup::*, QChar TSetup::*> member;
    Owner owner = Owner::Job;
    int size = 0;                            // the longest text; 0: any
    std::optional<double> inAngleUnit = {};  // the default of an angle, whose value depends on the unit in use
};

// In the order of the file. The angle unit stands before the angles.
const std::vector<Option>& Options() {
    using S = TSetup;
    const QString program = u"Program"_s, sketch = u"Szkic"_s, editor = u"EdytorTxt"_s;
    static const std::vector<Option> options = {
        {program, u"Kolizja"_s, &S::kolizja},
        {program, u"IgnoreEqualXY"_s, &S::IgnoreEqualXY},
        {program, u"Autonr"_s, &S::autonr},
        {program, u"Autokod"_s, &S::autokod},
        {program, u"StdKod"_s, &S::stdKod, Owner::Job, 12},
        {program, u"StdOperat"_s, &S::stdOperat},
        {program, u"Nr_Strefy"_s, &S::nr_strefy},
        {program, u"JK"_s, &S::jk},
        {program, u"m0v"_s, &S::m0v},
        {program, u"dm0v"_s, &S::dm0v},
        {program, u"Jedn_pol"_s, &S::jedn_pol},
        {program, u"ndig"_s, &S::ndig},
        {program, u"ndigkt"_s, &S::ndigkt},
        {program, u"ndigh"_s, &S::ndigh},
        {program, u"ndigpl"_s, &S::ndigpl},
        {program, u"ndigwsp"_s, &S::ndigwsp},
        {program, u"RoundCoordinates"_s, &S::RoundCoordinates},
        {program, u"SetColumnSize"_s, &S::SetColumnSize, Owner::Machine},
        {program, u"F3"_s, &S::F3},
        {program, u"F4"_s, &S::F4},
        {program, u"F5"_s, &S::F5},
        {program, u"F6"_s, &S::F6},
        {program, u"F7"_s, &S::F7},
        {program, u"F8"_s, &S::F8},
        {program, u"ComPort"_s, &S::comPort, Owner::Machine},
        {program, u"ComPortName"_s, &S::comPortName, Owner::Machine, 10},
        {program, u"rejestratorIndex"_s, &S::rejestratorIndex, Owner::Machine},
        {program, u"rejestratorIndex2"_s, &S::rejestratorIndex2, Owner::Machine},
        {program, u"DecimalSeparator"_s, &S::DecimalSeparator, Owner::Machine},
        {program, u"ObliczHt0"_s, &S::ObliczHt0},
        {program, u"ShowKod"_s, &S::showKod},
        {program, u"ShowXY"_s, &S::showXY},
        {program, u"ShowH"_s, &S::showH},
        {program, u"ShowTyp"_s, &S::showTyp},
        {program, u"ShowInne"_s, &S::showInne},
        {program, u"FormScale"_s, &S::FormScale},
        {program, u"BazaDzialek"_s, &S::BazaDzialek},
        {program, u"RedukcjaNPM"_s, &S::RedukcjaNPM},
        {program, u"HSrednie"_s, &S::Hsrednie},
        {program, u"Refrakcja"_s, &S::Refrakcja},
        {program, u"KRefrakcji"_s, &S::KRefrakcji},
        {program, u"Naglowek"_s, &S::naglowek},
        {program, u"Rap_date"_s, &S::rap_date},
        {program, u"Rap_czas"_s, &S::rap_czas},
        {program, u"Rap_obiekt"_s, &S::rap_obiekt},
        {program, u"Rap_opis"_s, &S::rap_opis},
        {program, u"DrukDoBufora"_s, &S::DrukDoBufora},
        {program, u"Ramki"_s, &S::Ramki},
        {program, u"DottedFrames"_s, &S::DottedFrames},
        {program, u"RTFOutput"_s, &S::RTFOutput},
        {program, u"LocalBufor"_s, &S::LocalBufor, Owner::Machine},
        {program, u"wyrTypBledow"_s, &S::WyrTypBledow},
        {program, u"md"_s, &S::md},
        {program, u"mk"_s, &S::mk, Owner::Job, 0, 0.002},
        {program, u"mdh"_s, &S::mdh},
        {program, u"WyrMCentr"_s, &S::WyrMCentr},
        {program, u"WyrMKier"_s, &S::WyrMKier, Owner::Job, 0, 0.002},
        {program, u"WyrMAz"_s, &S::WyrMAz, Owner::Job, 0, 0.006},
        {program, u"WyrMD1"_s, &S::WyrMD1},
        {program, u"WyrMD2"_s, &S::WyrMD2},
        {program, u"RysujElipsy"_s, &S::rysujElipsy},
        {program, u"SkalaElips"_s, &S::skalaElips},
        {program, u"PrawdopElips"_s, &S::pr_elips},
        {program, u"m0"_s, &S::m0},
        {program, u"rows"_s, &S::rows},
        {program, u"cols"_s, &S::cols},
        {sketch, u"scale"_s, &S::scale},
        {sketch, u"FreeRadius"_s, &S::FreeRadius},
        {sketch, u"PrinterCalibX"_s, &S::PrinterCalibX},
        {sketch, u"PrinterCalibY"_s, &S::PrinterCalibY},
        {sketch, u"FreeCircle"_s, &S::FreeCircle},
        {sketch, u"ZoomDirection"_s, &S::ZoomDirection},
        {editor, u"MargT"_s, &S::MargT},
        {editor, u"MargB"_s, &S::MargB},
        {editor, u"MargL"_s, &S::MargL},
        {editor, u"MargR"_s, &S::MargR},
        {editor, u"EdPageWidth"_s, &S::EdPageWidth},
        {editor, u"EdPageHeight"_s, &S::EdPageHeight},
    };
    return options;
}

const std::pair<QString, QStringList TSetup::*> kLists[] = {{u"RapNaglowek"_s, &TSetup::RapNaglowek},
                                                            {u"RapStopka"_s, &TSetup::RapStopka}};
const std::pair<QString, FontSetup TSetup::*> kFonts[] = {{u"SzkicFont"_s, &TSetup::SzkicFont},
                                                          {u"EdytorFont"_s, &TSetup::EdytorFont}};
const std::pair<QString, bool FontSetup::*> kFontStyles[] = {{u"Bold"_s, &FontSetup::bold},
                                                             {u"Italic"_s, &FontSetup::italic},
                                                             {u"Underline"_s, &FontSetup::underline},
                                                             {u"Strikeout"_s, &FontSetup::strikeout}};

// Beyond these a calculation would hang, or fill the memory with digits.
const struct {
    int TSetup::*option;
    int least, most;
} kRanges[] = {{&TSetup::ndig, 0, 10},   {&TSetup::ndigkt, 0, 10},  {&TSetup::ndigh, 0, 10},
               {&TSetup::ndigpl, 0, 10}, {&TSetup::ndigwsp, 0, 10}, {&TSetup::scale, 1, 100'000'000}};

void Read(const IniFile& ini, const Option& option, TSetup& setup) {
    static const TSetup defaults;
    const QString &section = option.section, &key = option.key;
    const auto read = [&](auto member) {
        using T = std::remove_reference_t<decltype(setup.*member)>;
        T& value = setup.*member;
        if constexpr (std::is_same_v<T, int>) value = ini.ReadInteger(section, key, defaults.*member);
        if constexpr (std::is_same_v<T, bool>) value = ini.ReadBool(section, key, defaults.*member);
        if constexpr (std::is_same_v<T, double>) {
            const auto& angle = option.inAngleUnit;
            value = ini.ReadFloat(section, key, angle ? AngleToRad(setup, *angle).Radians() : defaults.*member);
        }
        if constexpr (std::is_same_v<T, QString>) {
            value = ini.ReadString(section, key);
            if (option.size) value.truncate(option.size);
        }
        if constexpr (std::is_same_v<T, QChar>) value = (ini.ReadString(section, key) + defaults.*member).at(0);
    };
    std::visit(read, option.member);
}

void Write(IniFile& ini, const Option& option, const TSetup& setup) {
    const QString &section = option.section, &key = option.key;
    const auto write = [&](auto member) {
        using T = std::remove_cvref_t<decltype(setup.*member)>;
        const T& value = setup.*member;
        if constexpr (std::is_same_v<T, int>) ini.WriteInteger(section, key, value);
        if constexpr (std::is_same_v<T, bool>) ini.WriteBool(section, key, value);
        if constexpr (std::is_same_v<T, double>)
            ini.WriteString(section, key, Formats(setup).FloatToStrRound(8, value));
        if constexpr (std::is_same_v<T, QString> || std::is_same_v<T, QChar>) ini.WriteString(section, key, value);
    };
    std::visit(write, option.member);
}

QString LineKey(int index) { return u"Line"_s + QString::number(index); }

QStringList ReadLines(const IniFile& ini, const QString& section) {
    // A damaged count must not fill the memory.
    const int count = std::min<int>(ini.ReadInteger(section, u"ctr"_s), ini.Keys(section).size());
    QStringList lines;
    for (int i = 0; i < count; ++i) lines += ini.ReadString(section, LineKey(i));
    return lines;
}

void WriteLines(IniFile& ini, const QString& section, const QStringList& lines) {
    ini.WriteInteger(section, u"ctr"_s, int(lines.size()));
    for (int i = 0; i < lines.size(); ++i) ini.WriteString(section, LineKey(i), lines[i]);
}

FontSetup ReadFont(const IniFile& ini, const QString& section) {
    FontSetup font;
    font.name = ini.ReadString(section, u"Name"_s, font.name);
    if (font.name == u"Courier New CE") font.name = u"Courier New"_s;
    font.size = ini.ReadInteger(section, u"Size"_s, font.size);
    font.color = ini.ReadInteger(section, u"Color"_s, font.color);
    for (const auto& [key, style] : kFontStyles) font.*style = ini.ReadBool(section, key);
    return font;
}

void WriteFont(IniFile& ini, const QString& section, const FontSetup& font) {
    ini.WriteString(section, u"Name"_s, font.name);
    ini.WriteInteger(section, u"Size"_s, font.size);
    ini.WriteInteger(section, u"Color"_s, font.color);
    for (const auto& [key, style] : kFontStyles) ini.WriteBool(section, key, font.*style);
}

}  // namespace

void ReadOptions(TSetup& setup, const QString& path, OptionsFile file) {
    const IniFile ini(path);
    for (const Option& option : Options())
        if (option.owner == Owner::Job || file == OptionsFile::Program) Read(ini, option, setup);
    for (const auto& [option, least, most] : kRanges)
        if (setup.*option < least || setup.*option > most) setup.*option = TSetup().*option;
    for (const auto& [section, list] : kLists) setup.*list = ReadLines(ini, section);
    for (const auto& [section, font] : kFonts) setup.*font = ReadFont(ini, section);
    if (setup.EdPageWidth == 0) setup.EdPageWidth = TSetup().EdPageWidth;
    if (setup.EdPageHeight == 0) setup.EdPageHeight = TSetup().EdPageHeight;
}

std::expected<void, QString> WriteOptions(const TSetup& setup, const QString& path) {
    IniFile ini(path);
    for (const Option& option : Options())
        if (option.key != u"DecimalSeparator") Write(ini, option, setup);
    for (const auto& [section, list] : kLists) WriteLines(ini, section, setup.*list);
    for (const auto& [section, font] : kFonts) WriteFont(ini, section, setup.*font);
    return ini.Save();
}

std::expected<void, QString> WriteMachineOptions(const TSetup& setup, const QString& path, const TSetup* before) {
    IniFile ini(path);
    const auto isDue = [&](const Option& option) {
        return !before || !ini.HasKey(option.section, option.key) ||
               std::visit([&](auto member) { return setup.*member != before->*member; }, option.member);
    };
    for (const Option& option : Options())
        if (option.owner == Owner::Machine && isDue(option)) Write(ini, option, setup);
    return ini.Save();
}

void KeepSettings(IniFile& settings) {
    static QStringList told;
    const auto saved = settings.Save();
    if (saved || told.contains(settings.Path())) return;
    told << settings.Path();
    platform::Prompts::The().Tell(
        u"Nie mogę zapisać ustawień w pliku %1: %2"_s.arg(QDir::toNativeSeparators(settings.Path()), saved.error()),
        platform::Prompts::Icon::Warning);
}

QString AngleUnitName(int unit) {
    return unit == 1 ? u"Grady"_s : unit == 2 ? u"Stopnie (dziesiętne)"_s : u"Stopnie (st.minsek)"_s;
}

const QStringList& SystemNames() {
    static const QStringList kNames = {QStringLiteral("Brak redukcji"),
                                       QStringLiteral("układ 65 - strefa 1"),
                                       QStringLiteral("układ 65 - strefa 2"),
                                       QStringLiteral("układ 65 - strefa 3"),
                                       QStringLiteral("układ 65 - strefa 4"),
                                       QStringLiteral("układ 65 - strefa 5"),
                                       QStringLiteral("układ 92"),
                                       QStringLiteral("układ 2000"),
                                       QStringLiteral("lokalny Warszawa"),
                                       QStringLiteral("lokalny Kraków")};
    return kNames;
}

QString ZeroName(int zero) { return zero == 1 ? u"Horyzont"_s : u"Zenit"_s; }

}  // namespace fieldor
