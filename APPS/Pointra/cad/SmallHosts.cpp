#include "APPS/Pointra/cad/HostSelection.h"
#include "COMMON/CAD/bridge/Bridge.h"
#include "COMMON/Misc/text/WindowsFiles.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace pointra {
namespace {

using enum ElmType;
using Found = std::vector<PointFromCad>;

HostArray ItemsOf(const HostValue& collection, int first) {
    HostArray items;
    for (int i = 0, count = collection["Count"].Int(); i < count; ++i) items.push_back(collection("Item", first + i));
    return items;
}

PointFromCad TurboCadVertex(const HostValue& vertex) {
    return {vertex["y"].Number(), vertex["x"].Number(), vertex["z"].Number()};
}

PointFromCad DesignCadPoint(const HostValue& entity, int index) {
    HostValue x = 0.0, y = 0.0, z = 0.0;
    if (Bridge().DcadBoundingBoxFailed)
        entity("GetPoint", index, Out{x}, Out{y});
    else
        entity("GetPoint", index, Out{x}, Out{y}, Out{z});
    return {y.Number(), x.Number(), z.Number()};
}

PointFromCad CorelPosition(const HostValue& object) {
    return {object["PositionY"].Number(), object["PositionX"].Number()};
}

QString CorelText(const HostValue& shape) {
    QString text = u"?"_s;
    if (Try([&] { text = shape["Text"]["Story"].Text().replace(u'\r', u';'); })) return text;
    Try([&] { text = shape["Text"]("Characters", 1, shape["Text"]["CharacterCount"]).Text(); });
    return text;
}

void AddCorelShape(const HostValue& shape, ElmType kind, Found& found) {
    constexpr int kCurve = 3, kText = 6, kConnector = 19;
    const int type = shape["Type"].Int();
    if (kind == Texts && type == kText) found.emplace_back(CorelPosition(shape)).Name = CorelText(shape);
    if (kind == Lines && type == kCurve)
        for (const HostValue& node : ItemsOf(shape["Curve"]["Nodes"], 1)) found.push_back(CorelPosition(node));
    if (kind == Lines && type == kConnector)
        for (const char* end : {"StartPoint", "EndPoint"}) found.push_back(CorelPosition(shape[end]));
}

}  // namespace

Found TurboCadPoints(ElmType kind) {
    static const std::map<QString, ElmType> kinds = {
        {u"GRAPHIC"_s, Lines}, {u"TEXT"_s, Texts}, {u"INSERT"_s, Symbols}, {u"TCW30POINT"_s, Points}};
    Found found;
    for (const HostValue& item : ItemsOf(Bridge().CadDocument["Selection"], 0)) {
        const auto type = kinds.find(item["Type"].Text());
        if (type == kinds.end() || type->second != kind) continue;
        const HostValue vertices = item["Vertices"];
        found.push_back(TurboCadVertex(vertices("Item", 0)));
        if (kind == Texts) found.back().Name = item["Name"].Text();
        if (kind == Symbols) found.back().Code = item["Block"]["Name"].Text();
        for (int i = 1, count = kind == Lines ? vertices["Count"].Int() : 0; i < count; ++i)
            found.push_back(TurboCadVertex(vertices("Item", i)));
    }
    return found;
}

Found DesignCadPoints(ElmType kind) {
    static const std::map<int, ElmType> kinds = {{10, Lines},  {90, Points}, {300, Symbols},
                                                 {400, Texts}, {401, Texts}, {402, Texts}};
    Found found;
    for (const HostValue& entity : ItemsOf(Bridge().CadDocument["Selection"], 1)) {
        const auto type = kinds.find(entity["EntityType"].Int());
        if (type == kinds.end() || type->second != kind) continue;
        const int count = entity["PointsCount"].Int();
        if (count < (kind == Lines ? 2 : 1)) continue;
        for (int i = 1; i <= (kind == Lines ? count : 1); ++i) found.push_back(DesignCadPoint(entity, i));
        if (kind == Texts) found.back().Name = entity["EntityDataObject"]["Text"].Text();
        if (kind == Symbols)
            found.back().Code = misc::ExtractFileBaseName(entity["EntityDataObject"]["FullName"].Text());
    }
    return found;
}

Found CorelPoints(ElmType kind) {
    Found found;
    for (const HostValue& layer : ItemsOf(Bridge().CadDocument["ActivePage"]["Layers"], 1))
        for (const HostValue& shape : ItemsOf(layer["Shapes"], 1))
            if (shape["Selected"].Bool()) AddCorelShape(shape, kind, found);
    return found;
}

}  // namespace pointra
