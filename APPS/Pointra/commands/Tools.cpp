// The windows that change numbers and coordinates.
#include <QtWidgets>

#include "APPS/Pointra/core/Precision.h"
#include "APPS/Pointra/core/Renumbering.h"
#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "COMMON/Misc/projections/windows/ProjectionsWindows.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using misc::TValEdit;
using platform::AddGroup;
using platform::RadioGroup;

namespace pointra {
namespace {

class TTranslatePointsFrm : public Dialog {
    Q_OBJECT
public:
    TTranslatePointsFrm() : Dialog("TranslatePointsFrm", "Translacja współrzędnych") {
        auto* values = new platform::FieldRows;
        values->Row({{"X:", fValues[0]}}).Row({{"Y:", fValues[1]}}).Row({{"H:", fValues[2]}});
        for (TValEdit* value : fValues) value->SetValue(0);
        fOperation->SetItemIndex(kAdd);
        Column.addLayout(values);
        Column.addWidget(fOperation);
        Column.addWidget(fScope);
        AddOkCancel();
    }

    void Run(TPnMain& main) {
        fScope->Offer(main);
        if (!Execute()) return;
        const double values[] = {fValues[0]->Value(), fValues[1]->Value(), fValues[2]->Value()};
        const int operation = fOperation->ItemIndex();
        main.ChangeRows(windowTitle(), main.Rows(fScope->Chosen()), [&](GridRow& row) {
            const gis::Decimals decimals = DecimalsOf(row, main.DB.decimals);
            for (const int column : {kColX, kColY, kColH}) {
                const double old = gis::CoordinateOf(row, column), by = values[column - kColX];
                if (by == 0 || old == kEmptyCoordinate) continue;
                const double results[] = {old + by, old - by, old * by, old / by};
                gis::SetCoordinate(row, column, results[operation], decimals.Of(column));
            }
        });
    }

private:
    static constexpr int kAdd = 0;
    static QString Caption(QChar sign, const QString& word) { return sign + u" ("_s + word.toLower() + u')'; }

    TValEdit* const fValues[3] = {Named<TValEdit>("VeX"), Named<TValEdit>("VeY"), Named<TValEdit>("VeH")};
    RadioGroup* const fOperation = Named<RadioGroup>(
        "RGOperation", "Rodzaj",
        QStringList{Caption(u'+', Msg("msgAdd", "Dodaj")), Caption(u'-', Msg("msgSubtract", "Odejmij")),
                    Caption(u'*', Msg("msgMultiply", "Pomnóż")), Caption(u'/', Msg("msgDivide", "Podziel"))},
        2);
    ScopeGroup* const fScope = new ScopeGroup;
};

// A frame whose check box switches what is in it.
QGroupBox* Switched(const char* name, const QString& title) {
    auto* group = Named<QGroupBox>(name, title);
    group->setCheckable(true);
    group->setChecked(false);
    return group;
}

class CutControls {
public:
    CutControls(const QByteArray& end, const QString& title, const QString& byText)
        : Group(Switched("ChBCrop" + end, title)),
          fFixed(Named<QRadioButton>("RBCrop" + end + "Fix", "Stała liczba znaków:")),
          fCount(Named<QSpinBox>("SpinEditCrop" + end + "Fix")),
          fMark(Named<QLineEdit>("EditCrop" + end + "Srch")) {
        fFixed->setChecked(true);
        fCount->setRange(0, 150);
        auto* rows = new QFormLayout(Group);
        rows->addRow(fFixed, fCount);
        rows->addRow(Named<QRadioButton>("RBCrop" + end + "Srch", byText), fMark);
    }

    std::optional<Renumbering::Cut> Chosen() const {
        if (!Group->isChecked()) return {};
        return Renumbering::Cut{fFixed->isChecked() ? std::optional(fCount->value()) : std::nullopt, fMark->text()};
    }

    QGroupBox* const Group;

private:
    QRadioButton* const fFixed;
    QSpinBox* const fCount;
    QLineEdit* const fMark;
};

class TRenumberFrm : public Dialog {
    Q_OBJECT
public:
    TRenumberFrm() : Dialog("RenumberFrm", "Zmiana numerów") {
        (new platform::FieldRows(fRenumber))
            ->Row({{"Numer początkowy:", fStart}, {"Skok:", fStep}})
            .Row({{"Przedrostek:", fPrefix}, {"Przyrostek:", fSuffix}});
        fCase->setCheckable(true);
        fCase->setChecked(false);
        fCase->SetItemIndex(0);
        auto* cuts = new QHBoxLayout;
        cuts->addWidget(fCutStart.Group);
        cuts->addWidget(fCutEnd.Group);
        Column.addWidget(fRenumber);
        Column.addLayout(cuts);
        Column.addWidget(fCase);
        Column.addWidget(fScope);
        AddOkCancel();
    }

    void Run(TPnMain& main) {
        fScope->Offer(main);
        if (!Execute()) return;
        Renumbering renumbering = Chosen();
        main.ChangeRows(windowTitle(), main.Rows(fScope->Chosen()),
                        [&](GridRow& row) { row.SetText(kColNr, renumbering.Apply(row.Text(kColNr))); });
    }

private:
    Renumbering Chosen() const {
        Renumbering chosen{.start = fCutStart.Chosen(), .end = fCutEnd.Chosen()};
        if (fCase->isChecked()) chosen.letters = Renumbering::Case(fCase->ItemIndex());
        const int step = platform::ReadInt(fStep->text()).value_or(0);
        if (fRenumber->isChecked())
            chosen.numbering = {step ? platform::ReadInt(fStart->text()) : std::nullopt, step, fPrefix->text(),
                                fSuffix->text()};
        return chosen;
    }

    QGroupBox* const fRenumber = Switched("ChBRenum", "Zanumerowanie");
    QLineEdit *const fStart = Named<QLineEdit>("Edit1", "1"), *const fStep = Named<QLineEdit>("Edit2", "1");
    QLineEdit *const fPrefix = Named<QLineEdit>("Edit3"), *const fSuffix = Named<QLineEdit>("Edit4");
    const CutControls fCutStart{"Start", "Obcięcie przedrostka", "Przed tekstem:"};
    const CutControls fCutEnd{"End", "Obcięcie przyrostka", "Po tekście:"};
    RadioGroup* const fCase = Named<RadioGroup>(
        "RGCvt", "Zmiana wielkości liter",
        QStringList{"Wszystko wielkimi literami", "Wszystko małymi literami", "Zamiana małe <> wielkie"});
    ScopeGroup* const fScope = new ScopeGroup;
};

class TCoordTransformFrm : public Dialog {
    Q_OBJECT
public:
    TCoordTransformFrm() : Dialog("CoordTransformFrm", "Transformacja współrzędnych") {
        Column.addLayout(
            &(new platform::FieldRows)->Row({{"układ źródłowy:", fSrcCS}}).Row({{"układ docelowy:", fDstCS}}));
        Column.addWidget(fScope);
        QPushButton* ok = AddOkCancel();
        ok->setEnabled(false);
        for (QComboBox* list : {fSrcCS, fDstCS})
            connect(list, &QComboBox::currentIndexChanged, ok, [this, ok] {
                const int source = fSrcCS->currentIndex(), target = fDstCS->currentIndex();
                ok->setEnabled(source >= 0 && target >= 0 && source != target);
            });
    }

    void Run(TPnMain& main) {
        const auto extent = gis::GetGeoTableStatistics(main.Points());
        const QString recognised = extent ? RecognisedSystem(*extent, AcrossSystems::OfMeanPoint) : QString();
        ListSystems(*fSrcCS, recognised.isEmpty() ? fSrcCS->currentText() : recognised);
        ListSystems(*fDstCS, fDstCS->currentText());
        fScope->Offer(main);
        if (!Execute()) return;

        Transformed done = Must(TransformRows(main.Table(), main.Rows(fScope->Chosen()), fSrcCS->currentText(),
                                              fDstCS->currentText(), main.Options().XYprec));
        main.SetStatus(Msg("msgPointsTransformed", "Przeliczono %s punktów do układu %s.",
                           {QString::number(done.changes.size()), fDstCS->currentText()}));
        main.Apply(std::move(done.changes));
        if (!done.failed.empty())
            Warn(Msg("msgPointsNotTransformed", "Tych punktów nie można przeliczyć, pozostały bez zmian: %s",
                     {NamesOf(main.Table(), done.failed)}));
    }

private:
    QComboBox *const fSrcCS = Named<QComboBox>("ComboBoxSrcCS"), *const fDstCS = Named<QComboBox>("ComboBoxDstCS");
    ScopeGroup* const fScope = new ScopeGroup;
};

const Commands kCommands{
    {"MenuItemTranslate", [](TPnMain& main) { main.Kept<TTranslatePointsFrm>().Run(main); }},
    {"MenuItemRenumber", [](TPnMain& main) { main.Kept<TRenumberFrm>().Run(main); }},
    {"MenuItemTransform", [](TPnMain& main) { main.Kept<TCoordTransformFrm>().Run(main); }},
    {"MenuItemProjections", [](TPnMain&) { misc::EditProjections(); }},
};

}  // namespace
}  // namespace pointra

#include "Tools.moc"
