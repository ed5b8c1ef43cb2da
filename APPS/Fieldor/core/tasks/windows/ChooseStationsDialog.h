#pragma once
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/TwoLists.h"

namespace fieldor {

class Session;

// "Wybór stanowisk": an ordered choice of the recorded stations, which are the tasks of type STN. One for the run,
// session.The<TDlgWyborSt>(): it offers the former choice again, as far as the job still has it.
//
//     if (dialog.ShowModal() == ModalResult::Ok)
//         for (int i = 0; i < dialog.GetSelectedCnt(); ++i) stations.GoTo(dialog.GetSelected(i));
class TDlgWyborSt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgWyborSt(Session& session);

    int GetSelectedCnt() const;  // 0 unless it was closed with OK
    std::int64_t GetSelected(int i) const;
    std::int64_t GetSrc(int i) const;
    QStringList LeftOut() const { return fLists->LeftOut(); }
    QStringList AddedTo() const { return fLists->AddedTo(); }
    bool OffersLater = true;  // where all were chosen, also those of a later file
    bool OffersAll = false;   // but those that the user has left out here

private:
    std::int64_t IdAt(platform::TwoLists::Side side, int i) const;  // 0: there is no such entry
    void FormShow();
    void PrzedzialBtnClick();

    Session& fSession;
    platform::TwoLists* fLists;
    std::vector<std::int64_t> fIds;  // of the entries
    int fJobNumber = 0;
    bool fWereAll = false;  // chosen, the last time
    QString fRanges;
};

// Shows it and returns the chosen tasks in their order. Throws Abort when the user cancels.
std::vector<std::int64_t> ChooseStations(Session& session);
// Whatever others were chosen for meanwhile: free stations, say, or those of a traverse.
std::vector<std::int64_t> ChooseStationsOfPickets(Session& session);
std::vector<std::int64_t> ChooseStationsToDelete(Session& session);  // offers none that was never chosen
// For journals and files. Who takes what was chosen for another command hears of the other stations, and who adds some
// to it, of those.
std::vector<std::int64_t> ChooseStationsToHandOver(Session& session);

}  // namespace fieldor
