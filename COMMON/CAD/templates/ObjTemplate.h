#pragma once
#include <QString>
#include <QStringList>
#include <vector>

// A template describes one kind of map object that the user can draw.
namespace cad {

// How an object or its label looks.
struct TCadProperties {
    QString Layer;
    qint16 Color = 0;  // of the palette, -1 when not set
    // Whether the template sets it; otherwise the layer does.
    bool IsSelfColor = false;
    QString Linetype;
    bool IsSelfLinetype = false;
    int Lineweight = 0;  // of MicroStation; -1 by layer, -2 by block, -3 the host's own, -4 when not set
    bool IsSelfLineweight = false;

    bool HasExplicitColor() const { return Color >= 0; }
    bool HasExplicitLineweight() const { return Lineweight >= -3; }
    QString CadColorToText() const { return QString::number(Color); }
    QString CadLineweightToText() const { return QString::number(Lineweight); }

    bool operator==(const TCadProperties&) const = default;
};
TCadProperties InitCadProperties();  // nothing set, and nothing left to the layer

struct TTextProperties {
    QString DefaultValue;  // may hold placeholders "$?..." and attributes
    double Height = 0;     // 0 when not set
    double ScaleFactor = 0;
    double ObliqueAngle = 0;
    bool HasObliqueAngle = false;
    int Alignment = 0;  // of the drawing's texts
    bool Italic = false, Underline = false, Mask = false;
    QString FontName;
    QString AttrName;  // the attribute that the label shows

    QString TextHeightToText() const;
    QString TextScaleToText() const;
    QString TextAlignmentToCode() const;
    double EffectiveTextHeight() const { return ScaleFactor > 0 ? Height * ScaleFactor : Height; }
    QString TextDefaultValueOrEmpty() const;  // empty when it has to be computed

    bool operator==(const TTextProperties&) const = default;
};

// Properties as items of an attribute string, "LA_opis=EGB;CO_opis=3" with the suffix "_opis". The readers leave alone
// what the string doesn't name, and tell whether it named any.
struct CadParts {
    bool Layer = true, Color = true, Linetype = true, Lineweight = true;
};
QString CadPropertiesToString(const TCadProperties& properties, const QString& suffix = {}, const CadParts& parts = {});
bool CadPropertiesFromString(TCadProperties& properties, const QString& attributes, const QString& suffix = {});
// With `filterDefault` a default text that has to be computed is left out.
QString TextPropertiesToString(const TTextProperties& properties, const QString& suffix = {},
                               bool filterDefault = true);
bool TextPropertiesFromString(TTextProperties& properties, const QString& attributes, const QString& suffix = {});

struct TCadObjTemplate {
    QString Code;  // may repeat for different kinds of geometry
    QString Description;
    QString GeometryType;  // "Text", "Symbol", and those of lines: "Linear", "Shape", "User" ...
    QString SymbolName;    // cell or block
    QString Category, Subcategory;
    QString EpochCount;
    double SymbolScale = 0;
    TCadProperties CadProperties, TextCadProperties;  // of the object and of its label
    TTextProperties TextProperties;
    QString Id;       // by which templates refer to each other
    QStringList ent;  // its place in the palette; the first element says nothing, the second is the category
    bool Enabled = false;
    QString GML_Childs, GML_Target;
    bool GPPT = false;
    QString GML_Base, GML_NsId, GML_El_Name;
    QString CoverSet;
    QString UserCommand, UserCommandAfter;  // of the host, before and after the object is placed
    bool PlaceMultiple = false;
    QString Extras;
    qint8 PlacementMode = 0, FillColor = 0;
    QString FileName;  // where it came from
    QChar MicroStationClass;
    std::vector<int> eit;        // for each level of `ent` its row in the palette; the last one is the template's own
    std::vector<int> menucolor;  // for each level of `ent`
    QString LongId, AlternateLongId;

    bool operator==(const TCadObjTemplate&) const = default;
};

bool IsTemplateAssigned(const TCadObjTemplate& t);  // false for what a search answers that found nothing
bool IsLinearTemplate(const TCadObjTemplate& t);
bool HasTemplateTextHeight(const TCadObjTemplate& t);
void ClearTemplateTextHeight(TCadObjTemplate& t);  // and all the rest
int GetTemplateLastEit(const TCadObjTemplate& t);

bool SameCadProperties(const TCadObjTemplate& a, const TCadObjTemplate& b);  // drawn alike
bool SameTemplateDefinition(const TCadObjTemplate& a, const TCadObjTemplate& b);
inline bool EqualCadProperties(const TCadProperties& a, const TCadProperties& b) { return a == b; }
inline bool EqualTextProperties(const TTextProperties& a, const TTextProperties& b) { return a == b; }

}  // namespace cad
