#pragma once
#include "APPS/Morvel/gml/Shapes.h"

// What the import and the export must say alike about an object.
namespace morvel::gml {

using Text = Ref<cad::ICadModelTextEntity>;

QString UrnOf(const QString& attributes);           // by which 2015 names it; empty without a local identifier
QString IdentifierItem(const QString& attributes);  // "gml:identifier(…)=…" of 2013 and 2015; empty likewise

// Changes when the object is moved or turned, or one of its labels is changed, added or deleted.
QString FingerprintOf(const Entity& object, const std::vector<Text>& labels);

}  // namespace morvel::gml
