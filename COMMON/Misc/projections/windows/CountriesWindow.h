#pragma once
#include "PLATFORM/ui/Form.h"

class QLineEdit;
class QListWidget;
class QPushButton;

namespace misc {

// "Wybór układów według krajów/regionów": the user ticks countries. Those that the filter hides keep their ticks.
class TCountriesListFrm : public platform::Form {
    Q_OBJECT
public:
    explicit TCountriesListFrm(const QStringList& Countries);
    QStringList SelectedCountries() const;

private:
    void Filter(const QString& text);
    void TickAll(bool on);

    QListWidget* ListViewCountries;
    QPushButton* ButtonOK;
};

}  // namespace misc
