#include "APPS/Morvel/exchange/ExportWindow.h"

#include <QCheckBox>
#include <QComboBox>
#include <QDateEdit>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <QRadioButton>
#include <QSpinBox>
#include <QTabWidget>

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using namespace platform;

namespace morvel {
namespace {

bool Is2021() { return misc::SharedAttributeSettings().GesutSchemaVersion == 3; }

template <class Control, class... Arguments>
Control* Named(const char* name, const Arguments&... arguments) {
    auto* control = new Control(arguments...);
    control->setObjectName(name);
    return control;
}

QCheckBox* AddBox(QBoxLayout& to, const char* name, const QString& caption) {
    auto* box = Named<QCheckBox>(name, caption);
    to.addWidget(box);
    return box;
}

QHBoxLayout& AddRow(QBoxLayout& to) {
    auto* row = new QHBoxLayout;
    to.addLayout(row);
    return *row;
}

}  // namespace

TGML_ExportFrm::TGML_ExportFrm(QWidget* parent) : Form(parent) {
    setWindowTitle(u"Eksport do GML"_s);
    setWindowFlag(Qt::Dialog);
    auto* pages = new QTabWidget;
    pages->addTab(CreateSettingsPage(), u"Ustawienia"_s);
    pages->addTab(CreateAdvancedPage(), u"Zaawansowane"_s);
    auto* column = new QVBoxLayout(this);
    column->addWidget(pages);
    AddButtons(*column, {{u"OK"_s, ModalResult::Ok}, {u"Anuluj"_s, ModalResult::Cancel}});
    for (QCheckBox* box : {CheckBoxDiff, CheckBoxJednakowaData, CheckBoxRoundCoords})
        connect(box, &QCheckBox::toggled, this, &TGML_ExportFrm::EnableControls);
    OnShow = [this] { FormShow(); };
    OnCloseQuery = [this] { return FormCloseQuery(); };
}

QWidget* TGML_ExportFrm::CreateSettingsPage() {
    auto* page = new QWidget;
    auto& column = *new QVBoxLayout(page);
    column.addWidget(new QLabel(u"Zawartość:"_s));
    column.addWidget(CheckListBoxBaseSelect = Named<QListWidget>("CheckListBoxBaseSelect"));
    CheckBoxRedakcyjne = AddBox(column, "CheckBoxRedakcyjne", u"Elementy redakcyjne"_s);
    CheckBoxRedakcyjne->setChecked(true);
    CheckBoxCoverProc = AddBox(column, "CheckBoxCoverProc", u"Wykrywanie powierzchni pokrycia terenu"_s);
    CheckBoxDiff = AddBox(column, "CheckBoxDiff", u"Twórz plik różnicowy"_s);

    column.addWidget(fSource = new QWidget);
    auto& source = *new QVBoxLayout(fSource);
    source.setContentsMargins(20, 0, 0, 0);
    source.addWidget(new QLabel(u"Ścieżka do pliku źródłowego:"_s));
    QHBoxLayout& path = AddRow(source);
    auto* browse = new QPushButton(u"Wybierz..."_s);
    path.addWidget(EditOldPath = Named<QLineEdit>("EditOldPath"));
    path.addWidget(browse);
    OnClick(browse, [this] {
        Prompts::FileQuestion question{.title = u"Plik źródłowy"_s, .filter = u"Pliki GML (*.gml *.xml)"_s};
        if (const auto chosen = Prompts::The().OpenFile(question)) EditOldPath->setText(*chosen);
    });
    return page;
}

QWidget* TGML_ExportFrm::CreateAdvancedPage() {
    auto* page = new QWidget;
    auto& column = *new QVBoxLayout(page);
    CheckBoxDiffWithoutOldUnchanged =
        AddBox(column, "CheckBoxDiffWithoutOldUnchanged", u"Bez niezmienionych elementów w pliku różnicowym"_s);
    CheckBoxExportOnlyVisibleLayers = AddBox(column, "CheckBoxExportOnlyVisibleLayers", u"Tylko włączone warstwy"_s);
    CheckBoxEksportBezAtrybutow = AddBox(column, "CheckBoxEksportBezAtrybutow", u"Elementy bez zapisanych atrybutów"_s);
    CheckBoxGM_ParseOldEntities =
        AddBox(column, "CheckBoxGM_ParseOldEntities", u"Uporządkuj atrybuty w obiektach zaimportowanych"_s);
    CheckBoxRemoveDuplicateVertices = AddBox(column, "CheckBoxRemoveDuplicateVertices", u"Usuń zdublowane werteksy"_s);

    QHBoxLayout& date = AddRow(column);
    CheckBoxJednakowaData = AddBox(date, "CheckBoxJednakowaData", u"Jednakowa data pomiaru dla nowych obiektów"_s);
    date.addWidget(DateEditJednakowaData = Named<QDateEdit>("DateEditJednakowaData", QDate::currentDate()));
    DateEditJednakowaData->setCalendarPopup(true);

    QHBoxLayout& rounding = AddRow(column);
    CheckBoxRoundCoords = AddBox(rounding, "CheckBoxRoundCoords", u"Zaokrąglaj współrzędne w GML"_s);
    rounding.addWidget(new QLabel(u"Precyzja:"_s), 1, Qt::AlignRight);
    rounding.addWidget(SpinEditCoordPrecision = Named<QSpinBox>("SpinEditCoordPrecision"));
    SpinEditCoordPrecision->setRange(0, 8);
    SpinEditCoordPrecision->setValue(2);

    QHBoxLayout& target = AddRow(column);
    target.addWidget(new QLabel(u"Docelowy system:"_s));
    target.addWidget(ComboBoxGmlType = Named<QComboBox>("ComboBoxGmlType"), 1);
    ComboBoxGmlType->addItem(u"Automatycznie"_s, int(kGmlOwn));
    ComboBoxGmlType->addItem(u"GEO-INFO"_s, int(kGmlGeoInfo));
    ComboBoxGmlType->addItem(u"WebEWID"_s, int(kGmlTurboEwid));
    ComboBoxGmlType->addItem(u"EwMapa"_s, int(kGmlEwMapa));

    RadioButtonGeoCS = Named<QRadioButton>("RadioButtonGeoCS", u"Geodezyjna"_s);
    AddGroup(column, u"Kolejność współrzędnych XY w GML"_s)
        .Wide(RadioButtonGeoCS)
        .Wide(Named<QRadioButton>("RadioButton2", u"Matematyczna"_s));
    RadioButtonGeoCS->setChecked(true);
    column.addStretch();
    return page;
}

void TGML_ExportFrm::FormShow() {
    const QString dozwolonebazy =
        Is2021() ? u",EGiB,GESUT,BDOT500,"_s : u",EGiB,GESUT,BDOT500,BDSOG,PRPOG,PRG,PKP,USR,"_s;
    QStringList bases, lines;
    if (const misc::Dictionary* known = misc::FindDictionaryByAttribute(u"odniesienieDoBazy"_s))
        for (const misc::DictionaryEntry& base : known->Entries())
            if (dozwolonebazy.contains(u',' + base.Value + u',') && !bases.contains(base.Value)) {
                bases << base.Value;
                lines << (base.Description.isEmpty() ? base.Value : base.Value + u" - "_s + base.Description);
            }
    if (bases != std::exchange(fOfferedBases, bases)) {
        CheckListBoxBaseSelect->clear();
        for (const QString& line : lines)
            (new QListWidgetItem(line, CheckListBoxBaseSelect))->setCheckState(Qt::Checked);
    }
    if (Is2021()) CheckBoxJednakowaData->setChecked(false);
    CheckBoxJednakowaData->setHidden(Is2021());
    DateEditJednakowaData->setHidden(Is2021());
    EnableControls();
}

void TGML_ExportFrm::EnableControls() {
    const bool isDifference = CheckBoxDiff->isChecked();
    fSource->setEnabled(isDifference);
    CheckBoxDiffWithoutOldUnchanged->setEnabled(isDifference);
    CheckBoxExportOnlyVisibleLayers->setDisabled(isDifference);
    ComboBoxGmlType->setDisabled(isDifference);
    if (isDifference) ComboBoxGmlType->setCurrentIndex(0);
    DateEditJednakowaData->setEnabled(CheckBoxJednakowaData->isChecked());
    SpinEditCoordPrecision->setEnabled(CheckBoxRoundCoords->isChecked());
}

bool TGML_ExportFrm::FormCloseQuery() {
    if (Result() != ModalResult::Ok) return true;
    QString fault;
    if (CheckBoxDiff->isChecked() && !QFileInfo(EditOldPath->text()).isFile())
        fault = u"Nieprawidłowo określony źródłowy plik GML."_s;
    else if (ChosenBases().isEmpty())
        fault = u"Nie wybrano zawartości pliku GML."_s;
    if (!fault.isEmpty()) Prompts::The().Tell(fault, Prompts::Icon::Warning);
    return fault.isEmpty();
}

QStringList TGML_ExportFrm::ChosenBases() const {
    QStringList bases;
    for (int i = 0; i < fOfferedBases.size(); ++i)
        if (CheckListBoxBaseSelect->item(i)->checkState() == Qt::Checked) bases << fOfferedBases[i];
    return bases;
}

void TGML_ExportFrm::SetWriterSettings() const {
    GmlCoverSurfaces = CheckBoxCoverProc->isChecked();
    GmlEditorialElements = CheckBoxRedakcyjne->isChecked();
    GmlGeodeticAxisOrder = RadioButtonGeoCS->isChecked();
    GmlOnlyWithAttributes = !CheckBoxEksportBezAtrybutow->isChecked();
    GmlDefaultAttributes = GmlOnlyWithAttributes ? QString() : Morvel().Config.DefaultAttributes;
    GmlReorderImportedAttributes = CheckBoxGM_ParseOldEntities->isChecked();
    GmlRemoveDuplicateVertices = CheckBoxRemoveDuplicateVertices->isChecked();
    GmlUniformMeasurementDate =
        CheckBoxJednakowaData->isChecked() ? DateEditJednakowaData->date().toString(Qt::ISODate) : QString();
    GmlExportUnchanged = !CheckBoxDiffWithoutOldUnchanged->isChecked();
    GmlCoordinateDecimals = CheckBoxRoundCoords->isChecked() ? SpinEditCoordPrecision->value() : -1;
    GmlNamespaceCodes.clear();
    if (CheckBoxDiff->isChecked())
        for (const QString& base : ChosenBases()) GmlNamespaceCodes.push_back({base, {}});
}

void TGML_ExportFrm::Execute() {
    if (ShowModal() != ModalResult::Ok) return;
    Prompts::FileQuestion question{
        .title = windowTitle(), .filter = u"GML (*.gml);;XML (*.xml)"_s, .extension = u"gml"_s};
    const auto path = Prompts::The().SaveFile(question);
    if (!path) return;
    SetWriterSettings();
    ExportGml({.Path = *path,
               .SourcePath = CheckBoxDiff->isChecked() ? EditOldPath->text() : QString(),
               .Bases = u',' + ChosenBases().join(u',') + u',',
               .GmlType = ComboBoxGmlType->currentData().toInt(),
               .OnlyVisibleLayers = CheckBoxExportOnlyVisibleLayers->isChecked()});
}

}  // namespace morvel
