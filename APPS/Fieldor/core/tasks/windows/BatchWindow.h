#pragma once
#include <QObject>
#include <QVariant>
#include <set>

// A window that a batch has opened to give it one command. Nobody has turned its pages.
namespace fieldor {

class Session;

// Some windows print several kinds of reports. A batch wants the first one, and to compare filed ones, each in turn.
struct ReportKind {
    explicit ReportKind(Session&) {}
    int Of(std::int64_t task, int count) {
        if (wanted + 1 < count) haveNext.insert(task);
        return wanted;
    }
    int wanted = 0;
    std::set<std::int64_t> haveNext;  // tasks
};

inline void MarkAsBatchWindow(QObject& window) { window.setProperty("inBatch", true); }
inline bool IsBatchWindow(const QObject& window) { return window.property("inBatch").toBool(); }

}  // namespace fieldor
