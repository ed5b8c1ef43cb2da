#pragma once
#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"

namespace fieldor {

// Where and how a job is measured.
struct Conditions {
    const char* name;
    int system = 0;  // as `nr_strefy`
    double X = 1000, Y = 2000;
    int unit = 1, verticalZero = 0;  // as `jk` and `m0v`
    double meanHeight = 0;
    bool refraction = false;
    QChar decimal = u'.';
};
extern const std::vector<Conditions> kAllConditions;

// What is measured towards a point, and how windows call it.
enum class Measured { Slope, Level, Difference };
inline constexpr std::pair<Measured, const char*> kAllMeasured[] = {
    {Measured::Slope, "Odległość skośna + Kąt V"},
    {Measured::Level, "Odległość pozioma + Kąt V"},
    {Measured::Difference, "Przewyższenie + Odl. Poz."}};

// Points whose true places are known, and what instruments read between them. Calculations must give the points back.
struct KnownTerrain : TaskFixture {
    Conditions now;

    void Use(const Conditions& conditions);
    void Know(const QString& nr);  // the job has this point from now on
    Punkt At(const QString& nr) const;

    // As a surveyor types them.
    QString Number(double value) const;
    QString AngleText(double radians) const;
    QString Azimuth(const QString& from, const QString& to, double zero = 0) const;
    QString AngleAt(const QString& at, const QString& left, const QString& right) const;
    QString Level(const QString& from, const QString& to) const { return Number(LevelDistance(from, to)); }
    QString Slope(const QString& from, const QString& to, double Hi = 0, double Ht = 0) const;
    QString Vertical(const QString& from, const QString& to, double Hi = 0, double Ht = 0) const;
    QString Rise(const QString& from, const QString& to) const { return Number(At(to).H - At(from).H); }

    void ExpectFound(const QString& nr, bool withHeight = true);  // within a millimetre; then the job forgets it

private:
    double LevelDistance(const QString& from, const QString& to) const;
    double Elevation(const QString& from, const QString& to, double Hi, double Ht) const;
};

}  // namespace fieldor
