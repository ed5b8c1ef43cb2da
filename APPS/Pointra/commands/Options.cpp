// The windows of the settings.
#include <QtWidgets>

#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/CAD/bridge/Settings.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::AddGroup;

namespace pointra {
namespace {

// Each control shows one of the options, and puts it back at OK.
class TPnSetupFrm : public Dialog {
    Q_OBJECT
public:
    enum Page { kGeneral, kCad };

    static void Edit(TPnMain& main, Page page) {
        TPnSetupFrm window(main);
        window.fPages->setCurrentIndex(page);
        if (!window.Execute()) return;
        for (const auto& take : window.fTakers) take();
        main.SetOptions(window.fOptions);
    }

private:
    explicit TPnSetupFrm(const TPnMain& main) : Dialog("PnSetupFrm", "Opcje"), fOptions(main.Options()) {
        fOptions.GridFontSize = main.StringGrid1.fontInfo().pointSize();
        Column.addWidget(fPages);
        AddGeneralPage(AddPage(u"Ogólne"_s));
        AddCadPage(AddPage(u"CAD"_s));
        AddOkCancel();
    }

    QVBoxLayout& AddPage(const QString& title) {
        auto* page = new QWidget;
        fPages->addTab(page, title);
        return *new QVBoxLayout(page);
    }

    void AddGeneralPage(QVBoxLayout& page) {
        auto* rows = new platform::FieldRows;
        page.addLayout(rows);
        page.addStretch();
        rows->Row({{"Wielkość czcionki w tabelce:", Spin("SpinEditGrdFontHeight", fOptions.GridFontSize, 2, 50)}})
            .Row({{"Dokładność XY:", Spin("SpinEditDokXY", fOptions.XYprec, 0, 8)}})
            .Row({{"Dokładność H:", Spin("SpinEditDokH", fOptions.Zprec, 0, 8)}})
            .Wide(Check("CheckBoxDisableCADoptions", "Narzędzia CAD nieaktywne po uruchomieniu",
                        fOptions.DisableCADoptions,
                        "Jeżeli zaznaczone, wszystkie opcje CAD są nieaktywne po uruchomieniu programu, dopóki nie "
                        "zostanie użyty program CAD.\nZalecane dla użytkowników, którzy nie używają żadnej z "
                        "obsługiwanych platform CAD."))
            .Wide(Check("CheckBoxSaveLastPoints", "Zapamiętaj ostatnio wyświetlane współrzędne",
                        fOptions.SaveLastPoints,
                        "Jeśli zaznaczone, program zapamięta współrzędne wyświetlane w tabeli, aby wyświetlić je po "
                        "ponownym uruchomieniu programu."));
    }

    void AddCadPage(QVBoxLayout& page) {
        auto& properties = AddGroup(page, u"Cechy kreślonych elementów"_s);
        const auto add = [&](const char* name, const QString& caption, bool& used, QWidget* value) {
            const int row = properties.rowCount();
            properties.addWidget(Check(name, caption, used), row, 0);
            properties.addWidget(value, row, 1);
        };
        Settings& o = fOptions;
        auto* layer = Named<QLineEdit>("EditCADSetLayer", o.CADSetLayerValue);
        fTakers.push_back([&o, layer] { o.CADSetLayerValue = layer->text(); });
        add("ChBCadSetLayer", "Warstwa:", o.CADSetLayerEnable, layer);
        add("ChBCADSetColor", "Kolor:", o.CADSetColorEnable, Number("EditCADSetColor", o.CADSetColorValue, 0));
        add("ChBCADSetTextHeight", "Wysokość tekstu:", o.CADSetTextHeightEnable,
            Number("EditCADSetTextHeight", o.CADSetTextHeightValue, 3));
        add("ChBCADSetTextJust", "Wyrównanie tekstu:", o.CADSetTextJustEnable, Justifications(o.CADSetTextJustValue));
        add("ChBCADSetTextRotation", "Rotacja tekstu:", o.CADSetTextRotationEnable,
            Number("EditCADSetTextRotation", o.CADSetTextRotationValue, -1));
        AddGroup(page, u"Przesunięcie tekstów"_s)
            .Row({{"X:", Number("EditCADdx", o.CADdx, 3)}, {"Y:", Number("EditCADdy", o.CADdy, 3)}});
        auto* bridge = Named<QPushButton>("ButtonCadSetup", "Ustawienia CAD...");
        platform::OnClick(bridge, [] { cad::ShowCadSettingsDialog(true); });
        page.addWidget(bridge, 0, Qt::AlignLeft);
    }

    QSpinBox* Spin(const char* name, int& value, int min, int max) {
        auto* spin = Named<QSpinBox>(name);
        spin->setRange(min, max);
        spin->setValue(value);
        fTakers.push_back([&value, spin] { value = spin->value(); });
        return spin;
    }

    QCheckBox* Check(const char* name, const QString& caption, bool& value, const QString& hint = {}) {
        auto* box = Named<QCheckBox>(name, caption);
        box->setChecked(value);
        box->setToolTip(hint);
        fTakers.push_back([&value, box] { value = box->isChecked(); });
        return box;
    }

    template <class T>
    QWidget* Number(const char* name, T& value, int decimals) {
        auto* edit = Named<misc::TValEdit>(name);
        edit->SetPrecision(decimals);
        edit->SetValue(value);
        fTakers.push_back([&value, edit] { value = std::is_integral_v<T> ? T(edit->RoundValue()) : T(edit->Value()); });
        return edit;
    }

    // The codes are 0 to 2 on the base line, then 6 to 14 from the top down.
    QComboBox* Justifications(int& code) {
        const QString centre = Msg("msgCenter", "Środek");
        const QStringList across{Msg("msgLeft", "Lewy"), centre, Msg("msgRight", "Prawy")};
        auto* list = Named<QComboBox>("CBCADSetTextJust");
        for (const QString& side : across) list->addItem(side, list->count());
        for (const QString& level : {Msg("msgTop", "Góra"), centre, Msg("msgBottom", "Dół")})
            for (const QString& side : across) list->addItem(side + u" - "_s + level, list->count() + 3);
        list->setCurrentIndex(list->findData(code));
        fTakers.push_back([&code, list] { code = list->currentIndex() < 0 ? code : list->currentData().toInt(); });
        return list;
    }

    Settings fOptions;
    std::vector<std::function<void()>> fTakers;
    QTabWidget* const fPages = Named<QTabWidget>("PageControl1");
};

// What the import and the export of text have in common: the letters of the columns, and the separator.
class TextSetup : public Dialog {
protected:
    using Dialog::Dialog;

    void AddGroups(const QString& letters, const QString& explanation, const QString& separator) {
        fLetters->setText(letters);
        fColumns =
            AddGroup(Column, u"Wybór i kolejność danych"_s).Wide(fLetters).Wide(new QLabel(explanation)).parentWidget();
        fSeparators = &AddGroup(Column, u"Separator"_s);
        auto* other = Named<QRadioButton>("RadioButtonOther", "Inny:");
        int column = 0;
        for (QWidget* control : QWidgetList{fBlank, fTab, other, fOther}) fSeparators->addWidget(control, 0, column++);
        (separator == u" " ? fBlank : separator == u"\t" ? fTab : other)->setChecked(true);
        if (other->isChecked()) fOther->setText(separator);
        connect(fOther, &QLineEdit::textEdited, other, [other] { other->setChecked(true); });
        AddOkCancel();
        Column.setSizeConstraint(QLayout::SetFixedSize);
    }

    // Also of "Nr X Y H Kod", as some write it.
    QString Letters() const { return fLetters->text().toUpper().remove(QRegularExpression(u"[^NXYHKP]"_s)); }
    QString Separator() const {
        return fTab->isChecked() ? u"\t"_s : fBlank->isChecked() || fOther->text().isEmpty() ? u" "_s : fOther->text();
    }

    QWidget* fColumns = nullptr;
    platform::FieldRows* fSeparators = nullptr;

private:
    QLineEdit *const fLetters = Named<QLineEdit>("EditFormat"), *const fOther = Named<QLineEdit>("EditSeparator");
    QRadioButton* const fBlank = Named<QRadioButton>("RadioButtonSpace", "Spacja");
    QRadioButton* const fTab = Named<QRadioButton>("RadioButtonTab", "Tabulator");
};

class TTxtOutSetupFrm : public TextSetup {
    Q_OBJECT
public:
    TTxtOutSetupFrm() : TextSetup("TxtOutSetupFrm", "Ustawienia eksportu do pliku tekstowego") {}

    void Edit(TPnMain& main) {
        Settings options = main.Options();
        AddGroups(
            options.TxtOutFrmt,
            Msg("msgTxtExportSetupDesc", "Objaśnienia:#13N - numer punktu#13X , Y , H - współrzędne#13K - kod punktu"),
            options.TxtOutSep);
        if (!Execute()) return;
        options.TxtOutFrmt = Letters();
        options.TxtOutSep = Separator();
        main.SetOptions(options);
    }
};

class TTxtInSetupFrm : public TextSetup {
    Q_OBJECT
public:
    TTxtInSetupFrm() : TextSetup("TxtInSetupFrm", "Ustawienia importu pliku tekstowego") {}

    void Edit(misc::TextImportSetup& setup) {
        enum { kAutomatic, kManual };
        auto* mode = Named<platform::RadioGroup>("RGMode", "Tryb", QStringList{"Automatyczny", "Ręczny"}, 2);
        Column.addWidget(mode);
        AddGroups(
            setup.columns,
            Msg("msgTxtImportSetupDesc",
                "Objaśnienia:#13N - numer punktu#13X , Y , H - współrzędne#13K - kod punktu#13P - pole pominięte"),
            setup.separator);
        auto* join = Named<QCheckBox>("CheckBoxJoin", "Powielone separatory traktuj jako jeden");
        join->setChecked(setup.joinSeparators);
        fSeparators->Wide(join);
        const auto showGroups = [this, mode] {
            for (QWidget* group : {fColumns, fSeparators->parentWidget()})
                group->setVisible(mode->ItemIndex() == kManual);
        };
        mode->SetItemIndex(setup.automatic ? kAutomatic : kManual);
        connect(mode, &platform::RadioGroup::Chosen, this, showGroups);
        showGroups();
        if (Execute()) setup = {mode->ItemIndex() == kAutomatic, Letters(), Separator(), join->isChecked()};
    }
};

const Commands kCommands{
    {"MenuItemOptions", [](TPnMain& main) { TPnSetupFrm::Edit(main, TPnSetupFrm::kGeneral); }},
    {"MenuItemSendOptions", [](TPnMain& main) { TPnSetupFrm::Edit(main, TPnSetupFrm::kCad); }},
    {"MenuItemExportSetup", [](TPnMain& main) { TTxtOutSetupFrm().Edit(main); }},
    {"MenuItemImportSetup", [](TPnMain&) { TTxtInSetupFrm().Edit(misc::ImportTxtSetup()); }},
};

}  // namespace
}  // namespace pointra

#include "Options.moc"
