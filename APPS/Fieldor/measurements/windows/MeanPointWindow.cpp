// A point determined several times becomes one.
#include "APPS/Fieldor/core/pointlist/windows/ChoosePointsDialog.h"
#include "APPS/Fieldor/core/points/windows/CollisionByHandDialog.h"
#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/windows/ExcludedRows.h"
#include "APPS/Fieldor/core/tasks/windows/TaskSketch.h"
#include "APPS/Fieldor/measurements/MeanPoint.h"
#include "PLATFORM/data/Query.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"

namespace fieldor {
namespace {

constexpr QStringView kMeanNr = u"N1";  // it lies at X1, Y1 and H1

class TFSrednia : public TaskWindow {
public:
    TFSrednia(Session& session, QWidget* owner, const TaskDescription& what) : TaskWindow(session, owner, what) {
        PaintExcluded(*Grid);
    }
    void SBCalcClick() override;
    void FindClosePoints();

private:
    bool IsMember(const QString& nr);
    void StoreMean(const Determination& mean);
    std::optional<std::vector<Determination>> RowPoints();
    void AddPoints(const std::vector<Punkt>& group, std::int64_t mean);  // 0: a new one
    static inline double fRadius = 0;                                    // searched last
};

bool TFSrednia::IsMember(const QString& nr) {
    bool isMember = false;
    for (int row = 0; row < Dt.Count(); ++row) Dt.Peek(row, [&] { isMember |= PktNrOf(Dt[u"Nr"].Text()) == nr; });
    return isMember;
}

void TFSrednia::StoreMean(const Determination& mean) {
    platform::Field& number = Ms[kMeanNr];
    const QString item = number.Text(), code = PktKodOf(item);
    const PointXY at = mean.at.value_or(PointXY());
    const QString stored =
        Program().Points().SaveResult({&Ms, number.Name()}, {item, at.X, at.Y, mean.H.value_or(0), code},
                                      {.heights = mean.at ? Heights::FromPoint : Heights::Alone,
                                       .run = CurrentRun(),
                                       .isMadeOfIt = IsMember(PktNrOf(item))});
    if (!stored.isEmpty()) number.Set(PktItem(stored, code));
}

// Nothing when a row has no point.
std::optional<std::vector<Determination>> TFSrednia::RowPoints() {
    const platform::KeptRow here(Dt);
    std::vector<Determination> points;
    for (Dt.First(); !Dt.Eof(); Dt.Next()) {
        if (IsExcluded(Dt)) continue;
        if (PktNrOf(Dt[u"Nr"].Text()).isEmpty()) {
            Program().Mesg().error(QStringLiteral("Brak numeru punktu"));
            return {};
        }
        Dt.Edit();
        Dt.Post();  // brings the point
        const TaskValues row = RowValues();
        if (!row.Point() && !row.Number("H")) {
            if (const QString nr = PktNrOf(row.Text("Nr")); !nr.isEmpty())
                Program().Mesg().error(NoPosition(row.Setup(), nr));
            return {};
        }
        points.push_back({row.Point(), row.Number("H")});
    }
    return points;
}

void TFSrednia::SBCalcClick() {
    Ms.PostIfModified();
    const auto points = RowPoints();
    if (!points) return;
    const auto mean = MeanPoint(*points);
    if (!mean) return Program().Mesg().error(mean.error());
    const std::optional<double> none;
    Ms[u"X1"].Set(mean->at ? mean->at->X : none);
    Ms[u"Y1"].Set(mean->at ? mean->at->Y : none);
    Ms[u"H1"].Set(mean->H);
    if (PktNrOf(Ms[kMeanNr].Text()).isEmpty())
        Program().Mesg().error(QStringLiteral("Pusta nazwa punktu uśrednionego"));
    else
        StoreMean(*mean);
    Ms.PostIfModified();
    Dt.Refresh();  // the differences
}

// What is found again stays with its mean, and further points join it.
void TFSrednia::AddPoints(const std::vector<Punkt>& group, std::int64_t mean) {
    if (!mean || !Ms.GoTo(mean)) {
        Ms.Append();
        Ms[kMeanNr].Set(group[0].Nr);
        Ms.Post();
    }
    for (const Punkt& point : group) {
        if (IsMember(point.Nr)) continue;
        Dt.Append();
        Dt[u"Nr"].Set(point.Nr);
        Dt.Post();
    }
}

void TFSrednia::FindClosePoints() {
    const auto text = platform::Prompts::The().Input(QStringLiteral("Wyszukanie punktów bliskich"),
                                                     QStringLiteral("Podaj promień wyszukiwania"),
                                                     Program().Format().FloatToStrDist(fRadius));
    if (!text) return;
    const auto radius = platform::ReadNumber(*text, platform::DecimalMark::Either);
    if (!radius) throw platform::DataError(QStringLiteral("'%1' nie jest liczbą").arg(*text));
    fRadius = *radius;
    std::vector<Punkt> points = Program().The<TDlgListPkt>().Choose();
    std::erase_if(points, [this](const Punkt& point) { return !Program().Points().IsPlaced(point); });
    const MessageMode batch(Program().Mesg(), TMsgType::mtWsad);
    QHash<QString, std::int64_t> means;
    platform::Query mean(Ms.Data(), "select N1, ID from MASTER where Type = 'SRD'");
    for (mean.Open(); !mean.Eof(); mean.Next()) means[PktNrOf(mean.Text(u"N1"))] = mean.Integer(u"ID");
    const auto groups = ClosePoints(points, fRadius);
    for (const auto& group : platform::Stepping(windowTitle(), groups)) AddPoints(group, means.value(group[0].Nr));
}

TaskOutcome Differences(const TaskValues& header, const TaskValues& row) {
    TaskOutcome differences;
    for (const auto& [difference, value, mean] : {std::tuple{"dX", "X", "X1"}, {"dY", "Y", "Y1"}, {"dH", "H", "H1"}})
        if (const auto v = row.Number(value), m = header.Number(mean); v && m)
            differences.push_back({difference, *v - *m});
    return differences;
}

void DrawSketch(SketchCalls& szkic, TaskWindow& window) {
    TaskSketch(szkic, window.Ms).Point(1, 0);
    platform::Table& rows = window.Dt;
    for (rows.First(); !rows.Eof(); rows.Next()) szkic.PktXY(rows[u"Nr"], rows[u"X"], rows[u"Y"], 1);
}

const TaskDescription kSrednia = {
    .window = "TFSrednia",
    .code = "SRD",
    .caption = "Wyliczenie średniej XYH",
    .menu = "Średnia",
    .calcCaption = "&Oblicz",
    .header = {{"Średnia", {{"N1", "Numer punktu", kNewPoint}}}},
    .rows = {{.name = "Nr", .caption = "Nr", .kind = kNumber, .width = 12},
             {"X", "X", kDist, true, 12},
             {"Y", "Y", kDist, true, 12},
             {"H", "H", kHeight, true},
             {.name = "TYPE", .readOnly = true, .visible = false},
             {.name = "dX", .caption = "dX", .width = 8, .computed = true},
             {.name = "dY", .caption = "dY", .width = 8, .computed = true},
             {.name = "dH", .caption = "dH", .kind = kHeight, .width = 8, .computed = true}},
    .rowNumber = "Nr",
    .rowsKnown = true,
    .deriveRow = Differences,
    .list = {{"N1", "Numer"}},
    .buttons = {{"SBWylacz", "Wyłącz", "Wyłącz z obliczeń", ExcludeRow},
                {"SBMas1", "Z listy...", "Dodanie punktów z listy", Call<&TaskWindow::SBMas1Click>}},
    .menuItems = {{"Bliskie1", "Porównanie punktów bliskich", "", Call<&TFSrednia::FindClosePoints>}},
    .report = {{"Obliczenie średniej XYH (%s)", {"N1"}},
               {""},
               {"Średnia:   Nr: %5s   X: %10s  Y: %10s  H: %10s", {"N1", "X1", "Y1", "H1"}},
               {""},
               {"Punkty uśredniane:"},
               kReportGrid},
    .draw = DrawSketch,
};
const KnownWindow kThis = Known<TFSrednia>(kSrednia);

}  // namespace
}  // namespace fieldor
