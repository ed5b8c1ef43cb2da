#pragma once
#include <QVariantMap>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

class Points;
class TaskWindow;

struct StoredRow {
    std::int64_t id;
    QString state;
    Punkt result, second;   // of a cut: its other end
    QVariantMap made = {};  // points, as the state keeps them
};
std::vector<StoredRow> StoredRows(platform::Database& job, std::int64_t task);

// A task of an older version has no record of how it was computed: by which switches and answers, and which points it
// has made. It was in the way that gives again what its rows and the job hold.
class FormerTask {
public:
    explicit FormerTask(TaskWindow& window);
    void Learn();  // records it, unless there is a record

    static constexpr char kGaveOther[] = "gaveOther";  // kept with a task that gives other results now

private:
    struct Trial {
        bool isDone = false;  // without an error
        bool isSame = false;  // its rows get again what they hold
        int matches = 0;      // points that lie just where the task puts them
        int lacking = 0;      // points and heights that the job doesn't have
        QString state = {};   // of the header
        QVariantMap made = {};
        platform::Value spreads = {};  // the column Typ2, where levelling keeps that answer
        std::vector<StoredRow> rows = {};

        bool IsCloserThan(const Trial& other) const;
    };
    Trial TryBothAnswers();
    Trial Try(platform::Prompts::Answer answer, bool& hasAsked);
    void NoteFormerResults(Trial& trial, const std::vector<StoredRow>& before);
    void KeepRecord(const Trial& trial);

    TaskWindow& fWindow;
    platform::Table& fTask;
    platform::Database& fJob;
    Points& fPoints;
};

}  // namespace fieldor
