#pragma once
#include <QDateTime>
#include <QHash>
#include <expected>
#include <functional>
#include <memory>
#include <vector>

#include "COMMON/GisCommons/tables/GeoTableAbstract.h"
#include "COMMON/GisCommons/tables/PointTree.h"

namespace gis {

struct TGeoPointGNSS {
    int id = 0;
    QString longName, name, code;
    double x = 0, y = 0, h = 0;
    double lat = 0, lon = 0, eh = 0;  // degrees; the height above the ellipsoid
    QDateTime time;
    quint8 sourceType = 0;
    bool selected = false;
    QString mdata, xdata;

    bool operator==(const TGeoPointGNSS&) const = default;
};

// Only gttMemory and gttNvGrid hold points.
enum TGeoTableType { gttFile, gttNvGrid, gttDB, gttBinFile, gttBinFileGNSS, gttMemory };

// Where a table of the type gttNvGrid keeps its points; see TitledColumns() in grid/GeoTableStringGrid.h.
class GeoTableRows {
public:
    virtual ~GeoTableRows() = default;
    virtual int Count() const = 0;
    virtual TGeoPoint Read(int row) const = 0;
    virtual bool Write(const TGeoPoint& point) = 0;
};

// The general table. It takes points only while it is active; CreateMemoryGeoTable() gives one that is ready.
class TGeoTable : public TAbstractIndexedGeoTable {
public:
    static constexpr quint8 kAnySource = 255;

    TGeoTableType GeoTableType = gttFile;
    QString FilePath;  // for its owner; the table doesn't use it
    std::unique_ptr<GeoTableRows> NvGrid;
    bool Active() const { return fActive; }
    void SetActive(bool on);

    bool First() override;
    bool Last() override;
    bool Next() override;
    bool Prior() override;
    int GetIndex() const override { return fIndex; }
    void SetIndex(int index) override { fIndex = index; }
    int GetCount() const override;  // -1 while it is inactive, and for the types that hold nothing
    bool IsEmpty() const override { return GetCount() <= 0; }

    void Delete() override;  // the cursor then stands on the following point
    void Clear() override;
    bool AddPoint(const TGeoPoint& point) override;  // false for a point without a name
    bool AddPointGNSS(TGeoPointGNSS point);
    void UpdatePointGNSS(const TGeoPointGNSS& point);  // at the cursor

    std::optional<TGeoPoint> GetPoint() const override { return GetNrCXYHbyIndex(fIndex); }
    std::optional<TGeoPoint> GetNrCXYHbyIndex(int index) const;
    std::optional<TGeoPointGNSS> GetPointGNSSbyIndex(int index) const;

    // These leave the cursor on what they find, and where it was when they find nothing.
    bool NrExists(const QString& name);
    std::optional<TGeoPoint> GetPointByName(const QString& name) override;
    template <class Point>
    struct Found {
        Point point;
        double distance;
    };
    std::optional<Found<TGeoPointGNSS>> GetPointGNSSnearestToXY(double X, double Y, quint8 sourceType = kAnySource);
    std::optional<Found<TGeoPoint>> GetNrCXYHnearestToXY(double X, double Y);
    std::optional<TGeoPoint> Nearest(const NearestQuery& query) override;
    int FirstSelectedIndex();  // -1: none
    int LastSelectedIndex();
    bool HasSelectedPoints() { return FirstSelectedIndex() != -1; }

    // Appends the points of a point file, or none of them. The error is a text for the user.
    std::expected<void, QString> ImportFile(const QString& path);
    std::expected<void, QString> ImportText(const QString& text);

    // Text files in code page 1250. False, and an older file stays: the table is empty or the file can't be written.
    // They show their progress; what is written when the user stops them stays.
    bool ExportFile(const QString& path);  // number, X, Y, H, code; in quotes for ".csv", else between tabs
    bool ExportFile2(const QString& path, bool onlySelected);  // all fields, between tabs, below their names
    // `fields`: some of "N;X;Y;H;CODE;LAT;LON;EH;TYPE;DATA;XDATA;DESC".
    bool ExportFile3(const QString& fields, const QString& separator, bool addHeader, const QString& path,
                     bool onlySelected);
    struct ExportNumbers {
        double xMultiplier, yMultiplier;
        bool reverseXY;
        int precXY, precH, precBL;
    };
    bool ExportFile4(const QString& fields, const QString& separator, bool addHeader, const QString& path,
                     bool onlySelected, const ExportNumbers& numbers);

private:
    bool Holds(int index) const { return index >= 1 && index <= GetCount(); }
    bool InMemory() const { return GeoTableType == gttMemory; }
    bool MoveTo(int index);
    bool MoveToNearest(double X, double Y, const std::function<bool(int index)>& accepts);
    void ForgetIndexes();

    bool fActive = false;
    int fIndex = 0;
    std::vector<TGeoPointGNSS> fPoints;
    // Made by the first question after a change.
    std::optional<QHash<QString, std::vector<int>>> fByName;
    std::optional<PointTree> fByPlace;
    const std::vector<int>& IndexesOf(const QString& name);
};

}  // namespace gis
