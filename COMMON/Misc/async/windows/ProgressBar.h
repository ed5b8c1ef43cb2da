#pragma once
#include "COMMON/Misc/async/BusMessages.h"
#include "PLATFORM/ui/Form.h"

class QLabel;
class QProgressBar;

namespace misc {

// Runs long work in the thread of the windows and shows how far it is. The work doesn't know this window: it posts a
// TMSB_ProgressBar at each step and stops when the answer says so. Closing the window asks it to stop, too.
//
//     TfrmProgressBar progress([&] { Download(parcels); });
//     progress.StartTimeDelay(500);
//     progress.ShowModal();
class TfrmProgressBar : public platform::Form {
    Q_OBJECT
public:
    explicit TfrmProgressBar(std::function<void()> work);

    // The window appears once the work proves to be long; without a delay at its first step.
    void StartTimeDelay(int milliseconds) { SetDelay(Delay::Time, milliseconds); }
    void StartCountDelay(int steps) { SetDelay(Delay::Count, steps); }
    void StartPositionDelay(int position) { SetDelay(Delay::Position, position); }

    // Returns when the work has, or later if the work has taken over the window. Meanwhile nothing else takes clicks or
    // keys. An exception of the work goes on to the caller.
    platform::ModalResult ShowModal();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    enum class Delay { None, Time, Count, Position };
    void SetDelay(Delay delay, int limit);
    void Restart();
    bool MayAppear(int position);
    void Appear();
    void Update(TMSB_ProgressBar& step);
    void ShowStep(const TMSB_ProgressBar& step);
    void Answer(TMSB_ProgressBar& step);
    void Cancel(bool on);

    std::function<void()> fWork;
    Delay fDelay = Delay::None;
    qint64 fLimit = 0, fStart = 0;
    bool fWorking = false, fStays = false;
    bool fCanceled = false, fCancelTold = false;
    QLabel* fMessage;
    QProgressBar* fBar;
    QAbstractButton* fCancel;
};

}  // namespace misc
