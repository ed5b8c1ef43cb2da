#pragma once
#include <vector>

#include "APPS/Fieldor/core/points/PointMaker.h"
#include "APPS/Fieldor/core/points/PointParts.h"

namespace fieldor {

// What becomes of a stored point when a result that has a share in it gives something else. Position and height are
// looked at by themselves.
struct Renewal {
    Punkt point;             // with only what may replace the stored values
    bool isOwn = false;      // some of it follows the result
    bool isChanged = false;  // some of it others have given
    bool isNews = false;     // and there the result gives something else than before
    bool isApart = false;    // and the two are hardly one point, or a levelled height is lost
    bool addsPart = false;   // the point has no position or no height yet, and would get it
    bool isLeftOut = false;  // or it was to stay without the one that the result has given before
};

// A stored point, and all who have given it.
class PointLayers {
public:
    // `point`: its key. `own`: the share of the result that is being stored, if it has one. `rounding`: see RoundingOf.
    PointLayers(std::int64_t point, const Punkt& stored, const Share& own, std::vector<Share> others,
                double rounding = 0);
    std::int64_t Point() const { return fPoint; }

    // What lies there, and nobody has given: it was typed, read from a file, or adjusted.
    const Share& Found() const { return fFound; }

    Renewal Renew(const Punkt& now) const;
    Punkt MeanWith(const Punkt& now) const;                // the result is averaged with what lies there
    Punkt Others() const;                                  // with whom it shares the point; knows nothing: none
    Punkt Without() const;                                 // the point, once the result has left it
    std::vector<Punkt> MembersWithout(size_t part) const;  // those of which that is the mean
    Punkt WithoutOwn(Punkt point) const;                   // only the parts that aren't the result's
    Punkt Formerly() const;                                // a deleted point, as all have given it last
    // Of those that make `mean` once the result gives `now`: in each part the one that lies farthest from the others,
    // and their mean.
    struct Odd {
        Punkt one, others;
    };
    Odd OddIn(const Punkt& mean, const Punkt& now) const;
    bool IsMadeAlone() const { return fIsMadeAlone; }
    bool IsOwn(size_t part) const { return fOwn.layers[part] != 0 && fOwn.layers[part] == fThere[part]; }
    bool IsOwn() const { return IsOwn(fOwn.layers[kPartXY] != 0 ? kPartXY : kPartH); }  // where it gives the point
    bool IsOfOthers(size_t part) const;   // other results give it, and their tasks are still there
    bool IsOfDeleted(size_t part) const;  // a deleted task has put it there

    // The result's own layers once it has `given` this, of which that was `written`. `joins`: as its part of what lay
    // there, not over it.
    Layers After(const Punkt& given, const Punkt& written, bool joins) const;

    // Rows that are gone have left the point. The result takes their place, a levelled one (from kPartH on) only with
    // its height; that of a deleted task only if `ofDeleted`. Where others have given the point since the result did,
    // it becomes again what they have made of it.
    bool TakePlaceOfGone(size_t from, bool ofDeleted);
    const Punkt& Stored() const { return fStored; }
    // The result may be a copy of an earlier one, which has given just the same. That keeps the point.
    bool LeaveToEarlier();

private:
    std::vector<Punkt> In(size_t part, std::int64_t layer, const Punkt& with) const;
    Punkt MeanOf(size_t part, std::int64_t layer, const Punkt& with) const;
    Punkt Last(size_t part, std::int64_t layer) const;
    std::int64_t Highest(size_t part) const;  // of the others
    std::int64_t HighestWithOwn(size_t part) const;
    bool GivesStored(size_t part, std::int64_t layer) const;
    void Guess(size_t part);
    void LeaveOutCleared(size_t part);
    void Find(size_t part);

    std::int64_t fPoint;
    Punkt fStored;
    Share fOwn, fFound;
    std::vector<Share> fOthers;
    Layers fThere{};  // in which the point lies
    double fRounding;
    bool fIsMadeAlone;
};

}  // namespace fieldor
