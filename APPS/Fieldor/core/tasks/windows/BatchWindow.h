#pragma once
#include <QObject>
#include <QVariant>

// A window that a batch has opened to give it one command. Nobody has turned its pages.
namespace fieldor {

inline void MarkAsBatchWindow(QObject& window) { window.setProperty("inBatch", true); }
inline bool IsBatchWindow(const QObject& window) { return window.property("inBatch").toBool(); }

}  // namespace fieldor
