#include "APPS/Fieldor/exchange/points/PointDxf.h"

#include <QFile>
#include <algorithm>

#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/DxfText.h"

namespace fieldor {
namespace {

using platform::DxfText;
using platform::ReadError;

constexpr size_t kMostCodes = 200;
constexpr int kDecimals = 4;

void WriteDxfPointHeader(DxfText& dxf, const DxfSettings& settings) {
    dxf.Header();
    dxf.Section("TABLES"), dxf.Table("LAYER"), dxf.Add(70, 0);
    QStringList layers{QStringLiteral("0"), settings.points, settings.texts, settings.heights};
    layers.removeDuplicates();
    for (const QString& layer : layers) {
        dxf.Add(0, "LAYER"), dxf.Name(2, layer);
        dxf.Add(70, 0), dxf.Add(62, 7), dxf.Add(6, "CONTINUOUS");
    }
    dxf.Add(0, "ENDTAB"), dxf.Add(0, "ENDSEC");
    dxf.Section("ENTITIES");
}

void WriteDxfPointTrailer(DxfText& dxf) { dxf.Add(0, "ENDSEC"), dxf.Add(0, "EOF"); }

// Begins an entity that lies so far from the point.
void Entity(DxfText& dxf, const char* name, const QString& layer, const Punkt& point, double north = 0,
            double east = 0) {
    dxf.Add(0, name), dxf.Name(8, layer);
    dxf.Place(point.X + north, point.Y + east, kDecimals);
}

class PointWriter {
public:
    PointWriter(DxfText& dxf, const DxfSettings& settings, const DxfCodeMap& codes, const Formats& formats)
        : fDxf(dxf), fSettings(settings), fCodes(codes), fFormats(formats) {}

    void WriteDxfPoint(const Punkt& point) {
        const double h = fSettings.textHeight;
        Entity(fDxf, "POINT", fSettings.points, point);
        fDxf.Add(30, point.H, kDecimals);
        if (h > 0) {
            Entity(fDxf, "TEXT", fSettings.texts, point, -h);
            fDxf.Add(30, point.H, kDecimals), fDxf.Add(40, h, kDecimals), fDxf.Add(1, point.Nr);
        }
        if (fSettings.withHeights && point.HasHeight())
            Label(fSettings.heights, point, h, -h / 2, fFormats.FloatToStrH(point.H));
        if (fSettings.withCodes) Label(fSettings.codes, point, 0, 0, point.kod);
        if (fSettings.codeAsBlock && !point.kod.isEmpty()) Block(point);
        if (point.HasHeight() && fCodes.DxfHeightFlagForCode(point.kod)) {
            Entity(fDxf, "TEXT", fSettings.heights, point, h / 2, h / 2);
            fDxf.Add(7, "STANDARD"), fDxf.Add(40, h, kDecimals), fDxf.Add(51, "15");
            fDxf.Add(1, fFormats.FloatToStrH(point.H));
        }
    }

private:
    // Narrow and slanted, beside the number.
    void Label(const QString& layer, const Punkt& point, double north, double east, const QString& text) {
        Entity(fDxf, "TEXT", layer, point, north, east);
        fDxf.Add(30, point.H, kDecimals), fDxf.Add(7, "STANDARD"), fDxf.Add(40, fSettings.textHeight, kDecimals);
        fDxf.Add(41, "0.8"), fDxf.Add(51, "15"), fDxf.Add(1, text);
    }

    void Block(const Punkt& point) {
        fDxf.Add(0, "INSERT"), fDxf.Name(2, point.kod);
        fDxf.Name(8, fCodes.DxfLayerForCode(point.kod, fSettings.points));
        fDxf.Place(point.X, point.Y, kDecimals);
    }

    DxfText& fDxf;
    const DxfSettings& fSettings;
    const DxfCodeMap& fCodes;
    const Formats& fFormats;
};

}  // namespace

const DxfCodeMap::Entry* DxfCodeMap::Find(const QString& code) const {
    const auto found = std::find_if(fEntries.rbegin(), fEntries.rend(), [&](const Entry& e) { return e.code == code; });
    return found == fEntries.rend() ? nullptr : &*found;
}

QString DxfCodeMap::DxfLayerForCode(const QString& code, const QString& otherwise) const {
    const Entry* entry = Find(code);
    return entry ? entry->layer : otherwise;
}

bool DxfCodeMap::DxfHeightFlagForCode(const QString& code) const {
    const Entry* entry = Find(code);
    return entry && entry->height;
}

std::expected<DxfCodeMap, ReadError> LoadDxfCodeMap(const QString& file) {
    if (!QFile::exists(file)) return DxfCodeMap();
    auto lines = platform::TextReader::Open(file);
    if (!lines) return std::unexpected(lines.error());
    std::vector<DxfCodeMap::Entry> entries;
    while (!lines->AtEnd() && entries.size() < kMostCodes) {
        const QString code = lines->ReadLine();
        if (code.isEmpty() && lines->AtEnd()) break;
        const QString layer = lines->ReadLine();
        const int line = lines->LineNumber();
        const QString flag = lines->ReadLine();
        const auto height = platform::ReadInt(flag);
        if (!height)
            return std::unexpected(
                ReadError{QStringLiteral("%1: \"%2\" nie jest liczbą całkowitą").arg(file, flag), line});
        entries.push_back({code, layer, *height != 0});
    }
    return DxfCodeMap(std::move(entries));
}

QByteArray PointsAsDxf(const std::vector<Punkt>& points, const DxfSettings& settings, const DxfCodeMap& codes,
                       const Formats& formats, QStringList* changedNames) {
    DxfText dxf;
    WriteDxfPointHeader(dxf, settings);
    PointWriter writer(dxf, settings, codes, formats);
    for (const Punkt& point : platform::Stepping(QStringLiteral("Eksport punktów"), points))
        writer.WriteDxfPoint(point);
    WriteDxfPointTrailer(dxf);
    if (changedNames) *changedNames = dxf.ChangedNames;
    return dxf.Bytes();
}

}  // namespace fieldor
