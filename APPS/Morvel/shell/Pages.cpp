#include "APPS/Morvel/shell/Pages.h"

#include <QCheckBox>
#include <QComboBox>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QStandardPaths>

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/exchange/SelectionEdits.h"
#include "COMMON/Misc/settings/InstalledPrograms.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Shell.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using namespace platform;

namespace morvel {
namespace {

using C = Configuration;
template <class Value>
struct Setting {
    const char *name, *caption;
    Value C::*field;
    const char* hint = "";
};

const Setting<double> kNumbers[] = {{"EditDrawingScale", "Skala rysunku 1:", &C::DrawingScale},
                                    {"EditMapScale", "Domyślna skala mapy 1:", &C::MapScale},
                                    {"EditSymbolRescale", "Przeskalowanie symboli:", &C::SymbolRescale},
                                    {"EditSymbolAngle", "Kąt symboli [°]:", &C::SymbolAngle,
                                     "Kierunek, od którego liczy się wskazany obrót symbolu (AutoCAD i pokrewne)."},
                                    {"EditLinetypeScale", "Skala linii:", &C::LinetypeScale},
                                    {"ValEditDBSearchRadius", "Promień przeszukiwania:", &C::SearchRadius}};
const struct {
    const char* title;
    std::vector<Setting<bool>> boxes;
} kSwitches[] = {
    {"Kreślenie",
     {{"CheckBoxAttrib", "Edycja atrybutów (mapa obiektowa)", &C::AttributeMode},
      {"CheckBoxBlocked", "Program zablokowany podczas kreślenia", &C::BlockedWhileDrawing,
       "Morvel czeka na koniec polecenia w programie CAD. Przy edycji atrybutów czeka zawsze."},
      {"CheckBoxLinetypeScale", "Stosuj skalę linii", &C::UseLinetypeScale},
      {"CheckBoxColorByLayer", "Kolor według warstwy", &C::ColorByLayer},
      {"CheckBoxGroupFills", "Grupuj wypełnienia", &C::GroupFills},
      {"CheckBoxInteliGroup", "Inteligentne wypełnienia", &C::SmartFills},
      {"CheckBoxLeader", "Odnośnik z aktywnymi cechami", &C::LeaderActiveProperties,
       "Czy użyć aktywnych cech do narysowania odnośnika. Jesli wyłączone, użyte zostaną cechy tekstu."},
      {"CheckBoxRot90", "Rot. 90", &C::Rot90}}},
    {"Program CAD",
     {{"CheckBoxAlwaysOnTop", "Zawsze na wierzchu", &C::AlwaysOnTop},
      {"CheckBoxMultipleFiles", "Praca na wielu plikach", &C::MultipleFiles},
      {"CheckBoxNoBlockAttributes", "Nie używaj atrybutów bloków", &C::NoBlockAttributes},
      {"CheckBoxGroupAsBlock", "Bloki zamiast grup", &C::GroupAsBlock},
      {"CheckBox3dPolyline", "Polilinie 3D", &C::Use3dPolyline},
      {"CheckBoxSmartText", "Gotowy tekst przy kursorze", &C::UseSmartText},
      {"CheckBoxEmbedLineStyles", "Osadź style linii w rysunku", &C::EmbedLineStyles},
      {"CheckBoxTextDialog", "Ustaw \"okno dialogowe\" zamiast edytora tekstu\n(MicroStation)", &C::TextDialogBox}}}};

C& Config() { return Morvel().Config; }

}  // namespace

SettingsPage::SettingsPage(std::function<void()> onChange) : fOnChange(std::move(onChange)) {
    auto* sheet = new QWidget;
    auto* column = new QVBoxLayout(sheet);
    AddMapValues(AddGroup(*column, u"Mapa"_s));
    for (const auto& [title, boxes] : kSwitches) {
        FieldRows& rows = AddGroup(*column, title);
        rows.setVerticalSpacing(2);
        for (const Setting<bool>& setting : boxes) {
            auto* box = new QCheckBox(setting.caption);
            box->setObjectName(setting.name);
            box->setToolTip(setting.hint);
            rows.Wide(box);
            connect(box, &QCheckBox::clicked, [this, field = setting.field](bool on) { Change(field, on); });
            fShowValues.push_back([=] { box->setChecked(Config().*setting.field); });
        }
    }
    column->addStretch();
    setWidget(sheet);
    setWidgetResizable(true);
    setFrameShape(NoFrame);
    sheet->setAutoFillBackground(false);
    viewport()->setAutoFillBackground(false);
    OnClick(findChild<QCheckBox*>(u"CheckBoxTextDialog"_s), [] {
        if (cad::Bridge().IsUstn()) cad::UstnSetTextEditorPreference(Config().TextDialogBox);
    });
}

template <class Value>
void SettingsPage::Change(Value Configuration::*field, const Value& value) {
    Config().*field = value;
    fOnChange();
    Fill();
}

void SettingsPage::AddMapValues(FieldRows& rows) {
    auto* schema = new QComboBox;
    schema->addItems({u"2013"_s, u"2015"_s, u"2021"_s});
    rows.Row({{u"Wersja schematu:"_s, schema}});
    connect(schema, &QComboBox::textActivated, [this](const QString& year) { Change(&C::SchemaYear, year.toInt()); });
    fShowValues.push_back([=] { schema->setCurrentText(QString::number(Config().SchemaYear)); });

    auto* defaults = new QLineEdit;
    defaults->setToolTip(u"Atrybuty nowych obiektów, np. zrodlo=O;numerOperatu=P.1465.2024.12"_s);
    rows.Row({{u"Atrybuty domyślne:"_s, defaults}});
    connect(defaults, &QLineEdit::editingFinished,
            [=, this] { Change(&C::DefaultAttributes, defaults->text().trimmed()); });
    fShowValues.push_back([=] { defaults->setText(Config().DefaultAttributes); });

    for (const Setting<double>& number : kNumbers) {
        auto* edit = new QLineEdit;
        edit->setObjectName(number.name);
        edit->setToolTip(number.hint);
        rows.Row({{number.caption, edit}});
        connect(edit, &QLineEdit::editingFinished, [=, this] {
            const double typed = misc::StrToFloatInv(edit->text());
            constexpr double kLargest = 1'000'000;  // no map is on a smaller scale
            const bool fits = misc::IsFloatText(edit->text()) && std::abs(typed) <= kLargest &&
                              (typed > 0 || number.field == &C::SymbolAngle);
            Change(number.field, fits ? typed : Config().*number.field);
        });
        fShowValues.push_back([=] { edit->setText(misc::FloatToStrInv(Config().*number.field)); });
    }
}

void SettingsPage::Fill() {
    for (const auto& show : fShowValues) show();
}

TablesPage::TablesPage() : fFiles(new QListWidget) {
    auto* hint = new QLabel(u"Z tych wykazów brane są numery i wysokości punktów. Plik można też upuścić na okno."_s);
    hint->setWordWrap(true);
    auto* column = new QVBoxLayout(this);
    auto* buttons = new QHBoxLayout;
    column->addWidget(hint);
    column->addWidget(fFiles);
    column->addLayout(buttons);
    const auto add = [&](const QString& caption, std::function<void()> command) {
        auto* button = new QPushButton(caption);
        OnClick(button, std::move(command));
        buttons->addWidget(button);
        return button;
    };
    add(u"Dołącz..."_s, [this] { ChooseFiles(); });
    fDetach = add(u"Odłącz"_s, [this] {
        Morvel().Tables.Detach(fFiles->currentRow());
        Fill();
    });
    fView = add(u"Podgląd"_s,
                [this] { StartSuiteProgram(u"Pointra"_s, {Morvel().Tables.At(fFiles->currentRow()).FilePath}); });
}

void TablesPage::ChooseFiles() {
    Prompts::FileQuestion question{.title = u"Dołącz wykaz współrzędnych"_s, .filter = u"Wszystkie pliki (*)"_s};
    for (const QString& path : Prompts::The().OpenFiles(question).value_or(QStringList())) Attach(path);
}

void TablesPage::Attach(const QString& path) {
    if (const auto attached = Morvel().Tables.Attach(path); !attached)
        Prompts::The().Tell(attached.error(), Prompts::Icon::Error);
    Fill();
}

void TablesPage::Fill() {
    fFiles->clear();
    for (int i = 0; i < Morvel().Tables.Count(); ++i) {
        const gis::TGeoTable& table = Morvel().Tables.At(i);
        const QString name = table.FilePath.isEmpty() ? u"Nowe punkty"_s : QFileInfo(table.FilePath).fileName();
        fFiles->addItem(u"%1 (punktów: %2)"_s.arg(name, QString::number(table.GetCount())));
    }
    fFiles->setCurrentRow(fFiles->count() - 1);
    for (QWidget* button : {fDetach, fView}) button->setEnabled(fFiles->count() > 0);
}

void StartSuiteProgram(const QString& name, const QStringList& arguments) {
    QString path = QStandardPaths::findExecutable(name.toLower(), {ProgramFolder()});
    if (path.isEmpty()) path = misc::FindInstalledProgram(name + u".exe"_s);
    Morvel().Window().ShowInFront(false, false);  // or it would hide the other's windows; back with the next command
    const bool sharesHost = name == u"Pointra";
    if (path.isEmpty() || !(sharesHost ? cad::CadStartProgramLinked(path, arguments) : StartProgram(path, arguments)))
        Prompts::The().Tell(u"Nie znaleziono programu %1."_s.arg(name), Prompts::Icon::Warning);
}

}  // namespace morvel
