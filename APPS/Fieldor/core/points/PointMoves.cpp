#include "APPS/Fieldor/core/points/PointMoves.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "APPS/Fieldor/core/points/Rounded.h"
#include "APPS/Fieldor/core/points/SortedNumbers.h"
#include "PLATFORM/data/Query.h"

namespace fieldor {

Punkt PointMoves::BeforeTransformed(const Punkt& stored) {
    const auto leaveOutUnknown = [&](Punkt& point) {
        for (const PointPart& part : kPointParts)
            if (!part.IsIn(stored)) part.Clear(point);
    };
    for (auto& [row, made] : fGivers.GivenOf(stored)) {
        leaveOutUnknown(made);
        if (!LiesStillWhereGiven(fJob, made, stored) || !fGivers.IsTransformation(row)) continue;
        Punkt before = fGivers.SourceOf(row);
        leaveOutUnknown(before);
        if (before.Nr == stored.Nr) return before;
    }
    return {};
}

std::vector<PointMoves::Move> PointMoves::MovesOf(const Punkt& stored, size_t i) {
    const PointPart& part = kPointParts[i];
    std::vector<Move> all, moves;
    for (const auto& [row, made] : fGivers.GivenOf(stored))
        if (fGivers.IsTransformation(row)) all.push_back({row.task, fGivers.SourceOf(row), made});
    std::erase_if(all, [&](const Move& move) {
        return move.before.Nr != stored.Nr || !part.IsIn(move.before) || part.Agree(move.before, move.made);
    });
    Punkt place = stored;
    const auto leadsThere = [&](const Move& move) { return part.IsAt(move.made, place, RoundingOf(fJob, place)); };
    for (auto last = all.begin(); (last = std::ranges::find_if(all, leadsThere)) != all.end(); all.erase(last)) {
        part.Copy(last->before, place);
        moves.push_back(*last);
    }
    return moves;
}

bool PointMoves::HasLeftSystem(const Punkt& taken, const Punkt& now, bool isAlone) {
    const auto haveMoved = [&](size_t i) {
        const PointPart& part = kPointParts[i];
        const auto wasThere = [&](const Move& move) { return part.Agree(taken, move.before, PointPart::kConfirmed); };
        const bool isFar = !isAlone && part.IsIn(now) && !part.Agree(taken, now, PointPart::kCorrection);
        return part.IsIn(taken) && (isFar || std::ranges::any_of(MovesOf(now, i), wasThere));
    };
    return haveMoved(kPartXY) || haveMoved(kPartH);
}

Punkt PointMoves::MovedTo(const Punkt& stored) {
    for (const auto& [row, made] : fGivers.GivenOf(stored)) {
        if (!fGivers.IsTransformation(row) || LieInTwoSystems(made, stored)) continue;
        const Punkt before = fGivers.SourceOf(row);
        if (before.Nr == stored.Nr && LieInTwoSystems(before, made)) return made;
    }
    return {};
}

PointMoves::MovedStarts PointMoves::StartsMovedInPlace(std::int64_t task) {
    platform::Query any(fJob, "select 1 from MASTER where Type in ('TRF', 'TRU') limit 1");
    if (any.Open(); any.Eof()) return {};
    std::map<std::int64_t, MovedStarts> by;
    ForEachStart(fJob, task, [&](const Punkt& taken, bool) {
        Punkt now{taken.Nr};
        if (!kPointParts[kPartXY].IsIn(taken) || !Points::FindIn(fJob, now)) return;
        for (const auto& [row, made] : fGivers.GivenOf(now)) {
            if (!fGivers.IsTransformation(row)) continue;
            const Punkt before = fGivers.SourceOf(row);
            if (before.Nr != now.Nr || !LieInTwoSystems(before, made)) continue;
            MovedStarts& starts = by[row.task];
            const bool isBack = !LieInTwoSystems(before, now);
            (isBack ? starts.back : starts.moved).push_back(before);
            starts.isCorrected |= isBack && (!kPointParts[kPartXY].Agree(before, now) ||
                                             (row.isMovedAnew && BehindFit(row.task, false).contains(now.Nr)) ||
                                             CorrectedFits().contains(row.task));
        }
    });
    // Another one may have led on with all of them, or back again with more points.
    for (const auto& [transformation, starts] : by | std::views::reverse)
        if (!starts.back.empty()) return starts;
    return {};
}

bool PointMoves::HasMovedStart(std::int64_t task, std::int64_t transformation) {
    bool hasMoved = false;
    ForEachStart(fJob, task, [&](const Punkt& taken, bool) {
        hasMoved |=
            std::ranges::any_of(fGivers.RowsOf(taken.Nr), [&](const Row& row) { return row.task == transformation; });
    });
    return hasMoved;
}

bool PointMoves::HasMovedAnew(const QString& nr, std::int64_t transformation) {
    return std::ranges::any_of(fGivers.RowsOf(nr),
                               [&](const Row& row) { return row.task == transformation && row.isMovedAnew; });
}

// Not a control point that the user has left: only a note tells where that was to lie.
bool PointMoves::HasPutThere(const Row& row, const QString& nr) {
    if (row.table == u"DETAIL") return true;
    const std::uint64_t command = fJob.CommandNumber();
    if (command == 0 || command != fMeasuredIn) fMeasured.clear();
    fMeasuredIn = command;
    const auto [measured, isNew] = fMeasured.try_emplace(row.task);
    if (isNew) {
        platform::Query numbers(fJob,
                                "select value from MASTER, json_each(State, '$.measured') where MASTER.ID = :task");
        for (numbers.Bind("task", row.task).Open(); !numbers.Eof(); numbers.Next())
            measured->second << numbers.Text(u"value");
    }
    return measured->second.contains(nr);
}

// What a station looks back to only orients it.
Punkt PointMoves::BeforeMistakenRaise(const PointMaker& maker, const Punkt& stored) {
    const PointPart& height = kPointParts[kPartH];
    const std::vector<Move> moves = MovesOf(stored, kPartH);
    if (moves.empty()) return {};
    bool isBack = false, isRaised = false, hasStation = false;
    ForEachStart(fJob, PointGivers::RowOf(maker).task, [&](const Punkt& taken, bool isStation) {
        Punkt now{taken.Nr};
        if (hasStation || !height.IsIn(taken) || !Points::FindIn(fJob, now)) return;
        hasStation = isStation;
        std::vector<Given> raises = fGivers.GivenOf(now);  // the transformation may have both a row and a note
        std::erase_if(raises, [&](const Given& by) { return by.row.task != moves.front().task; });
        if (raises.empty()) return;
        const auto hasFormer = [&](const Given& by) {
            return height.Agree(fGivers.SourceOf(by.row), now, PointPart::kConfirmed) &&
                   !height.Agree(by.share, now, PointPart::kConfirmed) &&
                   kPointParts[kPartXY].Agree(by.share, now, PointPart::kConfirmed) && HasPutThere(by.row, now.Nr);
        };
        (std::ranges::any_of(raises, hasFormer) ? isBack : isRaised) = true;
    });
    return isBack && !isRaised ? moves.front().before : Punkt();
}

// Heights are only shifted: a control point has none of its own that would differ by more. One that the task has yet to
// follow tells nothing of its results.
bool PointMoves::HasCorrectedHeight(const PointMaker& maker, const Punkt& stored) {
    const PointPart& height = kPointParts[kPartH];
    const auto hasPut = [&](const Given& by, const Punkt& point) {
        return height.Agree(by.share, point, PointPart::kConfirmed);
    };
    QSet<std::int64_t> movers;
    for (const Given& by : fGivers.GivenOf(stored))
        if (height.IsIn(stored) && hasPut(by, stored) && fGivers.IsTransformation(by.row)) movers << by.row.task;
    if (movers.isEmpty()) return false;
    bool isCorrected = false, hasStation = false;
    ForEachStart(fJob, PointGivers::RowOf(maker).task, [&](const Punkt& taken, bool isStation) {
        Punkt now{taken.Nr};
        if (hasStation || !height.IsIn(taken) || !Points::FindIn(fJob, now)) return;
        hasStation = isStation;
        std::vector<Given> moves = fGivers.GivenOf(now);
        std::erase_if(moves,
                      [&](const Given& by) { return !movers.contains(by.row.task) || !HasPutThere(by.row, now.Nr); });
        isCorrected |= !moves.empty() && height.Agree(taken, now, PointPart::kConfirmed) &&
                       std::ranges::none_of(moves, [&](const Given& by) { return hasPut(by, now); });
    });
    return isCorrected;
}

// One that was typed or read since may be a control point with its own coordinates, a little beside the transformed
// ones.
bool PointMoves::HasCorrectedPlace(const PointMaker& maker, const Punkt& stored) {
    const auto liesAt = [](const Given& given, const Punkt& point, double within = PointPart::kConfirmed) {
        return std::hypot(given.share.X - point.X, given.share.Y - point.Y) < within;
    };
    const auto isAnew = [](const Given& given) { return given.row.isMovedAnew; };
    const auto isOther = [](const Given& given) { return given.row.isCorrected; };
    const std::vector<Given> givers = fGivers.GivenOf(stored);
    const auto mover = std::ranges::find_if(
        givers, [&](const Given& by) { return liesAt(by, stored) && fGivers.IsTransformation(by.row); });
    if (mover == givers.end()) return false;
    bool isCorrected = false;
    ForEachStart(fJob, PointGivers::RowOf(maker).task, [&](const Punkt& taken, bool) {
        Punkt start{taken.Nr};
        if (isCorrected || !Points::FindIn(fJob, start)) return;
        std::vector<Given> moves = fGivers.GivenOf(start);
        const bool isGiven = std::ranges::any_of(moves, [&](const Given& by) { return liesAt(by, start); });
        const double within = isGiven ? PointPart::kConfirmed : PointPart::kApart;
        std::erase_if(moves, [&](const Given& by) { return by.row.task != mover->row.task; });
        if (moves.empty()) return;
        isCorrected = std::ranges::none_of(moves, [&](const Given& by) { return liesAt(by, start, within); }) ||
                      (std::ranges::any_of(moves, isOther) && std::ranges::none_of(givers, isAnew));
    });
    return isCorrected;
}

Punkt PointMoves::BeforeSpoiltFit(const Punkt& stored) {
    if (!ComputedOf(stored.Nr).empty()) return {};
    std::vector<Given> moves = fGivers.GivenOf(stored);
    std::erase_if(moves, [&](const Given& by) { return !fGivers.IsTransformation(by.row); });
    const bool isTyped = std::ranges::none_of(moves, [&](const Given& by) {  // not moved on by another one
        return kPointParts[kPartXY].Agree(by.share, stored, PointPart::kConfirmed);
    });
    for (const auto& [row, made] : moves) {
        const Punkt before = fGivers.SourceOf(row);
        if (before.Nr == stored.Nr && LieInTwoSystems(before, made) && !LieInTwoSystems(made, stored) &&
            (isTyped || row.isMovedAnew) && BehindFit(row.task, isTyped).contains(stored.Nr))
            return before;
    }
    return {};
}

std::vector<Punkt> PointMoves::BeforeCorrectedFit(const QSet<QString>& moved) {
    std::vector<Punkt> known;
    for (const std::int64_t transformation : CorrectedFits(moved))
        for (const QString& nr : SortedNumbers(BehindFit(transformation).values())) {
            Punkt now{nr};
            if (!ComputedOf(nr).empty() || !Points::FindIn(fJob, now)) continue;
            const std::vector<Given> givers =
                fGivers.GivenOf(now);  // the transformation may have both a row and a note
            const auto move = std::ranges::find_if(givers, [&](const Given& by) {
                return by.row.task == transformation && !LieInTwoSystems(by.share, now);
            });
            if (move != givers.end()) known.push_back(fGivers.SourceOf(move->row));
        }
    return known;
}

// A point behind the fit has a note from where the transformation has put it, and its task gives another place since.
QSet<std::int64_t> PointMoves::CorrectedFits(const std::optional<QSet<QString>>& points) {
    if (!HasTable(fJob, u"LAYERS")) return {};
    struct Note {
        Punkt place, given;
    };
    std::vector<Note> notes;
    platform::Query noted(fJob,
                          "select p.Nr as Nr, l.X as X, l.Y as Y, l.H as H, l.Code as Given from LAYERS l "
                          "join POINTS p on p.rowid = l.Point where l.Emptied = :corrected");
    for (noted.Bind("corrected", PointNotes::kCorrected).Open(); !noted.Eof(); noted.Next()) {
        const QStringList given = noted.Text(u"Given").split(u' ');
        const QString nr = noted.Text(u"Nr");
        if (!points || points->contains(nr))
            notes.push_back({PointInRow(noted, nr), {nr, given.value(0).toDouble(), given.value(1).toDouble()}});
    }
    QSet<std::int64_t> corrected;
    if (notes.empty()) return corrected;
    const PointPart& position = kPointParts[kPartXY];
    platform::Query fitted(fJob, "select ID from MASTER where Type = 'TRF' and F3 in (select Master from DETAIL)");
    for (fitted.Open(); !fitted.Eof(); fitted.Next()) {
        const std::int64_t id = fitted.Integer(u"ID");
        const QSet<QString> behind = BehindFit(id);
        const auto isCorrected = [&](const Note& note) {
            const auto hasPutItThere = [&](const Given& by) {
                return by.row.task == id && LieInTwoSystems(fGivers.SourceOf(by.row), by.share) &&
                       position.IsAt(by.share, note.place, RoundingOf(fJob, note.place));
            };
            const auto givesAnother = [&](const Given& by) {  // it may have been computed in the first system before
                return !position.Agree(by.share, note.given, PointPart::kConfirmed) &&
                       !position.Agree(by.share, note.place, PointPart::kConfirmed);
            };
            return behind.contains(note.place.Nr) && std::ranges::any_of(fGivers.GivenOf(note.place), hasPutItThere) &&
                   std::ranges::any_of(ComputedOf(note.place.Nr), givesAnother);
        };
        if (std::ranges::any_of(notes, isCorrected)) corrected << id;
    }
    return corrected;
}

std::vector<PointGivers::Given> PointMoves::ComputedOf(const QString& nr) {
    std::vector<Given> givers = fGivers.GivenOf({nr});
    std::erase_if(givers, [&](const Given& by) { return !IsPutThere(by.share) || fGivers.IsTransformation(by.row); });
    return givers;
}

// Once it has moved its fit points anew, too, it has followed them: only what was corrected `since` counts.
QSet<QString> PointMoves::BehindFit(std::int64_t transformation, bool since) {
    const auto isAnew = [](const Given& given) { return given.row.isMovedAnew; };
    platform::Query fit(fJob,
                        "select Nr from DETAIL where Master = (select F3 from MASTER where ID = :task and "
                        "Type = 'TRF') and coalesce(Type, 0) <> -1 and json_extract(State, '$.fromJob.X[0]') = X");
    QSet<QString> behind;
    for (fit.Bind("task", transformation).Open(); !fit.Eof(); fit.Next()) {
        const QString nr = PktNrOf(fit.Text(u"Nr"));
        if (since || std::ranges::none_of(fGivers.GivenOf({nr}), isAnew)) AddMeasured(nr, behind);
    }
    return behind;
}

// Also over other points.
void PointMoves::AddMeasured(const QString& nr, QSet<QString>& points) {
    for (const Given& by : ComputedOf(nr)) {
        points << nr;
        ForEachStart(fJob, by.row.task, [&](const Punkt& taken, bool) {
            if (points.contains(taken.Nr)) return;
            points << taken.Nr;
            AddMeasured(taken.Nr, points);
        });
    }
}

bool PointMoves::HasPlaced(const PointMaker& maker, const StoredPoint& stored, size_t part) {
    const std::int64_t own = maker.Given(stored.Nr).layers[part];
    const auto isLater = [&](const Share& other) { return kPointParts[part].IsIn(other) && other.layers[part] > own; };
    if (own <= 0 || std::ranges::any_of(fNotes.WithoutRows(stored.id), isLater) ||
        std::ranges::any_of(fGivers.GivenOf(stored), [&](const Given& other) {
            return isLater(other.share) && !fGivers.IsTransformation(other.row);
        }))
        return false;
    const std::int64_t task = PointGivers::RowOf(maker).task;
    QStringList starts;
    bool areUpToDate = true;  // or the result lies where they were
    ForEachStart(fJob, task, [&](const Punkt& taken, bool) {
        if (std::ranges::any_of(fGivers.RowsOf(taken.Nr), [&](const Row& row) { return row.task == task; })) return;
        Punkt now{taken.Nr};
        const PointPart& position = kPointParts[kPartXY];  // a levelling knows none
        areUpToDate &=
            !Points::FindIn(fJob, now) || !position.IsIn(taken) || position.Agree(taken, now, PointPart::kConfirmed);
        starts << taken.Nr;
    });
    return areUpToDate && HasMovedWith(starts, stored, part);
}

// The user may have corrected some points by a transformation of their own, but none into another system. A start that
// he has left, a control point, lies where the transformation found it. So do all once that was taken back, and the
// centre of a rotation, which that has put there.
bool PointMoves::HasMovedWith(const QStringList& starts, const Punkt& stored, size_t i) {
    const PointPart& part = kPointParts[i];
    return std::ranges::all_of(MovesOf(stored, i), [&](const Move& move) {
        const bool isBack = part.Agree(move.before, stored);
        return LieInTwoSystems(move.before, move.made) || std::ranges::any_of(starts, [&](const QString& nr) {
                   Punkt start{nr};
                   Points::FindIn(fJob, start);
                   return std::ranges::any_of(fGivers.GivenOf(start), [&](const Given& by) {
                       const bool isLeft = part.Agree(fGivers.SourceOf(by.row), start) && !part.Agree(by.share, start);
                       return by.row.task == move.task && (isBack || !isLeft);
                   });
               });
    });
}

// Until one of these is corrected, the result lies right: where the scale has changed, its readings put it a little
// beside.
Punkt PointMoves::BeforeMovedWithStarts(std::int64_t task, const Punkt& stored) {
    QStringList starts;
    ForEachStart(fJob, task, [&](const Punkt& taken, bool) {
        if (taken.Nr != stored.Nr) starts << taken.Nr;
    });
    const auto isCorrected = [&](const QString& nr, const PointPart& part, std::int64_t transformation) {
        Punkt start{nr};
        Points::FindIn(fJob, start);
        std::vector<Given> moves = fGivers.GivenOf(start);
        std::erase_if(moves, [&](const Given& by) { return by.row.task != transformation; });
        return !moves.empty() && std::ranges::none_of(moves, [&](const Given& by) {
            return part.Agree(by.share, start, PointPart::kConfirmed);
        });
    };
    Punkt before = stored;
    for (const size_t i : {kPartXY, kPartH}) {
        const PointPart& part = kPointParts[i];
        const auto moves = MovesOf(stored, i);
        if (!moves.empty() && HasMovedWith(starts, stored, i) &&
            std::ranges::any_of(starts, [&](const QString& nr) { return isCorrected(nr, part, moves.front().task); }))
            part.Copy(moves.back().before, before);
    }
    return before;
}

// Where only a height was levelled, the place is known. So may be that of a renumbered row, but not the height which it
// has measured there.
bool PointMoves::AwaitsTask(const StoredPoint& stored, size_t i, Transformations transformations) {
    const PointPart& part = kPointParts[i];
    const bool areGone = transformations == Transformations::AreGone;
    const std::vector<Given> givers = fGivers.GivenOf(stored);
    const auto gives = [&](const Given& given) {
        const bool hasMoved =
            areGone && fGivers.IsTransformation(given.row) && fGivers.SourceOf(given.row).Nr == stored.Nr;
        return part.IsIn(given.share) && !given.share.isCleared && !given.share.isCopied && !hasMoved;
    };
    if (std::ranges::any_of(givers, gives)) return false;
    std::vector<Punkt> places{stored};
    if (areGone)
        for (const Move& move : MovesOf(stored, i)) places.push_back(move.before);
    const auto hasLainThere = [&](const Punkt& measured) {
        return std::ranges::any_of(places, [&](const Punkt& place) { return part.Agree(measured, place); });
    };
    const auto isMeasured = [&](const Share& share) {
        const bool isOfSight = IsOfInstrument(share) || (i == kPartH && share.isGone && !share.isDeleted);
        return isOfSight && kPointParts[kPartXY].IsIn(share) && hasLainThere(share);
    };
    if (std::ranges::any_of(fNotes.WithoutRows(stored.id), isMeasured)) return true;
    if (!areGone || givers.empty() || !HasTable(fJob, u"LAYERS")) return false;
    auto& find = fJob.Sql("select X, Y, H from LAYERS where Point = ?1 and Emptied = ?2");
    bool isNoted = false;
    for (find.Bind(1, stored.id).Bind(2, PointNotes::kPicket); find.Step();)
        isNoted |= hasLainThere({.X = find.Number(0), .Y = find.Number(1), .H = find.Number(2)});
    return isNoted;
}

bool PointMoves::IsLeftTo(const QString& station, const StoredPoint& stored, size_t part) {
    return AwaitsTask(stored, part, Transformations::AreGone) && HasMovedWith({station}, stored, part);
}

// Another transformation may have moved it on.
bool PointMoves::IsCorrected(const StoredPoint& stored, std::int64_t task) {
    std::vector<Punkt> places{stored};
    for (const Move& move : MovesOf(stored, kPartXY)) places.push_back(move.before);
    return std::ranges::any_of(places, [&](const Punkt& place) {
        return fNotes.IsNoted(stored.id, {.X = place.X, .Y = place.Y, .H = double(task)}, PointNotes::kCorrected);
    });
}

}  // namespace fieldor
