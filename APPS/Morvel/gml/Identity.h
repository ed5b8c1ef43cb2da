#pragma once
#include "APPS/Morvel/gml/Shapes.h"

// What the import and the export must say alike about an object.
namespace morvel::gml {

using Text = Ref<cad::ICadModelTextEntity>;

QString UrnOf(const QString& attributes);           // by which 2015 names it; empty without a local identifier
QString IdentifierItem(const QString& attributes);  // "gml:identifier(…)=…" of 2013 and 2015; empty likewise

// By the dates of the object and of its version.
bool HasEnded(QStringView attributes);
bool HasVersionEnded(QStringView attributes);
bool IsHistory(QStringView attributes);  // superseded or deleted in the register

// What the cartographic objects of an object say of it. A part that is as an import left it needn't be made anew.
struct Fingerprint {
    QString Place, Rotation;  // of a symbol
    QString Labels;

    // In 2015 the angles of a file count from these two bases.
    static Fingerprint Of(const Entity& object, const std::vector<Text>& labels, double textBase, double symbolBase);
    static Fingerprint In(QStringView attributes);  // equals no other when they have none
    QString ToText() const { return Place + u'.' + Rotation + u'.' + Labels; }
    bool operator==(const Fingerprint&) const = default;
};

}  // namespace morvel::gml
