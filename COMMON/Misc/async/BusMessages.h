#pragma once
#include <QString>
#include <memory>

namespace cad {
class ICadModelEntities;
}

// What travels over the message bus, with the topic of each.
namespace misc {

// Posted by long work at each step. The progress window shows it and tells whether the user wants to stop.
struct TMSB_ProgressBar {
    static inline const QString kTopic = QStringLiteral("{9BADB10E-2D86-4256-A5C4-E9454DCEF3BB}");

    QString Message;
    int Position = 0;  // below 0: nobody knows how far the work is
    int Max = 100, Min = 0;
    QString CancelConfirmation = {};  // asked before a cancel counts; empty: no question
    bool IsCancel = false;            // the answer

    // Whoever posts Own closes the window with Close; until then it stays, also when the work has returned.
    enum class Window { ClosesByItself, Own, Close } window = Window::ClosesByItself;
};

// Posted empty; the main window puts the objects of the open drawing in.
struct TMSB_ICadModelEntitiesWraper {
    static inline const QString kTopic = QStringLiteral("{D371B2E5-45AB-4D12-9A9A-205EA13F496D}");

    std::shared_ptr<cad::ICadModelEntities> CadModelEntities;
};

}  // namespace misc
