// Commands that only start a tool of the host, or have it change what is selected there.
#include "APPS/Morvel/base/CommandTable.h"
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/exchange/CopyAndRotate.h"
#include "COMMON/CAD/exchange/SelectionEdits.h"
#include "COMMON/CAD/exchange/Tags.h"
#include "COMMON/CAD/exchange/TextsAndBlocks.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

void TellNotSupported() {
    Prompts::The().Tell(u"Ten program CAD nie obsługuje tego polecenia."_s, Prompts::Icon::Warning);
}

void InHost(const std::function<int()>& operation) {
    const HostCommand command({});
    if (operation() == kNoSuchOperation)
        TellNotSupported();
    else if (!KeptDrawing::WasLeft() && CadAskHost() == HostAnswer::Gone)
        RequireHost();
}

// For a command that begins with a question. A missing host is told by the command itself.
bool IsSupported(bool (*isSupported)(const TCadBridgeState&)) {
    const Connection connection;
    if (!connection || isSupported(Bridge())) return true;
    TellNotSupported();
    return false;
}

bool ChangesAboutOrigin(const TCadBridgeState& host) { return host.HasBasic() || host.HasAcadObjects(); }

// What these tools draw is no object, and gets no attributes.
template <auto kOperation, auto... kArguments>
void Start() {
    InHost([] {
        if constexpr (std::invocable<decltype(kOperation), decltype(kArguments)..., ByUser>)
            return kOperation(kArguments..., Morvel().ByUser());
        else
            return kOperation(kArguments...);
    });
}

template <int kMode>
void DrawText() {
    InHost([] {
        ByUser how = Morvel().ByUser();
        how.isMasked = Morvel().ActiveTemplate().TextProperties.Mask;
        return CadStartTextCommand({}, kMode, false, how);
    });
}

template <bool kTurned>
void DrawSymbols() {
    constexpr double kScaleOfHost = -1;
    const auto typed = Prompts::The().Input(u"Kreślenie symboli"_s, u"Nazwa:"_s);
    if (!typed) return;
    InHost([name = typed->trimmed()] {
        if (name.isEmpty() && Bridge().IsAcadFamily()) return CadSendCommand(CommandLine("{}_Insert\r", Prefix()));
        if (!name.isEmpty()) Morvel().MrvLoadBlockDef(name);
        return CadStartCellCommand(name, kTurned, true, kScaleOfHost, 0, Morvel().ByUser());
    });
}

enum Allowed { kAnyNumber, kPositive };

std::optional<double> AskNumber(const QString& title, const QString& prompt, Allowed allowed) {
    for (std::optional<QString> typed = u"1"_s; (typed = Prompts::The().Input(title, prompt, *typed));) {
        if (misc::IsFloatText(*typed) && (allowed == kAnyNumber || misc::StrToFloatInv(*typed) > 0))
            return misc::StrToFloatInv(*typed);
        Prompts::The().Tell(u"Nieprawidłowa wartość: "_s + *typed, Prompts::Icon::Warning);
    }
    return std::nullopt;
}

template <OriginKind kKind>
void Scale() {
    if (!IsSupported(ChangesAboutOrigin)) return;
    if (const auto factor = AskNumber(u"Skalowanie elementów"_s, u"Wprowadź współczynnik skali"_s, kPositive))
        InHost([&] { return CadScaleElementsAboutOrigin(kKind, *factor); });
}

void Rotate() {
    if (!IsSupported(ChangesAboutOrigin)) return;
    if (const auto angle = AskNumber(u"Obracanie elementów"_s, u"Wprowadź kąt obrotu w stopniach:"_s, kAnyNumber))
        InHost([&] { return CadRotateElementsAboutOrigin(kAnyWithOrigin, false, *angle); });
}

void SetTextWidth() {
    if (!IsSupported([](const TCadBridgeState& host) { return host.IsUstn(); })) return;
    if (const auto ratio = AskNumber(u"Ustawienie szerokości czcionek"_s, u"Proporcja wys./szer.:"_s, kPositive))
        InHost([&] { return UstnSetTextWidthFromHeight(*ratio); });
}

void ShowHidden() {
    if (!IsSupported([](const TCadBridgeState& host) { return host.HasAcadObjects(); })) return;
    if (Prompts::The().AskYesNo(u"Czy pokazać wszystkie ukryte elementy rysunku?"_s))
        InHost([] {
            const int shown = CadShowHiddenObjects();
            if (shown == 1) CadShowCommandPrompt({}, u"Pokazano elementy, które były ukryte."_s);
            return shown;
        });
}

constexpr char kExplodeAttributes[] = "Przetwarzanie atrybutów bloków na teksty";

void ExplodeAttributes() {
    InHost([] {
        if (!Bridge().IsAcadFamily()) return int(kNoSuchOperation);
        CadExplodeBlockAttributesToTexts(kExplodeAttributes);
        return 0;
    });
}

template <void (*kConvert)()>
void ConvertTags() {
    InHost([] {
        if (!Bridge().HasUstnObjects()) return int(kNoSuchOperation);
        ReadMapToChange();  // objects name the texts that their tags become
        kConvert();
        return 0;
    });
}

// The rows, as those of one submenu.
std::vector<MenuCommand> Under(const char* submenu, std::vector<MenuCommand> rows) {
    for (MenuCommand& row : rows) row.Submenu = submenu;
    return rows;
}

const Commands kPlainElements(
    Menu::Drafting, 0,
    Under("Elementy podstawowe",
          {{"KreslPolilinie", "Polilinia", Start<CadStartPolylineCommand>},
           {"KreslWielokat", "Wielokąt", Start<CadStartShapeCommand>},
           {"KreslKrzywa", "Krzywa", Start<CadStartCurveCommand>},
           {"KreslOkrag", "Okrąg", Start<CadStartCircleCommand>},
           {"KreslElipse", "Elipsa", Start<CadStartEllipseCommand>},
           {"KreslLuk", "Łuk", Start<CadStartArcCommand>},
           {"KreslProstokat", "Prostokąt", Start<CadStartRectangleCommand, kRectangleAlongAxes>},
           {"KreslProstokatObrocony", "Prostokąt obrócony", Start<CadStartRectangleCommand, kRectangleRotated>},
           {"KreslProstokatNaroznik", "Prostokąt przez przeciwległy narożnik",
            Start<CadStartRectangleCommand, kRectangleByOppositeCorner>},
           {"KreslTekst", "Tekst", DrawText<kTextAtPoint>},
           {"KreslTekstZObrotem", "Tekst z obrotem", DrawText<kTextRotated>}}));
const Commands kSymbols(Menu::Drafting, 1,
                        {{"KreslenieSymboli", "Kreślenie symboli", DrawSymbols<false>},
                         {"KreslenieSymboliZObrotem", "Kreślenie symboli z obrotem", DrawSymbols<true>}});

const Commands kOfAttributeWindow(Menu::Element, 20,
                                  {{"tbaPolyline", "Kreśl polilinię bez atrybutów", Start<CadStartPolylineCommand>}});

const Commands kTurning(
    Menu::Editing, 15,
    {{"KopiujIObroc", "Kopiuj i obróć", Start<CadCopyAndRotateElement, true>},
     {"PrzesunIObroc", "Przesuń i obróć", Start<CadMoveAndRotateElement, true>},
     {"Obracanie", "Obracanie elementów zawierających origin", Rotate},
     {"SkalowanieTekstow", "Skalowanie tekstów", Scale<kTextsOnly>, {}, "Skalowanie"},
     {"SkalowanieSymboli", "Skalowanie symboli", Scale<kSymbolsOnly>, {}, "Skalowanie"},
     {"SkalowanieElementow", "Skalowanie elementów zawierających origin", Scale<kAnyWithOrigin>, {}, "Skalowanie"}});
const Commands kMasks(Menu::Labels, 70,
                      Under("Maska tekstu", {{"MaskaWlacz", "Włącz", Start<CadSetMTextMasks, true>},
                                             {"MaskaWylacz", "Wyłącz", Start<CadSetMTextMasks, false>}}));
const Commands kOfUstn(
    Menu::Editing, 40,
    Under("MicroStation",
          {{"SzerokoscCzcionek", "Ustawienie szer. czcionek wzgl. wysokości", SetTextWidth},
           {"ZalezneOdWidoku", "Zamień symbole i teksty niezależne od widoku na zależne",
            Start<UstnSetCellsViewDependency, false, true, true>},
           {"NiezalezneOdWidoku", "Zamień symbole i teksty zależne od widoku na niezależne",
            Start<UstnSetCellsViewDependency, true, true, true>},
           {"TagiElementu", "Zamień tagi wskazanego elementu na atrybuty", ConvertTags<UstnConvertPickedElementTags>},
           {"TagiRysunku", "Zamień tagi wszystkich elementów na atrybuty", ConvertTags<UstnConvertAllElementTags>}}));
const Commands kOfAcad(Menu::Editing, 41,
                       Under("AutoCAD i pokrewne", {{"PokazUkryte", "Pokaż elementy ukryte", ShowHidden},
                                                    {"AtrybutyNaTeksty", kExplodeAttributes, ExplodeAttributes}}));

}  // namespace
}  // namespace morvel
