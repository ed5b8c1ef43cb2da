#pragma once
#include <vector>

#include "COMMON/CAD/model/ICadModel.h"

// What elements note of the drawing in which they were drawn or imported. A host copies it to the letter, so it tells
// copies, and what was pasted, from the rest.
namespace cad::objects {

using Entity = Ref<ICadModelEntity>;
using Text = Ref<ICadModelTextEntity>;

constexpr double kSamePlace = 0.01, kBeside = 5, kFar = 100;

// Of the first item with that name, however deep it stands: the identifier comes before all else.
QStringView FirstValue(QStringView attributes, QStringView nameAndSign);

struct Origin {
    QString Import, Handle;
    bool operator==(const Origin&) const = default;
};
Origin OriginOf(const ICadModelEntity& entity);

// Ends the import of a copy when it or its original was divided or joined, and is newer since.
inline const QString kCopyMark = QStringLiteral("K");
bool IsMarkedAsCopy(const ICadModelEntity& entity);

QString NotedHandleOf(const ICadModelEntity& entity);
bool IsCopiedLabel(const ICadModelEntity& entity);  // or a pasted one; older ones don't tell
QStringList OthersNamedBy(const ICadModelEntity& entity);

bool IsOlder(const QString& handle, const QString& than);  // a host counts its handles up
double DistanceTo(const ICadModelEntity& object, const TCadPoint3D& p);
std::vector<Text> TextsOf(const ICadModelEntity& entity);  // of a symbol

}  // namespace cad::objects
