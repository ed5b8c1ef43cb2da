#pragma once
#include <QHash>
#include <QString>
#include <map>
#include <optional>
#include <vector>

#include "APPS/Fieldor/network/adjustment/NetworkObservations.h"

namespace fieldor {

// The angles measured in a network. Angles at one station that share a target are joined, so that the angle between
// any two of their targets is known.
class MeasuredAngles {
public:
    // Targets as seen from one station, in directions from a common zero.
    struct Bundle {
        QString station;
        std::vector<std::pair<QString, Angle>> rays;
        const Angle* To(const QString& target) const;
    };

    explicit MeasuredAngles(const PlaneObservations& observations);
    void AddAngleLink(const QString& station, const QString& left, const QString& right, Angle angle);

    // Clockwise from left to right, in [0, 2π); as measured, where it was. Nothing: nobody measured it.
    std::optional<Angle> AngleBetween(const QString& station, const QString& left, const QString& right) const;

    struct Link {
        QString station, left, right;
        Angle angle;
    };
    const std::vector<Link>& Links() const { return fLinks; }
    std::vector<Bundle> Bundles() const;  // in the order of their stations' first angles

private:
    struct Station {
        std::vector<Bundle> bundles;
        std::vector<size_t> links;
    };
    std::vector<Link> fLinks;
    std::vector<Station> fStations;
    QHash<QString, size_t> fIndex;
};

}  // namespace fieldor
