#pragma once
#include <QLineEdit>
#include <QTabBar>

#include "APPS/Fieldor/areas/terrain/Measurement.h"
#include "APPS/Fieldor/areas/terrain/VolumeFile.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"
#include "PLATFORM/ui/TwoLists.h"

namespace fieldor {

class Session;
class SketchCalls;

// The volume above a level, or between two surfaces, from lists of the job's points. It is no task: its state lives in
// the window, and in the files that the user saves.
class TFMasy : public platform::Form {
    Q_OBJECT
public:
    TFMasy(Session& session, QWidget* owner);

private:
    enum Which { kUpper, kLower };
    struct Surface {
        std::vector<Punkt> points;
        terrain::TTriangulation T;
        terrain::Measurement found;
    };
    struct Result {
        std::vector<Punkt> boundary;
        std::array<Surface, 2> surfaces;
        double poziomOdn = 0, vol = 0;
        QStringList doubts;
    };

    // The window (TFMasy.cpp)
    QLayout* MakeButtons();
    QLayout* MakeInputs();
    void AddChoosers();
    void ShowMode();
    void ShowList(Which which);
    void FillSourceList();
    QStringList Possible(QStringList numbers, const std::vector<Punkt>& points) const;
    void TellNotChosen(const QStringList& later);
    void ChooseBy(QString& remembered, const QString& title, const QString& prompt,
                  const std::function<std::function<bool(const Punkt&)>(const QString& answer)>& test);
    void TakePlot();
    void Save();
    void Open();
    QString StoreFromFile(const Punkt& point);
    void StorePointsFromFile(terrain::VolumeFile& file);
    void StorePlotFromFile(const QString& nr, const std::vector<Punkt>& boundary);
    bool IsDifferenceMode() const { return RBTypObliczen->ItemIndex() == 1; }
    QStringList Chosen(Which which) const;

    // The calculation and what shows it (MasyResults.cpp)
    bool Calculate();  // false: there is no volume, and the user knows why
    std::expected<Result, QString> Measure();
    std::expected<terrain::Ring, QString> TakeBoundary(std::vector<Punkt>& tab);
    Surface LoadListIntoTriangulation(Which which, const QStringList& flatCorners);
    QString Overlap(const Surface& upper, const Surface& lower, double level);
    void PrintReport();
    void ReportPointBlock(const Surface& surface, double boundaryArea);
    void ShowSketch();
    void DrawVolumeSketch(SketchCalls& szkic);
    void Show3D();

    Session& fSession;
    platform::RadioGroup* RBTypObliczen;
    QLineEdit *Obwodnica, *Poziom;
    QWidget* fLevel;  // with its label
    QTabBar* TabWyborListy;
    platform::TwoLists* fLists;
    std::vector<Punkt> fPoints;  // of its entries
    PointKeys fKeys;
    Which fShown = kUpper;
    QStringList fHidden;  // the list of the other surface
    std::optional<Result> fResult;
};

}  // namespace fieldor
