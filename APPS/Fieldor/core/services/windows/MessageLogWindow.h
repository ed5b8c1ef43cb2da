#pragma once
#include <QCheckBox>
#include <QPlainTextEdit>
#include <QPushButton>

#include "APPS/Fieldor/core/services/Mesg.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Komunikaty": the lines of a batch. They stay until "Zamknij" or the next batch.
class TDlgMsg : public platform::Form, public MessageLog {
    Q_OBJECT
public:
    explicit TDlgMsg(QWidget* owner);
    void Append(const QString& line, bool ofBatch) override;
    void Clear() override {
        MsgMemo->clear();
        fBeginsBatch = true;
    }
    void Close() override { Form::Close(); }
    bool Ask() override;
    void UseFixedFont(bool fixed) override;

private:
    void ShowAboveDialog();
    void GoBackAfter(QWindow& dialog);
    void ShowButtons(bool asking);
    void Print();
    QPlainTextEdit* MsgMemo;
    QPushButton *OKBtn, *PrintBtn, *YesBtn, *NoBtn;
    QCheckBox* Niezamykaj;
    bool fBeginsBatch = false;
};

}  // namespace fieldor
