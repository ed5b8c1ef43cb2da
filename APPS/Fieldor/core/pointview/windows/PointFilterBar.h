#pragma once
#include <QComboBox>
#include <QLineEdit>

#include "APPS/Fieldor/core/pointview/PointFilter.h"
#include "PLATFORM/ui/Controls.h"

class QBoxLayout;

namespace fieldor {

class TDlgPktColumnData;
class TFPunkty;

// The buttons that switch filters of the point window, and the panels where their texts are typed.
class PointFilterBar : public QWidget {
    Q_OBJECT
public:
    explicit PointFilterBar(TFPunkty& window);
    ~PointFilterBar() override;
    void AddPanels(QBoxLayout& to);

    std::function<void()> Apply;  // the filter changed

    const PointFilter& Filter() const { return fFilter; }
    void SetList(const QString& FiltrListaNr) { fFilter.list = FiltrListaNr; }
    // For the points around `nr`, or around each one. Nothing: cancelled. The last answer is proposed.
    std::optional<double> AskRadius(const QString& nr = {});

private:
    using Button = platform::SpeedButton;
    Button* AddButton(QBoxLayout& to, const char* name, const char* caption, const char* hint,
                      void (PointFilterBar::*turnOn)());
    QWidget* AddPanel(Button& button, const char* name);
    QLineEdit* AddEdit(QWidget& panel, const char* name, const char* caption);

    void FiltrClick(Button& button, void (PointFilterBar::*turnOn)());
    void AskCondition();
    void AskCentre();
    void AskArea();
    void ReadPanels();
    void TakeListedPoints();

    TFPunkty& fWindow;
    PointFilter fFilter;
    Button *FilterNrBtn, *FilterKodBtn, *FilterTypBtn, *FilterOtherTypBtn, *PktCloseBtn, *PrzesiewanieBtn;
    QWidget *FilterPanel, *KodPanel, *TypyPanel;
    QLineEdit *FilterPrzedzial, *FilterWzorzec, *FilterKody, *FilterTypy;
    QComboBox* FilterOperator;
    std::int64_t BeforeFilter = 0;  // the point that was current when an area was chosen
    Screening fArea;                // given last, as the radius is
    double r0 = 0;
    std::unique_ptr<TDlgPktColumnData> DlgColumnFilter;
};

}  // namespace fieldor
