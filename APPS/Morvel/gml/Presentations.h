#pragma once
#include "APPS/Morvel/gml/Features.h"

namespace morvel::gml {

// The cartographic objects, which carry the labels of objects and the rotations of their symbols.
class PresentationWriter {
public:
    PresentationWriter(Session& session, const Entities& entities, QString scaleDenominator);

    // Those of a feature, as an attribute string. While its labels are as an import made them, they are those that were
    // read; else one is made from its texts.
    QString Of(const Feature& feature) const;
    QString Of(const Feature& feature, std::vector<Text> labels) const;
    void Write(const Feature& feature, QStringView presentations);  // once the feature itself is written

    // An object of a source file has as many labels, in the same places, and its symbol is turned alike.
    bool AreAsIn(const Entity& source, QStringView presentations) const;

private:
    bool IsOfOtherScale(QStringView asRead) const;
    std::vector<double> PlacesAndAnglesIn(QStringView presentations) const;
    std::vector<Text> LabelsOf(const Feature& feature) const;
    void WriteMember(const Feature& feature, const Item& presentation);
    QString BuildCartographicObject(const Feature& feature, const QString& labels, QStringView asRead) const;
    QString BuildEntityLabels(const Feature& feature, std::vector<Text> labels, QStringView asRead) const;
    QString BuildLabelStructure(const Text& text, const QString& reference, QStringView asRead) const;
    QString DescriptionOf(const Text& text, const QString& reference) const;
    QString LeaderOf(const Text& text) const;
    QString Object(QStringView gmlClass, const QString& content) const;

    Session& fSession;
    const int fYear;
    const Entities& fEntities;
    const cad::EntityIndex fIndex;
    const QString fScale;
};

}  // namespace morvel::gml
