#pragma once
#include <span>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

// Changes of one or two fields that are made to every point in view: one row each.
struct PointEdit {
    enum Input { Nothing, Text, Whole, Number };
    struct Answer {
        QString text;
        double number = 0;
        int ndig = 2;  // decimals of X and Y
    };

    const char *name, *caption;  // of the menu item or button
    Input input = Nothing;
    const char *title = "", *prompt = "", *proposed = "";
    void (*change)(platform::Table& point, const Answer& answer);
    bool (*concerns)(const TSetup& setup, const Punkt& point) = nullptr;  // others stay; nothing: all points
    bool stampsAll = true;           // points that it leaves as they are get the date of today too
    const char* aboutNoHeight = "";  // asked before it changes a point with H = 0
};

// Of the current point, if it concerns that one.
void ApplyEdit(const PointEdit& edit, const TSetup& setup, platform::Table& points, const PointEdit::Answer& answer);

std::span<const PointEdit> PointEdits();
const PointEdit& FindPointEdit(QStringView name);

// The numbers in the typed text. Throws DataError for a text that is none.
PointEdit::Answer ReadAnswer(const PointEdit& edit, const QString& text, int ndig);

// As much of a text as the column holds. A number stays whole, and the column refuses it: cut, two points could become
// one.
QString Fitting(const platform::Field& to, const QString& text);

// Puts the value of one column into another one, or exchanges both. Numbers keep all their digits; into a text they go
// as they are shown. Throws DataError for what the column can't take, and where an exchange would cut a text.
void CopyColumn(platform::Field& from, platform::Field& to, bool exchange);

// Old and new codes of a text file, "buo BUD" in a line. Letter case doesn't count; new codes are in capitals.
class RecodeTable {
public:
    static RecodeTable LoadRecodeTable(const QString& file);  // throws DataError
    QString RecodeLookup(const QString& code) const;          // a code that isn't listed stays

private:
    QHash<QString, QString> fCodes;
};

}  // namespace fieldor
