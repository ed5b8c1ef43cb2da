// The commands that mark rows.
#include <QtWidgets>

#include "APPS/Pointra/window/Dialog.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/GisCommons/application/HalvaneApplication.h"
#include "COMMON/GisCommons/sheets/SheetNames.h"
#include "COMMON/Misc/controls/ValEdit.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using gis::CoordinateOf;
using misc::TValEdit;
using platform::Prompts;

namespace pointra {
namespace {

void ToggleRow(TPnMain& main) {
    misc::TNvGrid& grid = main.StringGrid1;
    grid.InvertRowSelection();
    grid.GoTo(grid.Col(), std::min(grid.Row() + 1, grid.RowCount() - 1));
}

Commands::Command GoToSelected(int step) {
    return [step](TPnMain& main) {
        misc::TNvGrid& grid = main.StringGrid1;
        for (int row = grid.Row() + step; row >= 1 && row < grid.RowCount(); row += step)
            if (grid.RowSelected(row)) return grid.GoTo(grid.Col(), row);
    };
}

Commands::Command SimilarToCurrent(std::vector<int> columns) {
    return [columns](TPnMain& main) {
        const int current = main.StringGrid1.Row();
        main.SelectWhere([&, table = main.Table()](int row) {
            return row != current && std::ranges::all_of(columns, [&](int column) {
                       return column == kColNr || column == kColCode
                                  ? table[row].Utf8(column) == table[current].Utf8(column)
                                  : CoordinateOf(table[row], column) == CoordinateOf(table[current], column);
                   });
        });
    };
}

Commands::Command FromCurrent(int step) {
    return [step](TPnMain& main) {
        main.SelectWhere(
            [=, first = main.StringGrid1.Row()](int row) { return row >= first && (row - first) % step == 0; });
    };
}

std::optional<QString> Ask(const QString& prompt) {
    return Prompts::The().Input(Msg("msgSelectingPoints", "Wybieranie punktów"), prompt);
}

struct Range {
    double from, to;
    bool Holds(double value) const { return from <= value && value <= to; }
};

std::optional<Range> AskRange(const QString& prompt) {
    const auto ends = misc::SplitAtFirst(Ask(prompt).value_or(QString()), u"-"_s);
    if (!ends) return {};
    const Range range{misc::StrToFloatLoose(ends->Before), misc::StrToFloatLoose(ends->After)};
    return range.from <= range.to ? std::optional(range) : std::nullopt;
}

void ByNumbers(TPnMain& main, bool wholeOnly) {
    const auto range = AskRange(Msg("msgIdRangeQuery", "Podaj zakres numerów (np.: 1-10)"));
    if (!range) return;
    main.SelectWhere([&, table = main.Table()](int row) {
        const double number = gis::LooseNumber(table[row].Utf8(kColNr));
        return range->Holds(number) &&
               (!wholeOnly || (number == std::trunc(number) && misc::IsFloatText(table[row].Text(kColNr))));
    });
}

void ByOrdinals(TPnMain& main) {
    if (const auto range = AskRange(Msg("msgOrdRangeQuery", "podaj zakres liczby porządkowej (np.: 1-10)")))
        main.SelectWhere([&](int row) { return row >= std::trunc(range->from) && row <= range->to; });
}

// "*" and "?" as in file names, "." as itself; the rest of regular expressions works too.
void ByMask(TPnMain& main, int column, const QString& prompt) {
    auto mask = Ask(prompt);
    if (!mask) return;
    mask->replace(u'.', "\\."_L1).replace(u'?', u'.').replace(u'*', ".*"_L1);
    const QRegularExpression pattern(
        QRegularExpression::anchoredPattern(*mask),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    main.SelectWhere([&, table = main.Table()](int row) {
        return pattern.isValid() && pattern.match(table[row].Text(column)).hasMatch();
    });
}

// A box or a circle. A point that lacks a coordinate is in no range of it.
class TCoordSelFrm : public Dialog {
    Q_OBJECT
public:
    explicit TCoordSelFrm(TPnMain& main) : Dialog("CoordSelFrm", "Przesiewanie współrzędnych"), fMain(main) {
        Column.addWidget(fPages);
        AddRangesPage();
        AddCirclePage();
        AddOkCancel();
    }

    void Select() {
        fBySheet->setEnabled(gis::LanguageIsPolish());
        fByClick->setEnabled(fMain.CadIsAllowed());
        if (Execute()) fPages->currentIndex() == 0 ? SelectInRanges() : SelectInCircle();
    }

private:
    struct Axis {
        int column;
        QString name;
        QCheckBox* used = nullptr;
        TValEdit *min = nullptr, *max = nullptr;
        void Set(double a, double b) const { min->SetValue(std::min(a, b)), max->SetValue(std::max(a, b)); }
    };

    static TValEdit* Number(const QString& name) {
        auto* edit = Named<TValEdit>(qPrintable(u"ValEdit"_s + name));
        edit->SetValue(0);
        return edit;
    }

    platform::FieldRows& AddPage(const QString& title) {
        auto* page = new QWidget;
        fPages->addTab(page, title);
        return *new platform::FieldRows(page);
    }

    static QMenu& AddTools(platform::FieldRows& page) {
        auto* button = new QPushButton(u"Narzędzia"_s);
        button->setMenu(new QMenu(button));
        page.addWidget(button, page.rowCount(), 0, 1, -1, Qt::AlignLeft);
        return *button->menu();
    }

    void AddRangesPage() {
        auto& page = AddPage(u"Zakresy min-max"_s);
        for (Axis& axis : fAxes) {
            axis.used = Named<QCheckBox>(qPrintable(u"CheckBox"_s + axis.name), u"Użyj "_s + axis.name);
            axis.used->setChecked(axis.column != kColH);
            axis.min = Number(axis.name + u"min"_s);
            axis.max = Number(axis.name + u"max"_s);
            page.Row({{axis.name + u" min:"_s, axis.min}, {axis.name + u" max:"_s, axis.max}});
            page.addWidget(axis.used, page.rowCount() - 1, 4);
        }
        QMenu& tools = AddTools(page);
        fBySheet = platform::AddItem(tools, "MenuItemBySheet", "Ustaw parametry na podstawie godła mapy", {},
                                     [this] { RangesOfSheet(); });
        platform::AddItem(tools, "MenuItemByCorners", "Ustaw przez podanie numerów dwóch skrajnych punktów", {},
                          [this] { RangesOfTwoPoints(); });
    }

    void AddCirclePage() {
        QMenu& tools = AddTools(AddPage(u"Okrąg"_s).Row({{"X:", fXc}}).Row({{"Y:", fYc}}).Row({{"Promień:", fR}}));
        platform::AddItem(tools, "MenuItemCentreByNumber", "Ustaw środek przez podanie numeru punktu", {}, [this] {
            SetCentre(AskPoint(Msg("msgCircleCente", "Ustalanie środka okręgu"),
                               Msg("msgEnterPointID", "Podaj numer punktu")));
        });
        platform::AddItem(tools, "MenuItemCentreCurrent", "Ustaw środek używając współrzędnych bieżącego punktu", {},
                          [this] { SetCentre(fMain.CurrentPoint()); });
        fByClick = platform::AddItem(
            tools, "MenuItemCentreByClick", "Ustaw środek przez wskazanie na rysunku CAD", {}, [this] {
                gis::TGeoPoint click;
                if (cad::CadGetPoint(Msg("msgClickPoint", "Wskaż punkt") + u':', click.X, click.Y, click.H) > 0)
                    SetCentre(click);
            });
    }

    std::optional<gis::TGeoPoint> AskPoint(const QString& caption, const QString& prompt) const {
        const QString number = Prompts::The().Input(caption, prompt).value_or(QString());
        if (number.isEmpty()) return {};
        const auto point = fMain.DB.GetPointByName(number);
        if (!point) Warn(Msg("msgPointNotFound", "Nie znaleziono punktu %s", {number}));
        return point;
    }

    void SetCentre(const std::optional<gis::TGeoPoint>& centre) {
        if (centre && centre->IsPlaced()) fXc->SetValue(centre->X), fYc->SetValue(centre->Y);
    }

    void RangesOfSheet() {
        const auto emblem = Prompts::The().Input(u"Obliczanie rozmiaru sekcji"_s, u"Wpisz godło mapy"_s);
        if (!emblem || emblem->isEmpty()) return;
        const gis::MapSheet sheet = gis::ParseMapSheetName(emblem->trimmed());
        if (sheet.Scale == 0) return Warn(u"Nie rozpoznano numeru sekcji."_s);
        fAxes[0].Set(sheet.X, sheet.X + sheet.DX);
        fAxes[1].Set(sheet.Y, sheet.Y + sheet.DY);
    }

    void RangesOfTwoPoints() {
        const QString caption = Msg("msgRangeCalculation", "Obliczanie zakresu");
        const auto a = AskPoint(caption, Msg("msgEnterIdOfFirstPoint", "Podaj numer pierwszego punktu"));
        const auto b = a ? AskPoint(caption, Msg("msgEnterIdOfSecondPoint", "Podaj numer drugiego punktu")) : a;
        if (!b) return;
        if (a->HasN() && b->HasN()) fAxes[0].Set(a->X, b->X);
        if (a->HasE() && b->HasE()) fAxes[1].Set(a->Y, b->Y);
        if (a->HasZ() && b->HasZ()) fAxes[2].Set(a->H, b->H);
    }

    void SelectInRanges() {
        std::vector<std::pair<int, Range>> ranges;
        for (const Axis& axis : fAxes)
            if (axis.used->isChecked()) ranges.push_back({axis.column, {axis.min->Value(), axis.max->Value()}});
        fMain.SelectWhere([&, table = fMain.Table()](int row) {
            return std::ranges::all_of(
                ranges, [&](const auto& r) { return r.second.Holds(CoordinateOf(table[row], r.first)); });
        });
    }

    void SelectInCircle() {
        fMain.SelectWhere([x = fXc->Value(), y = fYc->Value(), radius = fR->Value(), table = fMain.Table()](int row) {
            return std::hypot(CoordinateOf(table[row], kColX) - x, CoordinateOf(table[row], kColY) - y) <= radius;
        });
    }

    TPnMain& fMain;
    QTabWidget* const fPages = Named<QTabWidget>("PageControl1");
    Axis fAxes[3] = {{kColX, "X"}, {kColY, "Y"}, {kColH, "H"}};
    TValEdit *const fXc = Number("Xc"), *const fYc = Number("Yc"), *const fR = Number("R");
    QAction *fBySheet = nullptr, *fByClick = nullptr;
};

const Commands kCommands{
    {"MenuItemToggleRow", ToggleRow},
    {"MenuItemSelectAll", [](TPnMain& main) { main.StringGrid1.SelectAllRows(); }},
    {"MenuItemDeselectAll", [](TPnMain& main) { main.StringGrid1.DeselectAllRows(); }},
    {"MenuItemInvertSelection", [](TPnMain& main) { main.StringGrid1.InvertRowsSelection(); }},
    {"MenuItemNextSelected", GoToSelected(1)},
    {"MenuItemPreviousSelected", GoToSelected(-1)},
    {"MenuItemSimilarNr", SimilarToCurrent({kColNr})},
    {"MenuItemSimilarCode", SimilarToCurrent({kColCode})},
    {"MenuItemSimilarXY", SimilarToCurrent({kColX, kColY})},
    {"MenuItemSimilarH", SimilarToCurrent({kColH})},
    {"MenuItemSimilarXYH", SimilarToCurrent({kColX, kColY, kColH})},
    {"MenuItemSimilarNrH", SimilarToCurrent({kColNr, kColH})},
    {"MenuItemSimilarNrXYH", SimilarToCurrent({kColNr, kColX, kColY, kColH})},
    {"MenuItemSimilarAll", SimilarToCurrent({kColNr, kColX, kColY, kColH, kColCode})},
    {"MenuItemByNumbers", [](TPnMain& main) { ByNumbers(main, false); }},
    {"MenuItemByWholeNumbers", [](TPnMain& main) { ByNumbers(main, true); }},
    {"MenuItemByNumberMask",
     [](TPnMain& main) { ByMask(main, kColNr, Msg("msgIdMaskQuery", "podaj maskę numeru (np.: ps*, pp?\?)")); }},
    {"MenuItemByCodeMask",
     [](TPnMain& main) { ByMask(main, kColCode, Msg("msgCodeMaskQuery", "podaj maskę kodu (np.: OPX, OP*, O?\?)")); }},
    {"MenuItemByCoordinates", [](TPnMain& main) { main.Kept<TCoordSelFrm>(main).Select(); }},
    {"MenuItemByOrdinals", ByOrdinals},
    {"MenuItemAllFromCurrent", FromCurrent(1)},
    {"MenuItemEverySecond", FromCurrent(2)},
};

}  // namespace
}  // namespace pointra

#include "Selecting.moc"
