#pragma once
#include "APPS/Fieldor/exchange/points/CadastreFormats.h"
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

class QLineEdit;

namespace fieldor {

class Session;

// "Eksport w formacie EWMAPA", of points and of plots.
class TDlgExportEwmapa : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgExportEwmapa(Session& session);
    std::optional<EwmapaFormat> Ask();  // nothing: cancelled
    QString PlotPrefix() const;

private:
    QLineEdit* MakePrefix(const char* name);
    void PrzedrostekDzExit(QLineEdit& edit);

    Session& fSession;
    int fPrefixesOf = 0;  // the job's number
    QLineEdit *PrzedrostekDz, *Przedrostek, *Rodzaj, *Stabilizacja;
    platform::RadioGroup *CechaRB, *StabilizacjaRB;
};

}  // namespace fieldor
