#pragma once
#include <QByteArray>
#include <QString>
#include <QStringList>
#include <expected>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

class Formats;

// What points become in a drawing, and on which layers.
struct DxfSettings {
    QString points = QStringLiteral("Punkty"), texts = QStringLiteral("Teksty"), heights = QStringLiteral("Rzedne"),
            codes = QStringLiteral("Kody");
    bool withHeights = false, withCodes = false;
    bool codeAsBlock = false;  // the receiving drawing has a block for each code
    double textHeight = 2;     // metres in the terrain; 0: no numbers
};

// What the user's list says of single codes. Of equal ones the last counts.
class DxfCodeMap {
public:
    struct Entry {
        QString code, layer;
        bool height;
    };
    DxfCodeMap() = default;
    explicit DxfCodeMap(std::vector<Entry> entries) : fEntries(std::move(entries)) {}

    QString DxfLayerForCode(const QString& code, const QString& otherwise) const;
    bool DxfHeightFlagForCode(const QString& code) const;
    int Count() const { return int(fEntries.size()); }

private:
    const Entry* Find(const QString& code) const;
    std::vector<Entry> fEntries;
};

// Three lines for each code: the code, its layer, and 1 for a height beside it. At most 200; a missing file is an empty
// list.
std::expected<DxfCodeMap, platform::ReadError> LoadDxfCodeMap(const QString& file);

// The drawing: x east, y north. `changedNames` gets those of layers and blocks that a drawing can't have as they are.
QByteArray PointsAsDxf(const std::vector<Punkt>& points, const DxfSettings& settings, const DxfCodeMap& codes,
                       const Formats& formats, QStringList* changedNames = nullptr);

}  // namespace fieldor
