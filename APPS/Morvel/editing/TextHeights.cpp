#include "APPS/Morvel/editing/TextHeights.h"

#include <cmath>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/MapReading.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/tools/TextReferences.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Numbers.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

using Follow = std::function<void(const Ref<ICadModelEntity>& object, const ICadModelTextEntity& text)>;

// Texts of symbols, and those that name their object.
void ForTextsOfObjects(const ICadModelEntities& map, const Follow& follow) {
    for (const Ref<ICadModelEntity>& entity : map) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) follow(entity, *text);
        const auto text = As<ICadModelTextEntity>(entity);
        const QString link = text ? misc::GetXDataValue(text->Get_XDataString(), u"LINK") : QString();
        if (const auto object = link.isEmpty() ? nullptr : FindEntityByHandle(map, link, true)) follow(object, *text);
    }
}

const QString kCover = u"rzednaGory"_s, kBottom = u"rzednaDolu"_s, kHeights[] = {kCover, u"rzedna"_s, kBottom};

std::optional<QString> ShownHeight(const QString& attributes, const QString& text) {
    for (const QString& name : kHeights)
        if (const QString value = StoredValue(misc::GetXDataValue(attributes, name));
            misc::IsFloatText(value) && ShowsValue(text, value))
            return name;
    return {};
}

bool IsSameHeight(double a, double b) { return std::abs(a - b) < 0.0005; }

double HeightOf(const QString& attributes, const QString& name) {
    return misc::StrToFloatInv(StoredValue(misc::GetXDataValue(attributes, name)));
}

void SetHeight(QString& attributes, const QString& name, double height) {
    const QString value = misc::GetXDataValue(attributes, name);
    if (IsSameHeight(height, HeightOf(attributes, name))) return;  // it may end with a zero
    misc::SetXDataValue(attributes, name,
                        WithStoredValue(value, misc::FloatToStrInv(std::round(height * 1000) / 1000)));
}

bool IsUnshown(const QString& attributes, const QString& name, const QStringList& texts) {
    const QString height = StoredValue(misc::GetXDataValue(attributes, name));
    const auto showsIt = [&](const QString& text) { return ShowsValue(text, height); };
    return misc::IsFloatText(height) && std::ranges::none_of(texts, showsIt);
}

void ShiftUnshownHeights(QString& attributes, const QStringList& texts, double shift) {
    for (const QString& name : kHeights)
        if (IsUnshown(attributes, name, texts)) SetHeight(attributes, name, HeightOf(attributes, name) + shift);
}

QString WithDecimalsOf(const QString& text, const QString& height) {
    const QChar separator = text.contains(u',') ? u',' : u'.';
    const int decimals = int(text.trimmed().section(separator, 1).size());
    return misc::FloatToStrFixedInv(misc::StrToFloatInv(height), decimals).replace(u'.', separator);
}

// Of a chamber, whose cover may be the only one that is listed, or listed twice.
std::optional<double> MeasuredBottom(const QString& attributes, const TCadPoint3D& place,
                                     const MeasuredHeight& measured) {
    if (!Morvel().FindPointHeightInTables(place.Y, place.X)) return std::nullopt;
    const auto height = [&](const QString& name) -> std::optional<double> {
        const QString value = StoredValue(misc::GetXDataValue(attributes, name));
        if (!misc::IsFloatText(value)) return std::nullopt;
        return measured(place, misc::FloatToStrFixedInv(misc::StrToFloatInv(value), 2));
    };
    const auto bottom = height(kBottom), cover = height(kCover);
    const bool isBottom =
        bottom && cover && std::abs(*bottom - HeightOf(attributes, kBottom)) < std::abs(*bottom - *cover);
    return isBottom ? bottom : std::nullopt;
}

// A list has more decimals than the register, for which that would be another height.
bool IsRoundedTo(double stored, double height) {
    return IsSameHeight(std::round(stored * 100) / 100, stored) && std::abs(height - stored) < 0.0051;
}

TCadPoint3D PlaceOf(const Ref<ICadModelEntity>& object, const ICadModelTextEntity& text) {
    const auto point = As<ICadModelInsertionPointEntity>(object);
    return point ? point->Get_InsertionPoint() : text.Get_InsertionPoint();
}

}  // namespace

ShownTexts SelectedTexts() {
    ShownTexts texts;
    if (!Bridge().HasObjects()) return texts;
    for (const Ref<ICadModelEntity>& entity : *ReadMapFromHost(true).Entities) {
        for (const gml::Text& text : gml::TextsOfSymbol(*entity)) texts[text->Get_Handle()] = text;
        if (const auto text = As<ICadModelTextEntity>(entity)) texts[text->Get_Handle()] = text;
    }
    return texts;
}

void HeightsFollowTexts(const ShownTexts& before, std::optional<double> shift, const MeasuredHeight& measured) {
    if (before.isEmpty()) return;
    const HostCommand command({}, HostCommand::kPaletteStays);
    const HostBatch batch;
    bool isAnyRefused = false;
    const Ref<ICadModelEntities> map = ReadMapFromHost().Entities;
    const auto former = [&](const auto& text) {
        const gml::Text was = before.value(text.Get_Handle());
        return was ? was->Get_TextString() : text.Get_TextString();
    };
    QHash<QString, QStringList> texts;  // of the objects that have not changed yet
    if (shift != 0)
        ForTextsOfObjects(*map,
                          [&](const auto& object, const auto& text) { texts[object->Get_Handle()] += former(text); });
    ForTextsOfObjects(*map, [&](const auto& named, const ICadModelTextEntity& text) {
        const QString was = former(text);
        const bool isAsBefore = was == text.Get_TextString();
        // Its object may have another height all the same: by less than the text shows, or too far away from it. That
        // is told only by a point that is listed where the object stands.
        if (isAsBefore && (shift || !before.contains(text.Get_Handle()))) return;
        const QString atFirst = named->Get_XDataString();  // another text of the object may have changed it since
        const auto name = ShownHeight(atFirst, was);
        if (!name) return;
        const double stored = HeightOf(atFirst, *name);
        const TCadPoint3D place = PlaceOf(named, text);
        const auto listed = [&](const QString& height) {
            const auto found = height == kBottom ? MeasuredBottom(atFirst, place, measured) : measured(place, was);
            return found && IsRoundedTo(HeightOf(atFirst, height), *found) ? HeightOf(atFirst, height) : found;
        };
        const std::optional<double> changed = shift ? stored + *shift : listed(*name);
        std::optional<double> bottom;  // of a chamber that has a label for its cover only
        if (!shift && IsUnshown(atFirst, kBottom, texts[named->Get_Handle()])) bottom = listed(kBottom);
        if (isAsBefore && (!bottom || IsSameHeight(*bottom, HeightOf(atFirst, kBottom))) &&
            (!changed || IsSameHeight(*changed, stored) || !Morvel().FindPointHeightInTables(place.Y, place.X)))
            return;
        const auto object = CadReadElementByHandle(named->Get_Handle());
        if (!object) return;
        QString attributes = object->Get_XDataString();
        const double z = text.Get_InsertionPoint().Z, formerZ = before[text.Get_Handle()]->Get_InsertionPoint().Z;
        const HostValue shown = CadGetElementByHandle(text.Get_Handle());
        if (z != formerZ) CadMoveElement(shown, {0, 0, changed.value_or(formerZ) - z});
        if (!changed) return void(CadSetTextString(shown, was));
        if (bottom) SetHeight(attributes, kBottom, *bottom);
        if (shift && texts.contains(named->Get_Handle()))
            ShiftUnshownHeights(attributes, texts.take(named->Get_Handle()), *shift);
        SetHeight(attributes, *name, *changed);
        if (!CadWriteElementXDataByHandle(object->Get_Handle(), attributes)) {
            isAnyRefused = true;
            return;
        }
        const QString height = StoredValue(misc::GetXDataValue(attributes, *name)), written = text.Get_TextString();
        if (!ShowsValue(written, height)) CadSetTextString(shown, WithDecimalsOf(written, height));
    });
    if (isAnyRefused) throw std::runtime_error(kAttributesRefused);
}

}  // namespace morvel
