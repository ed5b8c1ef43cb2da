// Which columns the window of points shows.
#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/pointview/windows/PointTableWindow.h"
#include "APPS/Fieldor/core/pointview/windows/VisibleColumnsDialog.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {
namespace {

const QString kSection = QStringLiteral("FPunktyFieldsVisibility");
constexpr size_t kFirstOther = 6;  // of the fields that belong to "Inne"

const struct {
    const char* field;
    std::vector<const char*> lines;
} kLegends[] = {
    {"ZRD", {"Sposób pozyskania danych ", "1 = ustalony)", "2 = nieustalony)"}},
    {"STB",
     {"KOD STABILIZACJI", "1 = brak informacji", "2 = niestabilizowany", "3 = znak naziemny",
      "4 = znak naziemny i podziemny", "5 = znak podziemny", "6 = szczegół terenowy I grupy dokładnościowej"}},
    {"BPP", {"Informacja dotycząca spełnienia standardów dokładnościowych", "1 = spełnia)", "2 = nie spełnia"}}};

}  // namespace

// The job remembers them by the places of the fields.
std::vector<bool> TFPunkty::RememberedColumns() const {
    const platform::IniFile options(fSession.Job().File(kOptionsFile));
    std::vector<bool> shown{false};
    for (size_t i = 1; i < fPoints->Fields().size(); ++i)
        shown.push_back(options.ReadBool(kSection, QString::number(i), true));
    return shown;
}

// That shows and hides the field; nullptr: none does.
QCheckBox* TFPunkty::BoxOf(size_t field) const {
    const QString& name = fPoints->Fields()[field]->Name();
    if (name == u"Code") return Kod;
    if (name == u"X" || name == u"Y") return XY;
    if (name == u"H") return H;
    if (name == u"Type") return Typ;
    return field >= kFirstOther ? Inne : nullptr;
}

void TFPunkty::ShowField(size_t i, bool on) {
    platform::Field& field = *fPoints->Fields()[i];
    field.Visible = on && (field.Exists() || field.IsCalculated());
    Grid()[field.Name()].visible = field.Visible;
}

void TFPunkty::ShowColumns() {
    const std::vector<bool> remembered = RememberedColumns();
    for (size_t i = 1; i < remembered.size(); ++i) {
        const QCheckBox* box = BoxOf(i);
        ShowField(i, remembered[i] && (!box || box->isChecked()));
    }
    Grid().Redraw();
}

void TFPunkty::SwitchColumns(const QCheckBox* box) {
    const std::vector<bool> remembered = RememberedColumns();
    for (size_t i = 1; i < remembered.size(); ++i)
        if (const QCheckBox* own = BoxOf(i); own == box || (own && box == Inne))
            ShowField(i, own->isChecked() && (own != Inne || remembered[i]));
    Grid().Redraw();
}

void TFPunkty::ChooseColumns() {
    std::vector<TDlgPktColumns::Line> lines;
    for (size_t i = 1; i < fPoints->Fields().size(); ++i) {
        const platform::Field& field = *fPoints->Fields()[i];
        lines.push_back({field.DisplayLabel, field.Visible});
    }
    if (!TDlgPktColumns().Ask(lines)) return;
    platform::IniFile options(fSession.Job().File(kOptionsFile));
    for (size_t i = 0; i < lines.size(); ++i) {
        ShowField(i + 1, lines[i].shown);
        options.WriteBool(kSection, QString::number(i + 1), lines[i].shown);
        QCheckBox* box = BoxOf(i + 1);
        if (box != Kod && box != H && box != Typ) continue;
        const QSignalBlocker quiet(box);
        box->setChecked(lines[i].shown);
    }
    Grid().Redraw();
    if (!fSession.Job().IsReadOnly()) KeepSettings(options);
}

void TFPunkty::HideColumn() {
    const QString field = Grid().SelectedField();
    if (field.isEmpty()) return;
    (*fPoints)[field].Visible = Grid()[field].visible = false;
    Grid().Redraw();
}

void TFPunkty::ShowLegend() {
    const QString field = Grid().SelectedField();
    const auto legend = std::ranges::find(kLegends, field, [](const auto& l) { return QLatin1String(l.field); });
    if (legend == std::end(kLegends)) return Grid().BeginEdit();
    const MessageMode lines(fSession.Mesg(), TMsgType::mtWsad);
    for (const char* line : legend->lines) fSession.Mesg().msg(QString::fromUtf8(line));
}

}  // namespace fieldor
