#include <numeric>

#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/GisCommons/writers/GeoTableWriters.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

constexpr int kSdrField = 16;

QString GsiName(const TGeoPoint& point) { return point.name.simplified().remove(u' '); }

QString GsiDigits(double metres) {
    return metres == kEmptyCoordinate ? QString() : misc::FloatToStrDec(std::abs(metres) * 1000, 0);
}

QString GsiWord(int word, double metres, int width) {
    const QString millimetres = GsiDigits(metres);
    if (millimetres.isEmpty()) return {};
    return u" %1..10"_s.arg(word) + (metres < 0 ? u'-' : u'+') + millimetres.rightJustified(width, u'0');
}

// Blanks are the format's way to say that there is no value.
QString SdrNumber(double value) {
    return (value == kEmptyCoordinate ? QString() : misc::FloatToStrDec(value, 4)).leftJustified(kSdrField);
}

quint16 SumOfBytes(const QString& line) {
    const QByteArray bytes = platform::EncodeReplacing(line);
    return std::accumulate(bytes.begin(), bytes.end(), quint16(), [](quint16 sum, uchar byte) { return sum + byte; });
}

}  // namespace

bool FitsGsi8(TAbstractGeoTable& table) {
    for (bool more = table.First(); more; more = table.Next())
        if (const auto point = table.GetPoint())
            for (const QString& data : {GsiName(*point), GsiDigits(point->X), GsiDigits(point->Y), GsiDigits(point->H)})
                if (data.size() > 8) return false;
    return true;
}

std::expected<void, QString> WriteGsiFile(TAbstractGeoTable& table, bool gsi16, const QString& path) {
    constexpr int kBlockNumbers = 10'000;  // four digits
    const int width = gsi16 ? 16 : 8;
    platform::Progress progress(u"Zapis punktów"_s);
    QString text, tooLong, alike;
    QHash<QString, QString> names;  // by what is written of them
    int written = 0;
    ForEachGeoPoint(table, [&](const TGeoPoint& point) {
        progress.Step();
        const QString name = GsiName(point);
        if (gsi16 && name.size() > width) tooLong = name;
        if (name.isEmpty()) return;
        const QString number = name.rightJustified(width, u'0');
        QString& first = names[number];
        if (first.isEmpty()) first = name;
        if (first != name) alike = first + u" i "_s + name;
        text += (gsi16 ? u"*11"_s : u"11"_s) + QString::number(written++ % kBlockNumbers).rightJustified(4, u'0') +
                u'+' + number + GsiWord(81, point.Y, width) + GsiWord(82, point.X, width) +
                GsiWord(83, point.H, width) + u" \n"_s;
    });
    // A longer word would move those behind it.
    if (!tooLong.isEmpty())
        return std::unexpected(u"Numer punktu %1 jest dłuższy niż 16 znaków formatu GSI 16."_s.arg(tooLong));
    if (!alike.isEmpty()) return std::unexpected(u"Punkty %1 miałyby w formacie GSI ten sam numer."_s.arg(alike));
    return platform::WriteTextFile(path, text);
}

std::expected<void, QString> WriteSokkiaSdrFile(TAbstractGeoTable& table, const QString& path) {
    const QString header = u"00NMSDR33 V04-04.02 000000-000-00 00:00 111111"_s;
    platform::Progress progress(u"Zapis punktów"_s);
    QString text = u"\x02\n"_s + header + u'\n';
    quint16 checksum = SumOfBytes(header);
    for (bool more = table.First(); more; more = table.Next()) {
        progress.Step();
        const auto point = table.GetPoint();
        const QString name = point ? point->name.simplified() : QString();
        if (name.isEmpty() || !point->IsPlaced()) continue;
        // Fields are found by their place in the line: a longer name would run into X.
        if (name.size() > kSdrField)
            return std::unexpected(u"Numer punktu %1 jest dłuższy niż 16 znaków formatu SDR33."_s.arg(name));
        const QString record = u"08TP"_s + name.rightJustified(kSdrField) + SdrNumber(point->X) + SdrNumber(point->Y) +
                               SdrNumber(point->H) + point->code.simplified().rightJustified(kSdrField);
        checksum += SumOfBytes(record);
        text += record + u'\n';
    }
    return platform::WriteTextFile(path, text + u'\x03' + QString::number(checksum) + u'\n');
}

}  // namespace gis
