#pragma once
#include <functional>
#include <memory>

#include "COMMON/GisCommons/tables/GeoTableAbstract.h"
#include "COMMON/GisCommons/tables/PointTree.h"

namespace cad {

// Three tools for the host's drawing, and their way to the coordinate tables of the program. There is one at a time.
class TMorvelService {
public:
    class IMorvelService {
    public:
        virtual ~IMorvelService() = default;
        virtual double GetSearchRadius() = 0;
        virtual gis::TAbstractGeoTable* GetCoordTable() = 0;  // over all tables; may be null
    };

    // Throws std::logic_error while there is one.
    static TMorvelService& Create(std::shared_ptr<IMorvelService> callback);
    static TMorvelService* Instance();  // null when there is none
    static void FreeInstance();

    bool CoordFilesEnabled() const;  // the tables hold a point

    // In the tool's window. True when the user starts it; until then he may have selected other texts.
    bool AskHowToChangeElevations();
    void TranslacjaZaokraglenieRzednych(const std::function<void()>& beginUndoStep);  // as ChangeSelectedElevations
    // By the settings of that tool's window; false when the text is to stay. x is north, y east.
    bool TranslateSingleH(double x, double y, double z, QString& text, double& newZ) const;

    // What had a height in the tables when that tool began, the nearest first.
    std::vector<gis::TGeoPoint> ListedWithin(double x, double y, double reach) const;
    // Where a chamber's cover and bottom are listed in one place, it is the one more like the former.
    static std::optional<double> HeightOfNearest(const std::vector<gis::TGeoPoint>& listed, double former);

    void SplaszczRysunek();  // onto the height 0
    void CropMap();          // starts a command of the AutoCAD family, which goes on by itself

private:
    explicit TMorvelService(std::shared_ptr<IMorvelService> callback) : fCallback(std::move(callback)) {}

    const std::shared_ptr<IMorvelService> fCallback;
    std::vector<gis::TGeoPoint> fListed;  // with a height, as the texts are changed
    gis::PointTree fByPlace{{}};
};

}  // namespace cad
