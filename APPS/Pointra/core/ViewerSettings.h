#pragma once
#include "COMMON/GisCommons/tables/PointRow.h"

namespace pointra {

// What the settings file holds, under these very names.
struct Settings {
    bool StayOnTop = false;
    int XYprec = 2, Zprec = 3;
    int GridFontSize = -1;  // -1: that of the window
    bool DisableCADoptions = false, SaveLastPoints = false;

    // How points are drawn in the CAD program.
    bool CAD3D = true;
    bool CADSetLayerEnable = false, CADSetColorEnable = false, CADSetTextHeightEnable = false;
    bool CADSetTextRotationEnable = false, CADSetTextJustEnable = false;
    QString CADSetLayerValue;
    int CADSetColorValue = 0, CADSetTextJustValue = 0;
    double CADSetTextHeightValue = 1.5, CADSetTextRotationValue = 0;
    double CADdx = 0, CADdy = 0;

    // The text export.
    QString TxtOutFrmt = QStringLiteral("NXYHK"), TxtOutSep = QStringLiteral(" ");

    gis::Decimals Decimals() const { return {XYprec, Zprec}; }

    static Settings Load();
    void Save() const;  // throws when the file can't be written
};

}  // namespace pointra
