#pragma once
#include "APPS/Morvel/gml/BaseMapProcessor.h"
#include "APPS/Morvel/gml/Identity.h"
#include "COMMON/CAD/objects/LabelTexts.h"

namespace morvel::gml {

// Makes the texts for the labels of cartographic objects.
class KartoLabels {
public:
    struct Subject {
        EntityRef Karto, Object;
        const misc::TGM_rule* Rule;  // of the object; may be null
        int Number = 0, Count = 1;   // of this label among those of the cartographic object
    };

    KartoLabels(const TMapaZasCadModelProcessor& settings, cad::ICadModelEntities& target);

    // None, one or two. They are linked to the object and added to the target, or are texts of its symbol.
    std::vector<Text> CreateKartoLabel(const Subject& subject, QStringView content);

private:
    struct Label {
        Text Entity;
        QString Settings;   // of the description of its position, as an attribute string
        QString Attribute;  // that it shows
        bool IsBottomOnly = false;
    };

    Label FillLabelText(const Subject& subject, QStringView content);
    double RotationOf(QStringView content, const QString& settings) const;
    int AlignmentOf(QStringView content, double rotation) const;
    Text SplitLines(const Text& first) const;
    bool ShowsHeights(const Subject& subject, const Label& label) const;
    std::vector<Text> CreateHeightLabels(const Subject& subject, Label first);

    bool ApplyLabelRule(const Subject& subject, Label& label);
    QString ValueToShow(const Subject& subject, Label& label) const;
    void ShapeLeader(const Subject& subject, const Label& label) const;
    void CorrectAlignment(const Subject& subject, const Text& text) const;
    void Attach(const Subject& subject, const Label& label);
    void CorrectBottomHeight(cad::ICadModelTextEntities& texts, const Text& bottom);

    const TMapaZasCadModelProcessor& fSettings;
    const int fYear, fType;
    cad::ICadModelEntities& fTarget;
    const cad::BuildingBlocks fBlocks;
    TCadPoint3D fLastLabel;
};

}  // namespace morvel::gml
