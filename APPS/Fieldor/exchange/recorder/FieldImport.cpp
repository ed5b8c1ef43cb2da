#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

#include "PLATFORM/text/Numbers.h"

namespace fieldor {

ImportedStation& FieldImport::Begin(const QString& nr) { return stations.emplace_back(ImportedStation{.nr = nr}); }

ImportedSight* FieldImport::LastSight() {
    ImportedStation* station = Station();
    return station && !station->sights.empty() ? &station->sights.back() : nullptr;
}

ImportedSight& FieldImport::Add(ImportedSight sight) {
    if (stations.empty()) Begin({});
    sight.line = line;
    return stations.back().sights.emplace_back(std::move(sight));
}

void FieldImport::AddPoint(const QString& nr, const QString& code, const RecordedPosition& position) {
    if (nr.isEmpty()) return Remark(QStringLiteral("współrzędne bez numeru punktu"));
    if (!position.X || !position.Y) return Remark(QStringLiteral("brak współrzędnej punktu %1").arg(nr));
    points.push_back({.line = line,
                      .point = {.Nr = nr.left(kKeySize),
                                .X = *position.X,
                                .Y = *position.Y,
                                .H = position.H.value_or(0),
                                .kod = code.left(kCodeSize)},
                      .hasCoordinates = true});
}

std::optional<double> FieldImport::Number(QStringView field, double divisor) {
    if (field.trimmed().isEmpty()) return {};
    const auto number = platform::ReadNumber(field, platform::DecimalMark::Either);
    if (!number) {
        Remark(QStringLiteral("Błędny format liczby [%1]").arg(field.trimmed()));
        return {};
    }
    return *number / divisor;
}

void FieldImport::AnglesAreIn(AngleUnit inFile, const TSetup& setup) {
    if (fToldUnit || inFile == UnitOfAngles(setup)) return;
    fToldUnit = true;
    const QString name = inFile == AngleUnit::Gon       ? QStringLiteral("gradach")
                         : inFile == AngleUnit::Degrees ? QStringLiteral("stopniach dziesiętnych")
                                                        : QStringLiteral("stopniach, minutach i sekundach");
    Remark(QStringLiteral("według pliku kąty są w %1, w obiekcie ustawiono inną jednostkę; wpisano je bez przeliczenia")
               .arg(name));
}

constexpr char16_t kSub = 0x1A;  // the end of old text files

std::vector<RawLine> RawLines(platform::TextReader& file) {
    std::vector<RawLine> lines;
    while (!file.AtEnd())
        for (QString& text : file.ReadLine().remove(QChar(0)).remove(QChar(kSub)).split(u'\r'))
            lines.push_back({int(lines.size()) + 1, std::move(text)});
    return lines;
}

QString NormalizePointNumber(QString nr) {
    if (nr.startsWith(u'+')) nr.remove(0, 1);
    if (nr.startsWith(u'-')) nr.remove(0, 1);
    while (nr.size() > 1 && nr[0] == u'0') nr.remove(0, 1);
    return nr.isEmpty() ? QStringLiteral("0") : nr;
}

}  // namespace fieldor
