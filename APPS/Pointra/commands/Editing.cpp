// The commands that change rows and columns without a window of their own.
#include <QClipboard>

#include "APPS/Pointra/core/Systems.h"
#include "APPS/Pointra/window/MainWindow.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace pointra {
namespace {

void DeleteRow(TPnMain& main) {
    if (main.DB.GetCount() == 0) return;
    main.StringGrid1.DelRow();
    main.SetTableModified();
}

void DeleteSelected(TPnMain& main) {
    const RowNumbers rows = main.Rows(Scope::Selected);
    const QString question =
        Msg("msgDeleteRowsConfirm", "Czy chcesz skasować %s wierszy?", {QString::number(rows.size())});
    if (!rows.empty() && Prompts::The().AskToLose(question, Prompts::Buttons::OkCancel)) main.DeleteRows(rows);
}

void CopyCell(TPnMain& main) {
    QGuiApplication::clipboard()->setText(main.StringGrid1.Cell(main.StringGrid1.Col(), main.StringGrid1.Row()));
}

void CopyHeight(TPnMain& main) {
    const gis::TGeoPoint point = main.CurrentPoint();
    if (point.HasZ() && point.H != 0) QGuiApplication::clipboard()->setText(misc::FloatToStrDec(point.H, 2));
}

void Sort(TPnMain& main) {
    const RowNumbers order = SortedRows(main.Table(), main.StringGrid1.Col());
    if (std::ranges::is_sorted(order)) return;
    main.StringGrid1.KeepRows(order);
    main.SetTableModified();
}

Commands::Command SwapColumn(int one, int other) {
    return [=](TPnMain& main) {
        main.ChangeRows(u"Wymiana kolumn"_s, main.Rows(), [=](GridRow& row) {
            const std::string first(row.Utf8(one)), second(row.Utf8(other));
            row.SetUtf8(one, second);
            row.SetUtf8(other, first);
        });
    };
}

void Fill(TPnMain& main, int column, const QString& caption, const QString& prompt) {
    if (!main.MayFill(column, main.Rows())) return;
    if (const auto text = Prompts::The().Input(caption, prompt))
        main.ChangeRows(caption, main.Rows(), [&](GridRow& row) { row.SetText(column, *text); });
}

void FillText(TPnMain& main) {
    Fill(main, main.StringGrid1.Col(), Msg("msgColumnFilling", "Wypełnianie kolumny"),
         Msg("msgEnterText", "Wpisz tekst:"));
}

void ChangeCodes(TPnMain& main) {
    Fill(main, kColCode, Msg("msgChangeCodes", "Zmiana kodów"), Msg("msgEnterCode", "Wpisz kod") + u':');
}

void FillInterpolated(TPnMain& main) {
    main.Apply(InterpolatedHeights(main.Table(), main.Rows(Scope::Selected), main.Options().Zprec));
}

void FillSheet(TPnMain& main) {
    const int column = main.ColumnOfTexts();
    if (!main.MayFill(column, main.Rows())) return;
    main.ChangeRows(u"Numer sekcji"_s, main.Rows(), [column](GridRow& row) {
        const gis::TGeoPoint point = gis::PointOf(row);
        const QString sheet = point.IsPlaced() ? gis::MapSheetNameAtPoint(500, point.X, point.Y) : QString();
        if (!sheet.isEmpty()) row.SetText(column, sheet);
    });
}

// Asks until it is given a point that a distance can be measured to, or nothing.
std::optional<gis::TGeoPoint> AskPoint(TPnMain& main, const QString& caption, const QString& prompt, bool spatial) {
    while (const auto number = Prompts::The().Input(caption, prompt)) {
        const auto point = main.DB.GetPointByName(*number);
        if (point && point->IsPlaced() && (point->HasZ() || !spatial)) return point;
        Warn(point ? Msg("msgPointLacksCoordinates", "Punkt %s nie ma potrzebnych współrzędnych", {*number})
                   : Msg("msgPointNotFound", "Nie znaleziono punktu %s", {*number}));
    }
    return {};
}

void Distances(TPnMain& main, bool spatial) {
    QString caption = Msg("msgDistanceCalculation", "Obliczanie odległości");
    auto from = AskPoint(main, caption, Msg("msgEnterIdOfFirstPoint", "Podaj numer pierwszego punktu"), spatial);
    if (!from) return;
    double sum = 0;
    while (auto to = AskPoint(main, caption, Msg("msgEnterIdOfNextPoint", "Podaj numer kolejnego punktu"), spatial)) {
        const double distance = std::hypot(to->X - from->X, to->Y - from->Y, spatial ? to->H - from->H : 0);
        sum += distance;
        caption =
            u"D=%1 %2=%3"_s.arg(misc::FloatToStrDec(distance, 3), Msg("msgSum", "Suma"), misc::FloatToStrDec(sum, 3));
        main.SetStatus(caption);
        from = to;
    }
}

const Commands kCommands{
    {"MenuItemInsertRow", [](TPnMain& main) { main.StringGrid1.InsRow(); }},
    {"MenuItemDeleteRow", DeleteRow},
    {"MenuItemDeleteSelected", DeleteSelected},
    {"MenuItemCopyCell", CopyCell},
    {"MenuItemCopyH", CopyHeight},
    {"MenuItemFind", &TPnMain::ToggleSearch},
    {"MenuItemSort", Sort},
    {"MenuItemSwapXY", SwapColumn(kColX, kColY)},
    {"MenuItemSwapXH", SwapColumn(kColX, kColH)},
    {"MenuItemSwapYH", SwapColumn(kColY, kColH)},
    {"MenuItemSwapNrCode", SwapColumn(kColNr, kColCode)},
    {"MenuItemSwapNrH", SwapColumn(kColNr, kColH)},
    {"MenuItemFillText", FillText},
    {"MenuItemFillInterpolated", FillInterpolated},
    {"MenuItemFillSheet", FillSheet},
    {"MenuItemChangeCodes", ChangeCodes},
    {"MenuItemDistance", [](TPnMain& main) { Distances(main, false); }},
    {"MenuItemSpatialDistance", [](TPnMain& main) { Distances(main, true); }},
};

}  // namespace
}  // namespace pointra
