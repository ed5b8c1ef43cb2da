#pragma once
#include <QString>
#include <span>

// The editions of the national application schemas, and the registers that they describe.
namespace morvel {

struct GmlEdition {
    int Version;  // as misc::SetGesutSchemaVersion() takes it
    int Year;
    QStringView Presentation, Label;  // the classes of cartographic objects and of their labels
    QStringView PresentedKey;         // by which such an object names the one that it presents
    QStringView BuildingCode, PartOfBuildingKey, BlockOfBuildingKey;
    std::span<const QStringView> DirectedCodes;  // how the codes begin whose first side gives their direction
    std::span<const QStringView> WallCodes;      // of surfaces between two lines, directed by the first line

    static const GmlEdition& The();  // the one that the program works in
};

struct GmlFamily {
    QStringView Tokens[2];  // by which a families text names it
    int FirstYear, LastYear;
    QStringView Prefix, Namespace;
    QStringView SchemaFiles[2];  // in its first and its last year; for 2021 the usual one and that of kGmlTurboEwid

    bool IsOf(const GmlEdition& edition) const { return FirstYear <= edition.Year && edition.Year <= LastYear; }
    bool IsIn(const QString& families) const;
};
std::span<const GmlFamily> GmlFamilies();
const GmlFamily* FindGmlFamily(QStringView prefix);  // in the program's edition; null when there is none

// Our prefix for a namespace of GML or of the national schemas; empty for others.
QStringView PrefixOfNamespace(QStringView name);
QStringView NamespaceOfPrefix(QStringView prefix);  // of those that belong to no family

// Which system wrote a file, or is to read it.
enum GmlProducer {
    kGmlNotDetectedYet = -1,
    kGmlUnknown = 0,
    kGmlOwn = 1,
    kGmlTurboEwid = 2,
    kGmlEwMapa = 3,
    kGmlGeoInfo = 4,
    kGmlWega = 5,
    kGmlAdv = 11,
    kGmlEastNorth = 21,  // these two are set by callers who know the order of the axes
    kGmlNorthEast = 22,
    kGmlGeoportal = 100
};

}  // namespace morvel
