#include "COMMON/GisCommons/tables/GeoTable.h"

#include <cmath>

namespace gis {

void TGeoTable::SetActive(bool on) {
    if (GeoTableType != gttBinFile) fActive = on;
    ForgetIndexes();
}

int TGeoTable::GetCount() const {
    if (fActive && InMemory()) return int(fPoints.size());
    return fActive && GeoTableType == gttNvGrid && NvGrid ? NvGrid->Count() : -1;
}

bool TGeoTable::MoveTo(int index) {
    if (!Holds(index)) return false;
    fIndex = index;
    return true;
}

bool TGeoTable::First() { return MoveTo(1); }
bool TGeoTable::Last() { return MoveTo(GetCount()); }
bool TGeoTable::Next() { return MoveTo(fIndex + 1); }
bool TGeoTable::Prior() { return MoveTo(fIndex - 1); }

// -------------------------------------------------------------------------------------------------------- changing

void TGeoTable::ForgetIndexes() {
    fByName.reset();
    fByPlace.reset();
}

void TGeoTable::Delete() {
    if (!InMemory() || !Holds(fIndex)) return;
    fPoints.erase(fPoints.begin() + fIndex - 1);
    ForgetIndexes();
}

void TGeoTable::Clear() {
    fPoints.clear();
    ForgetIndexes();
}

bool TGeoTable::AddPoint(const TGeoPoint& point) {
    if (GeoTableType == gttNvGrid) return fActive && NvGrid && !point.name.isEmpty() && NvGrid->Write(point);
    return AddPointGNSS(
        {.id = GetCount() + 1, .name = point.name, .code = point.code, .x = point.X, .y = point.Y, .h = point.H});
}

bool TGeoTable::AddPointGNSS(TGeoPointGNSS point) {
    if (!fActive || !InMemory() || point.name.isEmpty()) return false;
    if (fByName) (*fByName)[point.name].push_back(GetCount() + 1);
    fByPlace.reset();
    fPoints.push_back(std::move(point));
    return true;
}

void TGeoTable::UpdatePointGNSS(const TGeoPointGNSS& point) {
    if (!InMemory() || !Holds(fIndex)) return;
    TGeoPointGNSS& stored = fPoints[fIndex - 1];
    if (stored.name != point.name || stored.x != point.x || stored.y != point.y) ForgetIndexes();
    stored = point;
}

std::expected<void, QString> TGeoTable::ImportFile(const QString& path) {
    return misc::ImportPointBase(path, [&](const misc::BasePoint& p) { AddPoint({p.number, p.code, p.X, p.Y, p.H}); });
}

std::expected<void, QString> TGeoTable::ImportText(const QString& text) {
    std::vector<TGeoPoint> points;
    const auto read = misc::ReadPointText(
        text.toUtf8(), QStringLiteral("Schowek"), misc::ImportTxtSetup(), [&](const misc::PointRecord& p) {
            points.push_back({QString::fromUtf8(QByteArrayView(p.number)), QString::fromUtf8(QByteArrayView(p.code)),
                              p.X, p.Y, p.H});
        });
    if (read)
        for (const TGeoPoint& point : points) AddPoint(point);
    return read;
}

// --------------------------------------------------------------------------------------------------------- reading

std::optional<TGeoPoint> TGeoTable::GetNrCXYHbyIndex(int index) const {
    if (!Holds(index)) return {};
    if (!InMemory()) return NvGrid->Read(index);
    const TGeoPointGNSS& point = fPoints[index - 1];
    return TGeoPoint{point.name, point.code, point.x, point.y, point.h};
}

std::optional<TGeoPointGNSS> TGeoTable::GetPointGNSSbyIndex(int index) const {
    return InMemory() && Holds(index) ? std::optional(fPoints[index - 1]) : std::nullopt;
}

int TGeoTable::FirstSelectedIndex() {
    for (int index = 1; InMemory() && Holds(index); ++index)
        if (fPoints[index - 1].selected) return fIndex = index;
    return -1;
}

int TGeoTable::LastSelectedIndex() {
    for (int index = GetCount(); InMemory() && Holds(index); --index)
        if (fPoints[index - 1].selected) return fIndex = index;
    return -1;
}

// ------------------------------------------------------------------------------------------------------- searching

// A grid changes behind the table's back, so its indexes serve one question only.
const std::vector<int>& TGeoTable::IndexesOf(const QString& name) {
    if (!fByName || !InMemory()) {
        fByName.emplace();
        for (int index = 1; Holds(index); ++index) (*fByName)[GetNrCXYHbyIndex(index)->name].push_back(index);
    }
    static const std::vector<int> none;
    const auto found = fByName->constFind(name);
    return found == fByName->cend() ? none : *found;
}

bool TGeoTable::NrExists(const QString& name) {
    const std::vector<int>& indexes = IndexesOf(name);
    return !indexes.empty() && MoveTo(indexes.front());
}

std::optional<TGeoPoint> TGeoTable::GetPointByName(const QString& name) {
    return NrExists(name) ? GetPoint() : std::nullopt;
}

bool TGeoTable::MoveToNearest(double X, double Y, const std::function<bool(int index)>& accepts) {
    if (!fByPlace || !InMemory()) {
        std::vector<PointTree::Place> places;
        for (int index = 1; Holds(index); ++index)
            if (const auto point = GetNrCXYHbyIndex(index); point->IsPlaced() && std::isfinite(point->X + point->Y))
                places.push_back({point->X, point->Y, index});
        fByPlace.emplace(std::move(places));
    }
    return MoveTo(fByPlace->Nearest(X, Y, accepts));
}

std::optional<TGeoTable::Found<TGeoPointGNSS>> TGeoTable::GetPointGNSSnearestToXY(double X, double Y,
                                                                                  quint8 sourceType) {
    const auto fits = [&](int index) {
        return sourceType == kAnySource || fPoints[index - 1].sourceType == sourceType;
    };
    if (!InMemory() || !MoveToNearest(X, Y, fits)) return {};
    const TGeoPointGNSS& point = fPoints[fIndex - 1];
    return Found<TGeoPointGNSS>{point, std::hypot(point.x - X, point.y - Y)};
}

std::optional<TGeoTable::Found<TGeoPoint>> TGeoTable::GetNrCXYHnearestToXY(double X, double Y) {
    const auto point = Nearest({X, Y});
    if (!point) return {};
    return Found<TGeoPoint>{*point, std::hypot(point->X - X, point->Y - Y)};
}

std::optional<TGeoPoint> TGeoTable::Nearest(const NearestQuery& query) {
    const auto fits = [&](int index) { return !query.requireHeight || GetNrCXYHbyIndex(index)->HasZ(); };
    if (query.name.isEmpty()) return MoveToNearest(query.X, query.Y, fits) ? GetPoint() : std::nullopt;
    std::vector<PointTree::Place> namesakes;
    for (const int index : IndexesOf(query.name))
        if (const auto point = GetNrCXYHbyIndex(index); point->IsPlaced())
            namesakes.push_back({point->X, point->Y, index});
    return MoveTo(PointTree(std::move(namesakes)).Nearest(query.X, query.Y, fits)) ? GetPoint() : std::nullopt;
}

}  // namespace gis
