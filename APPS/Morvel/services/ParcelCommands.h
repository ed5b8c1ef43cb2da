#pragma once
#include "COMMON/CAD/parcels/UldkService.h"

// The parcel commands: a driver, the service's operation that it runs, and the side of the host that picks and draws.
// Point lists have X north and Y east.
namespace morvel {

class TMrvGeoportalCad {
public:
    // What both the methods of a command and its side of the host do.
    class IHostSide {
    public:
        virtual ~IHostSide() = default;
        virtual void DrawEntities(const cad::Ref<cad::ICadModelEntities>& entities) = 0;  // throws when it fails
        virtual void ShowPrompt(const QString& title, const QString& message) = 0;
        virtual bool Prepare() = 0;  // true: Unprepare is due at the end
        virtual void Unprepare() = 0;
        virtual int GetPoints(cad::TPointList& points) = 0;  // in the drawing's system; not 0 ends the command
    };

    class IMethods : public IHostSide {
    public:
        virtual int Run(cad::ICadModelEntities& entities, cad::TPointList& points) = 0;  // in 1992; a ServiceCode
        virtual bool HasMetGaps() const = 0;                                             // in the last Run
        virtual void AddEntities(TMrvGeoportalCad& sender, const cad::ICadModelEntity& entity) = 0;
        virtual void SetOriginalCoordSys(const QString& name, const QString& epsg) = 0;
    };

    // One batch for each answer of GetPoints. Nothing of a batch that fails is drawn.
    void Run(IMethods& methods);
    static void ProgressUpdate(double percent, const QString& description, bool& goOn);

    QString UklWsp, Epsg;
    cad::Ref<cad::ICadModelEntities> CadModel;  // of the current batch

private:
    struct Outcome;
    void RunBatch(IMethods& methods, cad::TPointList& points);
    Outcome Collect(IMethods& methods, cad::TPointList& points);
};

class TStdMrvGeoportalCad : public TMrvGeoportalCad::IMethods {
public:
    enum TGetPointBy { gpbPoint, gpbLine, gpbPolygon, gpbSelection };

    class ITandem : public TMrvGeoportalCad::IHostSide {
    public:
        virtual bool DrawLabel() const = 0;
    };

    TStdMrvGeoportalCad(TGetPointBy by, ITandem& tandem) : fBy(by), fTandem(tandem) {}  // which outlives it
    static std::unique_ptr<IMethods> StdMethodsFactory(TGetPointBy by, ITandem& tandem);

    void DrawEntities(const cad::Ref<cad::ICadModelEntities>& entities) override { fTandem.DrawEntities(entities); }
    void ShowPrompt(const QString& title, const QString& message) override { fTandem.ShowPrompt(title, message); }
    bool Prepare() override { return fTandem.Prepare(); }
    void Unprepare() override { fTandem.Unprepare(); }
    int GetPoints(cad::TPointList& points) override { return fTandem.GetPoints(points); }

    int Run(cad::ICadModelEntities& entities, cad::TPointList& points) override;
    bool HasMetGaps() const override { return fHasMetGaps; }
    void AddEntities(TMrvGeoportalCad& sender, const cad::ICadModelEntity& entity) override;
    void SetOriginalCoordSys(const QString& name, const QString& epsg) override;

private:
    const TGetPointBy fBy;
    ITandem& fTandem;
    QString fOryginalUklWsp, fOryginalEpsg;
    bool fHasMetGaps = false;
};

}  // namespace morvel
