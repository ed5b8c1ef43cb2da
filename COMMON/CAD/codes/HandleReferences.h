#pragma once
#include <QString>
#include <QStringList>
#include <array>
#include <vector>

#include "COMMON/CAD/codes/HandleMaps.h"

// The places of an attribute string that name other elements by their handles: "LINK=1F", "ges:obiekt=2A|2B",
// href="#1F", "$texthandle[1F,...". They must follow when a drawing gets new handles.
namespace cad {

// The references of these keys belong to their element.
inline constexpr std::array<QStringView, 6> kOwnedReferenceKeys = {
    u"rzednaObiektu", u"rodzajPunkt",  u"klasouzytekWGranicachDzialki",
    u"adresDzialki",  u"adresBudynku", u"adresLokalu"};

inline constexpr QStringView kOwnHandleKey = u"GHn";  // see NoteOwnHandle()

// The attributes of a label or leader, "LINK=1F", with its own handle as well: by that it can be told from its copies,
// which a host gives the same attributes. Others come back as they are.
QString WithOwnHandle(const QString& attributes, const QString& handle);

bool IsHandleReferenceKey(QStringView key);  // these and the other keys of relations, without their prefix
bool HasHandleReference(QStringView text);
QStringList ReferencedHandles(QStringView text);

// An attribute string in the manner of DXF extended data.
struct XDataGroup {
    enum Kind { Text = 1000, Handle = 1005, Position = 1011, PositionY = 1021, PositionZ = 1031 };
    int Code = Text;
    QString Value;
    bool operator==(const XDataGroup&) const = default;
};

// What does not look like a handle of the drawing stays text.
enum class HandleForm { Any, Hexadecimal, Decimal };

// The points of "$xyz[1 2 3 4 5 6]": part of the text, a group for each, or one for each of their coordinates.
enum class XyzForm { Text, Points, Coordinates };

// Texts are cut after 240 characters, and each handle of a list "1A|2B" is a group of its own.
std::vector<XDataGroup> SplitXDataHandleRefs(const QString& text, HandleForm handles = HandleForm::Any,
                                             XyzForm xyz = XyzForm::Text);
QString JoinXDataHandleRefs(const std::vector<XDataGroup>& groups);  // what was split, to the letter

// Replaces the handles that are known there; true when the text changed.
bool RemapXDataHandles(QString& text, const IHandleStringList& oldHandles, const QStringList& newHandles);
bool RemapXDataHandlesByDictionary(QString& text, const IHandleDictionary& dictionary);

}  // namespace cad
