#pragma once
#include <QSet>
#include <QString>
#include <cstdint>
#include <functional>
#include <vector>

namespace fieldor {

struct Punkt;

// Points travel through lists and fields as items: a number, or number,code, or number,code,type.
QString PktNrOf(QStringView item);    // the plain number, without blanks
QString PktKodOf(QStringView item);   // at most 12 characters
QString PktTypeOf(QStringView item);  // as written
// For a field of a task. Where 20 characters don't hold code and type too, the number goes alone: the job has the rest.
QString PktItem(const QString& nr, const QString& kod, const QString& type = {});
// In files, "12,SL" is point 12 with its code, but "12,1" is another point than "12,2".
bool HoldsCode(QStringView nr);
void TakeCodeOff(QString& nr, QString& kod);  // a code that is known already stays
QString StripSpaces(QStringView text);
// Why this can't be stored or looked up as a point's number; empty: it can. What doesn't fit is refused, never cut: two
// points would become one.
QString WhatIsWrongWithNumber(const QString& nr);

// What points are ordered by before their texts, so that 9 stands before 10: the leading digits of the number.
std::int64_t PktNrNum(QStringView nr);
int ComparePktNr(QStringView a, QStringView b);  // -1, 0, 1
// For ranges: a text that stands where users count the number. 5.9 comes before 5.10, and 001 is the same as 1.
QString CountedPktNr(QStringView nr);

// Numbers as users list them: "1 10,15" holds 1 to 10 and 15. An empty list holds every number.
class PktRanges {
public:
    // Of what a user types: "1-7" is a range, too, unless there is a point of that number.
    using IsPoint = std::function<bool(const QString& nr)>;
    explicit PktRanges(QStringView text, const IsPoint& isPoint = {});
    bool Contains(const QString& nr) const;

private:
    struct Range {
        QString from, to;  // as counted
    };
    bool fAll;
    QSet<QString> fSingle;
    std::vector<Range> fRanges;
};
PktRanges::IsPoint IsAmong(const std::vector<Punkt>& points);
inline bool PktNrInRanges(const QString& nr, QStringView ranges) { return PktRanges(ranges).Contains(nr); }

// "*" stands for any characters, "?" for one; an empty pattern matches everything.
bool MatchPattern(QStringView text, QStringView pattern);

enum class Step { Forward = 1, Back = -1 };
// The number after (or before) this one: A007 is followed by A008, 12a by 13a, b by c. What can't be counted stays.
QString StepPktNr(const QString& nr, Step step);

// "^" and a counter behind a number; its end gives way where 20 characters don't hold both.
QString NumberedAnew(const QString& nr, int counter);

QString AfterLastDot(const QString& text);  // the short number in the full identifier of a cadastral point
QString SpdText(int zrd);                   // wordings of the fields ZRD and BPP
QString IsdText(int bpp);

}  // namespace fieldor
