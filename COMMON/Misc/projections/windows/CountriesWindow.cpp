#include "COMMON/Misc/projections/windows/CountriesWindow.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>

#include "COMMON/Misc/projections/Countries.h"
#include "COMMON/Misc/projections/windows/Flags.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;
using platform::ModalResult;

namespace misc {

TCountriesListFrm::TCountriesListFrm(const QStringList& Countries) {
    setObjectName(u"CountriesListFrm"_s);
    setWindowTitle(GetTranslatedMessage(u"msgSelectProjectionsByCountry"_s, u"Wybór układów według krajów/regionów"_s));

    auto* filter = new QLineEdit;
    filter->setObjectName(u"EditFilter"_s);
    filter->setClearButtonEnabled(true);
    connect(filter, &QLineEdit::textChanged, this, &TCountriesListFrm::Filter);
    auto* caption = new QLabel(GetTranslatedMessage(u"msgFilter"_s, u"Filtr"_s) + u':');
    caption->setBuddy(filter);

    ListViewCountries = new QListWidget;
    ListViewCountries->setObjectName(u"ListViewCountries"_s);
    ListViewCountries->setIconSize({21, 14});
    for (const QString& country : Countries) {
        auto* item = new QListWidgetItem(CountryFlag(CountryImageIndex(country)), country, ListViewCountries);
        item->setCheckState(Qt::Unchecked);
    }

    auto* menu = new QMenu(this);
    platform::AddItem(*menu, u"MenuItemAllOn"_s, GetTranslatedMessage(u"msgAllOn"_s, u"Włącz wszystkie"_s), {},
                      [this] { TickAll(true); });
    platform::AddItem(*menu, u"MenuItemAllOff"_s, GetTranslatedMessage(u"msgAllOff"_s, u"Wyłącz wszystkie"_s), {},
                      [this] { TickAll(false); });
    ListViewCountries->addActions(menu->actions());
    ListViewCountries->setContextMenuPolicy(Qt::ActionsContextMenu);

    ButtonOK = new QPushButton(u"OK"_s);
    ButtonOK->setObjectName(u"ButtonOK"_s);
    ButtonOK->setEnabled(false);
    SetResultOf(ButtonOK, ModalResult::Ok);
    connect(ListViewCountries, &QListWidget::itemChanged, this, [this] { ButtonOK->setEnabled(true); });
    auto* cancel = new QPushButton(GetTranslatedMessage(u"msgCancel"_s, u"Anuluj"_s));
    cancel->setObjectName(u"ButtonCancel"_s);
    SetResultOf(cancel, ModalResult::Cancel);

    auto* all = new QVBoxLayout(this);
    auto* top = new QHBoxLayout;
    top->addWidget(caption);
    top->addWidget(filter);
    all->addLayout(top);
    all->addWidget(ListViewCountries);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(ButtonOK);
    buttons->addWidget(cancel);
    all->addLayout(buttons);
    resize(340, 400);

    OnCloseQuery = [this] {
        if (Result() != ModalResult::Ok || !SelectedCountries().isEmpty()) return true;
        platform::Prompts::The().Tell(GetTranslatedMessage(u"msgNoCountrySelected"_s, u"Nie wybrano żadnego kraju!"_s));
        return false;
    };
}

QStringList TCountriesListFrm::SelectedCountries() const {
    QStringList ticked;
    for (int i = 0; i < ListViewCountries->count(); ++i)
        if (const auto* item = ListViewCountries->item(i); item->checkState() == Qt::Checked) ticked += item->text();
    return ticked;
}

void TCountriesListFrm::Filter(const QString& text) {
    for (int i = 0; i < ListViewCountries->count(); ++i) {
        QListWidgetItem* item = ListViewCountries->item(i);
        item->setHidden(!item->text().contains(text, Qt::CaseInsensitive));
    }
}

void TCountriesListFrm::TickAll(bool on) {
    for (int i = 0; i < ListViewCountries->count(); ++i)
        if (QListWidgetItem* item = ListViewCountries->item(i); !item->isHidden())
            item->setCheckState(on ? Qt::Checked : Qt::Unchecked);
    ButtonOK->setEnabled(on || !SelectedCountries().isEmpty());
}

}  // namespace misc
