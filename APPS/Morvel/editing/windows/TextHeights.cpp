#include "APPS/Morvel/editing/windows/TextHeights.h"

#include <cmath>
#include <ranges>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/maptools/MorvelService.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

const QString kCover = u"rzednaGory"_s, kBottom = u"rzednaDolu"_s;
using Heights = std::map<QString, double>;                    // by their attributes
using NewHeights = std::map<QString, std::optional<double>>;  // none: it stays

struct Label {
    gml::Text Now, Before;  // the latter of those that were selected
    QString Former() const { return (Before ? Before : Now)->Get_TextString(); }
};

struct LabelledObject {
    Ref<ICadModelEntity> Object;
    Heights Former;
    std::vector<Label> Labels;  // texts of its symbol, and those that name it
};

Heights HeightsOf(const ICadModelEntity& object) {
    Heights heights;
    for (const QString& name : {kCover, u"rzedna"_s, kBottom})
        if (const QString value = StoredValue(misc::GetXDataValue(object.Get_XDataString(), name));
            misc::IsFloatText(value))
            heights[name] = misc::StrToFloatInv(value);
    return heights;
}

std::map<QString, LabelledObject> LabelledObjects(const ICadModelEntities& map, const ShownTexts& before) {
    std::map<QString, LabelledObject> objects;  // by their handles
    const auto add = [&](const Ref<ICadModelEntity>& object, const gml::Text& text) {
        LabelledObject& labelled = objects[object->Get_Handle()];
        if (!labelled.Object) labelled = {object, HeightsOf(*object), {}};
        labelled.Labels.push_back({text, before.value(text->Get_Handle())});
    };
    for (const Ref<ICadModelEntity>& entity : map) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) add(entity, text);
        const auto text = As<ICadModelTextEntity>(entity);
        const QString link = text ? misc::GetXDataValue(text->Get_XDataString(), u"LINK") : QString();
        if (const auto object = link.isEmpty() ? nullptr : FindEntityByHandle(map, link, true))
            add(object, text);
        else if (text && before.contains(text->Get_Handle()))
            add(entity, text);  // it stands for itself
    }
    return objects;
}

QString Written(double height) { return misc::FloatToStrInv(std::round(height * 1000) / 1000); }

bool Shows(const Label& label, double height) { return ShowsValue(label.Former(), Written(height)); }

// Also where it has too few decimals to show that.
bool IsChanged(const Label& label, const ElevationChange& change) {
    if (!label.Before) return false;
    const QString was = label.Former();
    const auto text = ChangedElevation(was, change, [&] { return std::optional(misc::StrToFloatLoose(was)); });
    return text && (!change.Shift || text->Text == label.Now->Get_TextString());
}

// Those that a changed label shows, and with them those that have none.
Heights HeightsToChange(const LabelledObject& object, const ElevationChange& change) {
    Heights labelled, others;
    for (const auto& height : object.Former) {
        const auto showsIt = [&](const Label& label) { return Shows(label, height.second); };
        const auto changesIt = [&](const Label& label) { return showsIt(label) && IsChanged(label, change); };
        if (std::ranges::any_of(object.Labels, changesIt))
            labelled.insert(height);
        else if (std::ranges::none_of(object.Labels, showsIt))
            others.insert(height);
    }
    if (!labelled.empty()) labelled.merge(others);
    return labelled;
}

NewHeights Raised(const Heights& heights, double shift) {
    NewHeights raised;
    for (const auto& [name, height] : heights) raised[name] = height + shift;
    return raised;
}

// Between a chamber's cover and its bottom, if the list has both. Often it has the cover alone, also twice.
std::optional<double> MiddleOfChamber(const std::vector<gis::TGeoPoint>& listed, const Heights& heights) {
    if (listed.empty() || !heights.contains(kCover) || !heights.contains(kBottom)) return std::nullopt;
    const auto [lowest, highest] = std::ranges::minmax(listed, {}, &gis::TGeoPoint::H);
    const bool hasBoth = highest.H - lowest.H > std::abs(heights.at(kCover) - heights.at(kBottom)) / 2;
    return hasBoth ? std::optional((highest.H + lowest.H) / 2) : std::nullopt;
}

// A list has more decimals than the register, for which that would be another height.
bool IsRoundedTo(double stored, double height) {
    return Written(std::round(stored * 100) / 100) == Written(stored) && std::abs(height - stored) < 0.0051;
}

std::vector<gis::TGeoPoint> ListedAt(const ICadModelEntity& object, const TMorvelService& list) {
    constexpr double kSamePlace = 0.1;  // also of a point that was measured once more
    const auto* point = dynamic_cast<const ICadModelInsertionPointEntity*>(&object);
    if (!point) return {};
    const TCadPoint3D place = point->Get_InsertionPoint();
    return list.ListedWithin(place.Y, place.X, kSamePlace);
}

NewHeights Listed(const Heights& heights, const LabelledObject& object, const ElevationChange& change,
                  const TMorvelService& list) {
    const std::vector<gis::TGeoPoint> listed = ListedAt(*object.Object, list);
    const std::optional<double> middle = MiddleOfChamber(listed, object.Former);
    NewHeights found;
    for (const auto& [name, height] : heights) {
        std::vector<gis::TGeoPoint> own = listed;
        if (middle)
            std::erase_if(own, [&](const auto& point) { return (point.H > *middle) != (name == kCover); });
        else if (name == kBottom && object.Former.contains(kCover))
            own.clear();
        const auto nearest = [&] { return TMorvelService::HeightOfNearest(own, height); };
        const auto changed = ChangedElevation(misc::FloatToStrFixedInv(height, 2), change, nearest);
        found[name] = changed ? std::optional(changed->Height) : std::nullopt;
        if (changed && IsRoundedTo(height, changed->Height)) found[name] = height;
    }
    return found;
}

struct ObjectChange {
    const LabelledObject& Object;
    Heights Former;  // that shall change
    NewHeights New;
};

struct TextChange {
    const Label& Text;
    double Former;
    std::optional<double> New;  // none: it gets the former one back
};

// Those that show no height of an object. The tool has written them.
std::vector<TextChange> TextsWithoutObject(const std::map<QString, LabelledObject>& objects) {
    std::vector<TextChange> changes;
    for (const LabelledObject& object : objects | std::views::values)
        for (const Label& label : object.Labels) {
            const auto isShown = [&](double height) { return Shows(label, height); };
            if (!label.Before || std::ranges::any_of(object.Former | std::views::values, isShown)) continue;
            changes.push_back(
                {label, misc::StrToFloatLoose(label.Former()), misc::StrToFloatLoose(label.Now->Get_TextString())});
        }
    return changes;
}

// The list may have another point in their place, as the cover where a pipe ends in a chamber.
void KeepDoubtfulUnlessWanted(std::vector<ObjectChange>& changes, std::vector<TextChange>& texts) {
    constexpr double kLargestCorrection = 0.2;
    std::vector<std::optional<double>*> doubtful;
    std::map<double, QString> byRise;
    const auto look = [&](double former, std::optional<double>& height) {
        const double rise = height.value_or(former) - former;
        if (std::abs(rise) < kLargestCorrection + 0.0005) return;
        doubtful.push_back(&height);
        byRise[rise] = u"%1 na %2"_s.arg(Written(former), Written(*height));
    };
    for (ObjectChange& change : changes)
        for (auto& [name, height] : change.New) look(change.Former.at(name), height);
    for (TextChange& text : texts) look(text.Former, text.New);
    if (doubtful.empty()) return;
    QStringList examples{byRise.begin()->second, byRise.rbegin()->second};
    examples.removeDuplicates();
    const QString question =
        u"O więcej niż 20 cm zmieniłyby się rzędne: %1, np. %2. Wykaz może mieć w ich miejscu inny punkt, "
        "jak właz zamiast dna studni. Czy zmienić także te rzędne?"_s.arg(doubtful.size())
            .arg(examples.join(u" i "));
    if (!platform::Prompts::The().AskToLose(question))
        for (std::optional<double>* height : doubtful) height->reset();
}

// False when the host refuses.
bool Store(const NewHeights& heights, const LabelledObject& labelled) {
    const auto differs = [&](const auto& one) {
        return one.second && Written(*one.second) != Written(labelled.Former.at(one.first));
    };
    const auto object =
        std::ranges::any_of(heights, differs) ? CadReadElementByHandle(labelled.Object->Get_Handle()) : nullptr;
    if (!object) return true;
    QString attributes = object->Get_XDataString();
    for (const auto& one : heights | std::views::filter(differs))
        misc::SetXDataValue(attributes, one.first,
                            WithStoredValue(misc::GetXDataValue(attributes, one.first), Written(*one.second)));
    return CadWriteElementXDataByHandle(object->Get_Handle(), attributes);
}

QString WithDecimalsOf(const QString& text, double height) {
    const QChar separator = text.contains(u',') ? u',' : u'.';
    const int decimals = int(text.trimmed().section(separator, 1).size());
    return misc::FloatToStrFixedInv(height, decimals).replace(u'.', separator);
}

// The tool has written what is listed nearest to the label, and may have moved it there.
void Correct(const Label& label, double former, std::optional<double> changed) {
    const QString text = label.Now->Get_TextString();
    const double height = changed.value_or(former), z = label.Now->Get_InsertionPoint().Z,
                 formerZ = label.Before->Get_InsertionPoint().Z, rise = changed.value_or(formerZ) - z;
    const auto inHost = [&] { return CadGetElementByHandle(label.Now->Get_Handle()); };
    if (z != formerZ && std::abs(rise) > 0.0051) CadMoveElement(inHost(), {0, 0, rise});
    if (!ShowsValue(text, Written(height))) CadSetTextString(inHost(), WithDecimalsOf(text, height));
}

}  // namespace

ShownTexts SelectedTexts() {
    ShownTexts texts;
    if (!Bridge().HasObjects()) return texts;
    const MapReading map = ReadMapFromHost(true);
    for (const Ref<ICadModelEntity>& entity : *map.Entities) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) texts[text->Get_Handle()] = text;
        if (const auto text = As<ICadModelTextEntity>(entity)) texts[text->Get_Handle()] = text;
    }
    return texts;
}

void HeightsFollowTexts(const ShownTexts& before, const ElevationChange& change, const TMorvelService& list) {
    if (before.isEmpty()) return;
    const HostCommand command({}, HostCommand::kPaletteStays);
    const std::map<QString, LabelledObject> objects = LabelledObjects(*ReadMapFromHost().Entities, before);
    std::vector<ObjectChange> changes;
    for (const LabelledObject& object : objects | std::views::values) {
        const Heights former = HeightsToChange(object, change);
        changes.push_back(
            {object, former, change.Shift ? Raised(former, *change.Shift) : Listed(former, object, change, list)});
    }
    std::vector<TextChange> texts = TextsWithoutObject(objects);
    if (!change.Shift) KeepDoubtfulUnlessWanted(changes, texts);

    const HostBatch batch;
    bool isAnyRefused = false;
    for (const auto& [object, former, heights] : changes) {
        if (!Store(heights, object)) {
            isAnyRefused = true;
            continue;
        }
        for (const Label& label : object.Labels)
            for (const auto& [name, height] : former)
                if (label.Before && Shows(label, height)) Correct(label, height, heights.at(name));
    }
    for (const TextChange& text : texts)
        if (!text.New) Correct(text.Text, text.Former, {});
    if (isAnyRefused) throw std::runtime_error(kAttributesRefused);
}

}  // namespace morvel
