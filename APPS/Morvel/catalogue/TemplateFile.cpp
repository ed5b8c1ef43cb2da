#include "APPS/Morvel/catalogue/TemplateFile.h"

#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/GridCsv.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;
using cad::TCadObjTemplate;

namespace morvel {
namespace {

// Each takes a cell that is not empty. False: it is no value for this field.
bool Take(QString& field, const QString& text) {
    field = text;
    return true;
}
bool Take(QChar& field, const QString& text) {
    field = text[0];
    return text.size() == 1;
}
bool Take(bool& field, const QString& text) {
    field = text == u"1";
    return field || text == u"0";
}
bool Take(double& field, const QString& text) {
    if (!misc::IsFloatText(text)) return false;
    field = misc::StrToFloatInv(text);
    return true;
}
template <std::integral Whole>
bool Take(Whole& field, const QString& text) {
    bool isNumber = false;
    const int value = text.toInt(&isNumber);
    field = Whole(value);
    return isNumber && std::in_range<Whole>(value);
}

template <auto... kPath>
bool Field(TCadObjTemplate& t, const QString& text) {
    return Take((t.*....*kPath), text);
}

bool Alignment(TCadObjTemplate& t, const QString& text) {
    t.TextProperties.Alignment = cad::AlignmentFromText(text);
    return true;
}

using T = TCadObjTemplate;
using Look = cad::TCadProperties;
using Text = cad::TTextProperties;

const struct Column {
    const char* title;
    bool (*take)(TCadObjTemplate&, const QString&);
} kColumns[] = {
    {"Code", Field<&T::Code>},
    {"Description", Field<&T::Description>},
    {"GeometryType", Field<&T::GeometryType>},
    {"Category", Field<&T::Category>},
    {"Subcategory", Field<&T::Subcategory>},
    {"Id", Field<&T::Id>},
    {"LongId", Field<&T::LongId>},
    {"Enabled", Field<&T::Enabled>},
    {"Layer", Field<&T::CadProperties, &Look::Layer>},
    {"Color", Field<&T::CadProperties, &Look::Color>},
    {"Linetype", Field<&T::CadProperties, &Look::Linetype>},
    {"Lineweight", Field<&T::CadProperties, &Look::Lineweight>},
    {"MicroStationClass", Field<&T::MicroStationClass>},  // "C" for construction
    {"SymbolName", Field<&T::SymbolName>},
    {"SymbolScale", Field<&T::SymbolScale>},
    {"FillColor", Field<&T::FillColor>},
    {"TextLayer", Field<&T::TextCadProperties, &Look::Layer>},
    {"TextColor", Field<&T::TextCadProperties, &Look::Color>},
    {"TextLineweight", Field<&T::TextCadProperties, &Look::Lineweight>},
    {"Height", Field<&T::TextProperties, &Text::Height>},
    {"ScaleFactor", Field<&T::TextProperties, &Text::ScaleFactor>},
    {"Alignment", Alignment},
    {"Mask", Field<&T::TextProperties, &Text::Mask>},
    {"FontName", Field<&T::TextProperties, &Text::FontName>},
    {"DefaultValue", Field<&T::TextProperties, &Text::DefaultValue>},
    {"AttrName", Field<&T::TextProperties, &Text::AttrName>},
    {"PlaceMultiple", Field<&T::PlaceMultiple>},
    {"PlacementMode", Field<&T::PlacementMode>},
    {"UserCommand", Field<&T::UserCommand>},
    {"UserCommandAfter", Field<&T::UserCommandAfter>},
    {"CoverSet", Field<&T::CoverSet>},
    {"GML_Target", Field<&T::GML_Target>},
    {"GML_Base", Field<&T::GML_Base>},
    {"GML_NsId", Field<&T::GML_NsId>},
    {"GML_El_Name", Field<&T::GML_El_Name>},
    {"GML_Childs", Field<&T::GML_Childs>},
};

bool TakeCell(TCadObjTemplate& t, const QString& title, const QString& text) {
    for (const Column& column : kColumns)
        if (title.compare(QLatin1String(column.title), Qt::CaseInsensitive) == 0) return column.take(t, text);
    misc::AppendXDataValue(t.Extras, title, text);
    return true;
}

TCadObjTemplate Blank(const QString& path) {
    return {.SymbolScale = 1,
            .CadProperties = cad::InitCadProperties(),
            .TextCadProperties = cad::InitCadProperties(),
            .TextProperties = {.ScaleFactor = 1},
            .Enabled = true,
            .GPPT = true,
            .FileName = path};
}

// What a row leaves empty, the layer decides.
void LeaveToLayer(cad::TCadProperties& look) {
    look.IsSelfColor = look.HasExplicitColor();
    look.IsSelfLinetype = !look.Linetype.isEmpty();
    look.IsSelfLineweight = look.HasExplicitLineweight();
}

void Complete(TCadObjTemplate& t, int row) {
    LeaveToLayer(t.CadProperties);
    LeaveToLayer(t.TextCadProperties);
    t.ent = {QString(), t.Category, t.Subcategory, t.Description};
    if (t.Subcategory.isEmpty()) t.ent.removeAt(2);
    t.menucolor.assign(t.ent.size(), 0);
    if (t.LongId.isEmpty()) t.LongId = u"%1/%2"_s.arg(t.Code).arg(row);
}

// For drawings that have the object under its former code, on layers named after that. The palette doesn't show it.
TCadObjTemplate UnderFormerCode(TCadObjTemplate t, const QString& code) {
    for (QString* layer : {&t.CadProperties.Layer, &t.TextCadProperties.Layer}) layer->replace(t.Code, code);
    t.Code = code;
    t.LongId.prepend(code + u'/');
    t.ent.clear();
    misc::SetXDataValue(t.Extras, u"OwnCode"_s, u"1"_s);
    return t;
}

}  // namespace

std::expected<TMorvelCsvGrid, QString> TMorvelCsvGrid::Read(const QString& path) {
    const auto rows = misc::ReadCsvFile(path);
    if (!rows) return std::unexpected(rows.error());
    TMorvelCsvGrid grid;
    if (!rows->empty()) grid.fColumns = rows->front();
    if (!grid.HasColumn(u"Code"_s) || !grid.HasColumn(u"GeometryType"_s))
        return std::unexpected(path + u": to nie jest plik definicji obiektów"_s);
    for (int row = 1; row < int(rows->size()); ++row) {
        TCadObjTemplate t = Blank(path);
        for (int column = 0; column < grid.fColumns.size(); ++column) {
            const QString &title = grid.fColumns[column], text = (*rows)[row].value(column).trimmed();
            if (!text.isEmpty() && !TakeCell(t, title, text))
                return std::unexpected(u"%1, wiersz %2: błędna wartość \"%3\" w kolumnie %4"_s.arg(
                    path, QString::number(row + 1), text, title));
        }
        Complete(t, row);
        if (cad::IsTemplateAssigned(t)) grid.fTemplates.Add(t);
    }
    for (const TCadObjTemplate& t : std::vector(grid.fTemplates.begin(), grid.fTemplates.end()))
        if (const QString code = misc::GetXDataValue(t.Extras, u"FormerCode"); !code.isEmpty())
            grid.fTemplates.Add(UnderFormerCode(t, code));
    return grid;
}

}  // namespace morvel
