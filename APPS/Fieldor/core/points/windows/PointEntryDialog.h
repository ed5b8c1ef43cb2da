#pragma once
#include <array>
#include <optional>
#include <vector>

#include "APPS/Fieldor/core/points/Points.h"
#include "PLATFORM/ui/Form.h"

class QButtonGroup;
class QCheckBox;
class QFormLayout;
class QLineEdit;

namespace fieldor {

class Session;

// "Nowy punkt": one point typed in. It remembers what was typed last, to propose the beginnings of the coordinates.
class TDlgChkpkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgChkpkt(Session& session);

    // For a number that the job does not have. Nothing: cancelled.
    std::optional<Punkt> Enter(const QString& nr, const QString& kod, Wanted what = Wanted::Point);
    // Point after point, each under the next number, until the user cancels.
    void EnterMany();

private:
    class Edit;
    Edit* AddEdit(QFormLayout& layout, const char* name, const QString& caption);
    QCheckBox* AddCheck(const char* name, const QString& caption, bool on);
    QWidget* MakeTypes();
    QWidget* MakeAttributes();

    void BackToKnownPoints();
    bool IsDone() const;
    void Prepare();
    QString Proposed(const QString& last) const;
    void ShowCoordinates(const std::array<QString, 3>& texts);
    void ShowNumber(bool taken);
    bool CheckNumber();
    void Clean(Edit& edit);
    static void Paste(Edit& edit);
    void Tidy(Edit& edit);
    void PickCode();
    void AskHowManyDigits();

    bool IsEmpty(const Edit& edit) const;
    double Read(Edit& edit) const;
    int TypeOfTyped() const;
    void NeedCoordinates(const Punkt& typed) const;
    bool Accept();
    Heights Told() const;
    bool Store();
    void SaveSettings();

    Session& fSession;
    Punkt pkt;
    Wanted fWanted = Wanted::Point;
    QString OldX1, OldY1;
    int nCyfr = 0;  // leading characters that are proposed
    Edit *Nr, *X, *Y, *H, *PKod;
    std::vector<QLineEdit*> fAttributes;
    QButtonGroup* Typ;
    QCheckBox *SaveCB, *HCB, *KodCB, *PodpowiadajCB, *G5CB;
    QString fCheckedNr;
};

}  // namespace fieldor
