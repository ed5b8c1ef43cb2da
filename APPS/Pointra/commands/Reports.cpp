// The check for duplicates, the list of coordinates and the properties of the file.
#include <QtWidgets>

#include "APPS/Pointra/core/Duplicates.h"
#include "APPS/Pointra/core/Precision.h"
#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/controls/TextReport.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

void ShowReport(TPnMain& main, const QStringList& lines) {
    auto& report = main.Kept<misc::TtxtreportF>();
    report.setWindowTitle(Msg("msgReport", "Raport"));
    report.BtnOK->setText(Msg("msgOK", "OK"));
    report.BtnSave->setToolTip(Msg("msgSave", "Zapis") + u"..."_s);
    report.BtnEdit->setToolTip(Msg("msgOpenTxtRep", "Otwiera systemowy edytor tekstowy") + u"..."_s);
    report.Memo1->setPlainText(lines.join(u'\n'));
    report.ShowModal();
    report.Memo1->clear();
}

void ListCoordinates(TPnMain& main) {
    const QString rule = u"---------------------------------------"_s;
    ShowReport(main, {Msg("msgListOfCoordinates", "Wykaz współrzędnych"),
                      {},
                      Msg("msgPointIdShort", "Nr") + u" X Y H "_s + Msg("msgPointCodeShort", "Kod"),
                      rule,
                      RowsAsText(main.Table(), main.Rows(), u"NXYHK"_s, u"\t"_s, EmptyStart::Kept) + rule});
}

// The sheets 1:500 of the points, in their order.
QString ListaSekcji(const TPnMain& main, Scope scope) {
    const PlacedRows placed(main.Table(), main.Rows(scope));
    platform::Progress progress(u"Sekcje"_s, std::ssize(placed.points));
    QStringList sheets;
    for (const auto& [X, Y] : placed.points) {
        progress.Step();
        if (const QString sheet = gis::MapSheetNameAtPoint(500, X, Y); !sheet.isEmpty()) sheets << sheet;
    }
    return sheets.join(", "_L1);
}

QStringList Summary(TPnMain& main, Scope scope) {
    QStringList lines{Msg("msgPointCount", "Ilość punktów") + u": "_s + QString::number(main.Rows(scope).size())};
    const auto extent = gis::GetGeoTableStatistics(main.Points(scope));
    if (!extent) return lines;
    if (const QString system = RecognisedSystem(*extent, AcrossSystems::OfMeanPoint); !system.isEmpty()) {
        lines << Msg("msgProjection", "Układ") + u": "_s + system;
        if (gis::LanguageIsPolish()) lines << u"Sekcje: "_s + ListaSekcji(main, scope);
    }
    const gis::Decimals decimals = DecimalsOf(main.Table(), main.Rows(scope), main.DB.decimals);
    using Range = gis::GeoTableStatistics::Range;
    for (const auto& [title, figure] :
         {std::pair{"XYH min: ", &Range::min}, {"XYH max: ", &Range::max}, {"XYH avg: ", &Range::mean}}) {
        const auto text = [figure](const Range& range, int decimals) {
            return range.count ? misc::FloatToStrDec(range.*figure, decimals) : u"-"_s;
        };
        lines << title + text(extent->N, decimals.XY) + u' ' + text(extent->E, decimals.XY) + u' ' +
                     text(extent->Z, decimals.H);
    }
    return lines;
}

void ShowProperties(TPnMain& main) {
    const QFileInfo file(main.CurrentPointFile);
    QStringList lines{Msg("msgFileProperties", "WŁAŚCIWOŚCI PLIKU"),
                      {},
                      Msg("msgFileName", "Nazwa pliku") + u": "_s + file.fileName(),
                      Msg("msgFullPath", "Pełna ścieżka") + u": "_s + main.CurrentPointFile,
                      Msg("msgFileType", "Typ pliku") + u": "_s + file.suffix()};
    lines << Summary(main, Scope::All);
    if (!main.Rows(Scope::Selected).empty())
        lines << QString() << Msg("msgSelectedPoints", "Zaznaczone punkty") + u':' << Summary(main, Scope::Selected);
    ShowReport(main, lines);
}

class TCheckPointsFrm : public Dialog {
    Q_OBJECT
public:
    TCheckPointsFrm() : Dialog("CheckPointsFrm", "Kontrola punktów") {
        auto& criteria = platform::AddGroup(Column, u"Kryteria"_s).Wide(fByNumber).Wide(fIdentical).Wide(fNear);
        const int row = criteria.rowCount();
        criteria.addWidget(fDistanceLabel, row, 0);
        criteria.addWidget(fDistance, row, 1);
        criteria.Wide(fUseH).Wide(fPairs);
        platform::AddGroup(Column, u"Wyniki"_s)
            .Wide(fAll)
            .Wide(fMembers)
            .Wide(fHeads)
            .Wide(fMean)
            .Wide(fMerge)
            .Wide(fReport);
        AddOkCancel();
        fByNumber->setChecked(true);
        fAll->setChecked(true);
        fDistance->SetValue(0);
        EnableWith(fNear, {fDistanceLabel, fDistance, fUseH, fPairs});
        connect(fIdentical, &QRadioButton::toggled, this, [this](bool identical) {
            if (identical && Joins()) fAll->setChecked(true);
            for (QWidget* joining : {fMean, fMerge}) joining->setEnabled(!identical);
        });
    }

    void Run(TPnMain& main) {
        if (!Execute()) return;
        main.SetStatus(Msg("msgPleaseWait", "Proszę czekać") + u"..."_s);
        auto stopped = qScopeGuard([&] { main.SetStatus({}); });
        const RowGroups groups = Find(main.Table());
        stopped.dismiss();
        main.StringGrid1.DeselectAllRows();
        if (groups.empty()) return main.SetStatus(u"Nie znaleziono punktów spełniających kryteria."_s);

        Mark(main, groups);
        if (Joins() && !MayJoin(main.Table(), groups)) return main.SetStatus({});
        RowChanges joined;
        RowNumbers members;
        for (const RowNumbers& group : groups) {
            members.insert(members.end(), group.begin() + 1, group.end());
            const Joining joining = fMean->isChecked() ? Joining::Mean : Joining::First;
            if (Joins()) joined.emplace_back(group[0], JoinedPoint(main.Table(), group, joining, main.DB.decimals));
        }
        const QStringList report = fReport->isChecked() ? Report(main.Table(), groups, joined) : QStringList();
        main.Apply(std::move(joined));
        if (Joins()) main.DeleteRows(members);
        main.SetStatus(Msg("msgPointsInGroupsMeetCriteria", "Kryteria spełniło %s punktów w %s grupach.",
                           {QString::number(members.size() + groups.size()), QString::number(groups.size())}));
        if (!report.isEmpty()) ShowReport(main, report);
    }

private:
    bool Joins() const { return fMean->isChecked() || fMerge->isChecked(); }

    // Two files may have given one number to two points, and only one of them would be left.
    static bool MayJoin(TableRows rows, const RowGroups& groups) {
        const RowNumbers far = FarApart(rows, groups);
        return far.empty() ||
               platform::Prompts::The().AskToLose(Msg(
                   "msgJoinFarPoints", "Punkty o tych numerach leżą dalej niż metr od siebie: %s. Połączyć je mimo to?",
                   {NamesOf(rows, far)}));
    }

    RowGroups Find(TableRows rows) const {
        if (fNear->isChecked()) return NearPoints(rows, {fDistance->Value(), fUseH->isChecked(), fPairs->isChecked()});
        return fByNumber->isChecked() ? SameNumbers(rows) : IdenticalPoints(rows);
    }

    void Mark(TPnMain& main, const RowGroups& groups) const {
        main.StringGrid1.ChangeRows([&](std::span<GridRow> rows) {
            for (const RowNumbers& group : groups)
                for (const int row : group) rows[row].selected = !(row == group[0] ? fMembers : fHeads)->isChecked();
        });
    }

    QString Criterion() const {
        if (fNear->isChecked()) return fNear->text() + u" - "_s + fDistanceLabel->text() + fDistance->text();
        return (fByNumber->isChecked() ? fByNumber : fIdentical)->text();
    }

    QStringList Report(TableRows rows, const RowGroups& groups, const RowChanges& joined) const {
        const QString rule = u"--------------------------"_s, groupWord = Msg("msgGroup", "Grupa");
        const QString ordinal = Msg("msgOrdShort", "l.p."), newWord = Msg("msgNew", "Nowy");
        const auto cells = [](const GridRow& row) {
            QString text = u":"_s;
            for (int column = kColNr; column <= kColCode; ++column) text += u' ' + row.Text(column);
            return text;
        };
        QStringList lines{windowTitle(), Criterion()};
        for (std::size_t i = 0; i < groups.size(); ++i) {
            lines << rule << groupWord + u' ' + QString::number(i + 1);
            for (const int row : groups[i]) lines << ordinal + u'=' + QString::number(row) + cells(rows[row]);
            if (Joins()) lines << newWord + cells(joined[i].second);
        }
        return lines << rule;
    }

    QRadioButton* const fByNumber = Named<QRadioButton>("RadioButtonCheckNr", "Punkty o takim samym numerze");
    QRadioButton* const fIdentical = Named<QRadioButton>("RadioButtonCheckAll", "Punkty identyczne");
    QRadioButton* const fNear = Named<QRadioButton>("RadioButtonCheckCoord", "Punkty bliskie");
    QLabel* const fDistanceLabel = Named<QLabel>("LabelCheckCoordDist", "Maksymalna odległość:");
    misc::TValEdit* const fDistance = Named<misc::TValEdit>("ValEditCheckCoordDist");
    QCheckBox* const fUseH = Named<QCheckBox>("CheckBoxCheckCoordUseH", "Uwzględnij H");
    QCheckBox* const fPairs = Named<QCheckBox>("CheckBoxCheckCoordPair", "Tylko 2 punkty w grupie (wyszukiwanie par)");
    QRadioButton* const fAll = Named<QRadioButton>("RadioButtonSelAll", "Zaznacz wszystkie punkty");
    QRadioButton* const fMembers =
        Named<QRadioButton>("RadioButtonWithout1st", "Zaznacz wszystkie punkty oprócz pierwszego");
    QRadioButton* const fHeads = Named<QRadioButton>("RadioButtonOnly1st", "Zaznacz pierwszy punkt");
    QRadioButton* const fMean = Named<QRadioButton>("RadioButtonAv", "Uśrednij współrzędne i zaznacz");
    QRadioButton* const fMerge = Named<QRadioButton>("RadioButtonMerge", "Połącz punkty i zaznacz");
    QCheckBox* const fReport = Named<QCheckBox>("CheckBoxShowReport", "Wyświetl raport");
};

const Commands kCommands{
    {"MenuItemReport", ListCoordinates},
    {"MenuItemProperties", ShowProperties},
    {"MenuItemCheckPoints", [](TPnMain& main) { main.Kept<TCheckPointsFrm>().Run(main); }},
};

}  // namespace
}  // namespace pointra

#include "Reports.moc"
