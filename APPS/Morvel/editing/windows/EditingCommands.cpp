// What the editing tools add to the program's tables of commands and keywords.
#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/editing/ElementLabels.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/editing/SplitAndJoin.h"
#include "APPS/Morvel/editing/Surfaces.h"
#include "APPS/Morvel/editing/windows/LineClosingWindow.h"
#include "APPS/Morvel/editing/windows/SearchWindow.h"
#include "APPS/Morvel/editing/windows/TextHeights.h"
#include "APPS/Morvel/editing/windows/ToolWindows.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/maptools/ElevationTextsWindow.h"
#include "COMMON/CAD/maptools/MorvelService.h"

using namespace cad;

namespace morvel {
namespace {

class TMorvelServiceCallbackImpl : public TMorvelService::IMorvelService {
public:
    double GetSearchRadius() override { return Morvel().Config.SearchRadius; }
    gis::TAbstractGeoTable* GetCoordTable() override { return &Morvel().Tables; }
};

TMorvelService& Service() {
    TMorvelService* service = TMorvelService::Instance();
    return service ? *service : TMorvelService::Create(std::make_shared<TMorvelServiceCallbackImpl>());
}

template <class Window>
void ShowToolWindow() {
    Window& window = ToolDialog::Kept<Window>();
    window.SetStayOnTop(Morvel().Config.AlwaysOnTop);
    window.Show();
}

constexpr char kNotInThisHost[] = "Narzędzie nie jest dostępne w tym programie CAD.";

void Flatten() {
    const HostCommand command({}, HostCommand::kPaletteStays);
    if (!Bridge().IsAcadOrIcad() && Bridge().CadType != kCadUstn8) return editing::ShowError(kNotInThisHost);
    Service().SplaszczRysunek();
}

void ChangeElevations() {
    const HostCommand command({}, HostCommand::kPaletteStays);
    if (!Service().AskHowToChangeElevations()) return;
    RequireModel();  // the objects' heights can't follow elsewhere
    const ShownTexts before = SelectedTexts();
    Service().TranslacjaZaokraglenieRzednych(HostCommand::BeginUndoStep);
    HeightsFollowTexts(before, TTransHfrm::The().Change(), Service());
}

void Crop() {
    const HostCommand command({}, HostCommand::kPaletteStays);
    if (!Bridge().IsAcadFamily()) return editing::ShowError(kNotInThisHost);
    Service().CropMap();
}

std::function<void()> OnShownElement(std::function<void(const ICadModelEntity&)> command) {
    return [command] {
        Morvel().RequireShownElement();
        if (const Ref<ICadModelEntity> element = Morvel().ShownElement) command(*element);
    };
}

void SelectSimilarTo(const ICadModelEntity& element) {
    const TCadObjTemplate t = Morvel().GetTemplateForEntity(element);
    SelectSimilarObjects(element, t.GML_Target.isEmpty()
                                      ? QString()
                                      : TXdAttributes::GetDefaultStrForNewEntity(t, element.Get_XDataString()));
}

void OfferClosing(QString& handle) {
    const Connection connection;
    TCloseLineFrm& window = ToolDialog::Kept<TCloseLineFrm>();
    const auto release = qScopeGuard([&] { window.CadObj = {}; });
    window.CadObj = CadGetElementByHandle(handle);
    if (window.CadObj.IsEmpty()) return;
    window.Calculate();
    if (window.ShowModal() == platform::ModalResult::Ok) handle = CadGetElementHandle(window.CadObj);
}

const Commands kLabels(
    Menu::Labels, 20,
    {
        {"WstawOpis", "Wstaw opis elementu", [] { InsertElementLabel(false); }, "Ctrl+E"},
        {"WieleOpisow", "Kreśl wiele opisów na wskazanym elemencie", [] { InsertElementLabel(true); }},
        {"OpisZaznaczonych", "Wstaw opis dla zaznaczonych elementów", [] { LabelSelectedElements(0); }},
        {"Czolowka", "Czołówka", [] { DrawHeadLinesBetweenPicks(HeadLinePrecisionMode); }},
        {"CzolowkiZaznaczonych", "Czołówki na zaznaczonych liniach", DrawHeadLinesOnSelectedLines},
        {"UstawieniaCzolowek", "Ustawienia czołówek i miar", ShowToolWindow<TDistanceLabelSetupFrm>},
    });
const Commands kTexts(Menu::Labels, 60,
                      {
                          {"PrzesunOpis", "Przesuń opis z odnośnikiem, piętrowy", MoveMultiLevelLabelWithLeader},
                          {"RozsuwanieTekstow", "Rozsuwanie tekstów", [] { TTextAutoMoveSetupFrm().Execute(); }},
                          {"TranslacjaRzednych", "Translacja, zaokrąglanie, aktualizacja opisów rzędnych",
                           ChangeElevations},
                      });
const Commands kDrafting(Menu::Drafting, 80,
                         {{"WykrywaniePowierzchni", "Kreśl przez wykrywanie powierzchni w punkcie",
                           DrawByDetectingSurface}});
const Commands kObjects(Menu::Editing, 10,
                        {{"Podziel", "Podziel", [] { BreakElement({}); }}, {"Polacz", "Połącz", JoinElements}});
const Commands kSearches(Menu::Editing, 20,
                         {
                             {"BezOpisow", "Znajdź i zaznacz elementy bez opisów", SelectSurfacesWithoutLabels},
                             {"Duplikaty", "Wyszukiwanie duplikatów", FindDuplicates},
                             {"WyczyscAtrybuty", "Wyczyść atrybuty (dane) elementu", ClearSelectedElementsAttributes},
                         });
const Commands kDrawing(Menu::Editing, 30,
                        {
                            {"LukiNaPolilinie", "Zamiana łuków na polilinie...",
                             [] { ToolDialog::Kept<TArcsToPolylinesFrm>().Execute(); }},
                            {"SplaszczRysunek", "Spłaszcz rysunek 3D", Flatten},
                            {"PrzycinanieMapy", "Przycinanie mapy", Crop},
                        });
const Commands kTools(Menu::Tools, 30, {{"PowierzchnieDzialek", "Powierzchnie działek", ShowToolWindow<TAreasFrm>}});
const Commands kToolbar(Menu::Toolbar, 30,
                        {{"ButtonWstawOpis", "Wstaw opis elementu", [] { InsertElementLabel(false); }}});
const Commands kElement(Menu::Element, 10,
                        {
                            {"tbaSplit", "Podziel",
                             OnShownElement([](const ICadModelEntity& e) { BreakElement(e.Get_Handle()); })},
                            {"tbaSelectChildren", "Zaznacz podrzędne",
                             OnShownElement([](const ICadModelEntity& e) { SelectChildObjects(e.Get_Handle()); })},
                            {"tbaSelectSimilar", "Zaznacz podobne", OnShownElement(SelectSimilarTo)},
                        });

const UserCommands kKeywords({{"OBRYSZSYMBOLEM", DrawSymbolFill, SymbolFillOfElement},
                              {"CZOLOWKA", DrawHeadLinesOfTemplate}});
const ClosingOffer kOffer(OfferClosing);

}  // namespace
}  // namespace morvel
