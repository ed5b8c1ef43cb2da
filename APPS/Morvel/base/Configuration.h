#pragma once
#include <QString>
#include <expected>

namespace morvel {

// A drawing configuration (".cfg"): which catalogue is drawn with, at what scale, and how.
struct Configuration {
    // Whole paths; the file has them from its own folder, those after the first from the resource folder.
    QString Path;
    QString ResourceFolder;  // holds "dictionaries.csv", "Ramki", "Dgn" and "Dwg"; no separator at its end
    QString TemplateFile, SeedFile, CellLibrary, SymbolPath, LinetypeFile;
    QString LineStyleNames;  // of MicroStation, ";" between them

    double DrawingScale = 500;     // the denominator
    double MapScale = 500;         // proposed for frames and grids
    double SymbolRescale = 0.001;  // symbols are drawn in millimetres
    double SymbolAngle = 0;        // degrees: from where the user's rotation of a symbol counts; the AutoCAD family
    double LinetypeScale = 1;
    bool UseLinetypeScale = false;
    int SchemaYear = 2021;      // 2013, 2015 or 2021
    QString DefaultAttributes;  // of new objects, as "zrodlo=O;numerOperatu=P.12"
    double SearchRadius = 1;    // for heights in the coordinate tables

    bool GroupFills = true;
    bool AttributeMode = true;         // new elements get attributes, and elements are recognised by them
    bool BlockedWhileDrawing = false;  // the program waits for the host's tool even without attributes
    bool Use3dPolyline = false, UseSmartText = false, GroupAsBlock = false;  // of the AutoCAD family; see the bridge
    bool TextDialogBox = false;  // in the place of MicroStation's text editor
    bool SmartFills = false;     // symbols of a fill give way to other elements
    bool Rot90 = false;
    bool NoBlockAttributes = false;
    bool ColorByLayer = false;
    bool EmbedLineStyles = false;
    bool MultipleFiles = false;
    bool AlwaysOnTop = true;
    bool LeaderActiveProperties = true;  // else a leader takes the properties of its text

    double RotationAngleBase() const { return Rot90 ? 90 : 0; }  // degrees
    double EffectiveLinetypeScale() const { return UseLinetypeScale ? LinetypeScale : 1; }
    QString FramesFolder() const;  // "Ramki" of the resources, else beside the configuration

    static std::expected<Configuration, QString> Read(const QString& path);
    std::expected<void, QString> Save() const;  // all but the paths; the rest of the file stays

    bool operator==(const Configuration&) const = default;
};

}  // namespace morvel
