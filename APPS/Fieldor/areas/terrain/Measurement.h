#pragma once
#include <QStringList>
#include <expected>

#include "APPS/Fieldor/areas/terrain/Triangulation.h"

namespace fieldor::terrain {

// A volume as it is told to the user, with all that speaks against it. Errors are texts for the user.
struct Measurement : Volume {
    QStringList doubts;
};

// Takes the boundary into a surface of surveyed points. Returns the doubts so far.
std::expected<QStringList, QString> PrepareSurface(TTriangulation& T, const Ring& ogr);
// How far a boundary that isn't only this surface's lies above or below what was surveyed of it.
double ApartFromBoundary(const TTriangulation& surveyed, const Ring& ogr);
// Whether it gives its own heights to places where this surface wasn't surveyed.
bool GoesBeyond(const TTriangulation& surveyed, Ring ogr);
// What was counted, with heights from the level; there is no volume without an area.
std::expected<Measurement, QString> Judged(const Volume& counted, const Ring& ogr, QStringList doubts);

QString NoHeight(const QStringList& numbers);  // one line for all of them
// The range "1 50" also takes 7^1, which may be the 7 of another survey. Empty: there is none beside its 7.
QString HoldsRenumbered(const QStringList& numbers);
// What a volume above a level leaves out, where there is more than the uneven foot of a heap. Empty: nothing.
QString LeavesOutBelow(double below, double above);

// A cross-section of a route.
struct CrossSection {
    double chainage, area;
};
// Under the ground and above the level, of points in order along a line.
double SectionArea(std::span<const Punkt> points, double PP);
// Whether they are; an outline that comes back to its first point is too.
bool RunAlongLine(std::span<const Punkt> points);
// Whether two sections stand as far apart as their chainages. Those on one line were typed without places of their own.
bool StandApart(std::span<const Punkt> from, std::span<const Punkt> to, double by);
// By the mean areas of neighbours in the list; a step back in chainage counts negatively.
double VolumeOfSections(std::span<const CrossSection> sections);

}  // namespace fieldor::terrain
