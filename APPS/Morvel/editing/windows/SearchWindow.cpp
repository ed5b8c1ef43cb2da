#include "APPS/Morvel/editing/windows/SearchWindow.h"

#include <QAction>
#include <QApplication>
#include <QPainter>
#include <QStyledItemDelegate>

#include "COMMON/CAD/bridge/Waiting.h"

using namespace Qt::StringLiterals;
using cad::BridgeMessage, cad::DuplicateRules;

namespace morvel {
namespace {

constexpr struct {
    const char *key, *polish;
    bool DuplicateRules::*rule;
} kProperties[] = {
    {"msgLayer", "Warstwa", &DuplicateRules::SameLayer},
    {"msgColor", "Kolor", &DuplicateRules::SameColor},
    {"msgLineWeight", "Grubość linii", &DuplicateRules::SameLineweight},
    {"msgLineStyle", "Styl linii", &DuplicateRules::SameLinetype},
    {"msgScale", "Skala", &DuplicateRules::SameScale},
};

// Of "key=value" it shows the key, and the value a little apart in a colour of its own.
class KeyAndValue : public QStyledItemDelegate {
public:
    using QStyledItemDelegate::QStyledItemDelegate;

    void paint(QPainter* painter, const QStyleOptionViewItem& given, const QModelIndex& index) const override {
        constexpr int kGap = 20;
        QStyleOptionViewItem item = given;
        initStyleOption(&item, index);
        const QString value = item.text.section(u'=', 1);
        item.text = item.text.section(u'=', 0, 0);
        const QStyle& style = *item.widget->style();
        style.drawControl(QStyle::CE_ItemViewItem, &item, painter, item.widget);

        QRect place = style.subElementRect(QStyle::SE_ItemViewItemText, &item, item.widget);
        place.setLeft(place.left() + item.fontMetrics.horizontalAdvance(item.text) + kGap);
        painter->save();
        painter->setPen(ColorOfValue(item));
        painter->drawText(place, Qt::AlignVCenter, item.fontMetrics.elidedText(value, Qt::ElideRight, place.width()));
        painter->restore();
    }

private:
    static QColor ColorOfValue(const QStyleOptionViewItem& item) {
        const QColor navy(21, 13, 108);
        if (item.state & QStyle::State_Selected) return item.palette.highlightedText().color();
        if (!(item.state & QStyle::State_Enabled)) return item.palette.text().color();
        return item.palette.base().color().lightness() > 127 ? navy : item.palette.link().color();
    }
};

}  // namespace

TFindDuplicatesSetupFrm::TFindDuplicatesSetupFrm() : ToolDialog("FindDuplicatesSetupFrm", "Wyszukiwanie obiektów") {
    CheckListBoxProperties->setItemDelegate(new KeyAndValue(this));
    CheckListBoxProperties->setMinimumSize(380, 260);
    CheckListBoxProperties->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    CheckListBoxProperties->setContextMenuPolicy(Qt::ActionsContextMenu);
    const auto addItem = [this](const char* name, const char* caption, std::function<bool(bool)> newState) {
        QAction* item = New<QAction>(name, caption, this);
        connect(item, &QAction::triggered, this, [this, newState] { SetChecks(newState); });
        CheckListBoxProperties->addAction(item);
    };
    addItem("MenuItemSelectAll", "Zaznacz wszystkie", [](bool) { return true; });
    addItem("MenuItemUnselectAll", "Odznacz wszystkie", [](bool) { return false; });
    addItem("MenuItemInvertSelection", "Odwróć zaznaczenie", std::logical_not());
    AddRow({LabelMatching});
    AddRow({CheckListBoxProperties});
    AddRow({CheckBoxOnlySelected});
    AddStartAndCancel();
}

void TFindDuplicatesSetupFrm::SetMode(TFindDuplicatesSetupFrmMode mode, std::vector<misc::XDataItem> attributes) {
    const bool isSimilar = mode == fdsfmFindSimilar;
    setWindowTitle(isSimilar ? u"Wyszukiwanie podobnych obiektów"_s
                             : BridgeMessage("msgSearchForDuplicates", "Wyszukiwanie duplikatów"));
    LabelMatching->setText(isSimilar ? u"Zgodność cech i atrybutów:"_s
                                     : BridgeMessage("msgMatchingProperties", "Zgodność cech") + u':');
    if (std::exchange(FMode, mode) == mode && !isSimilar) return;

    fAttributes = std::move(attributes);
    CheckListBoxProperties->clear();
    if (isSimilar) CheckListBoxProperties->addItem(BridgeMessage("msgType", "Typ"));
    for (const auto& property : kProperties)
        CheckListBoxProperties->addItem(BridgeMessage(property.key, property.polish));
    for (const misc::XDataItem& item : fAttributes) CheckListBoxProperties->addItem(item.Key + u'=' + item.Value);
    CheckAll();
}

void TFindDuplicatesSetupFrm::CheckAll() {
    SetChecks([](bool) { return true; });
}

void TFindDuplicatesSetupFrm::SetChecks(const std::function<bool(bool)>& newState) {
    for (int i = 0; i < CheckListBoxProperties->count(); ++i) {
        QListWidgetItem& item = *CheckListBoxProperties->item(i);
        item.setCheckState(newState(item.checkState() == Qt::Checked) ? Qt::Checked : Qt::Unchecked);
    }
}

Likeness TFindDuplicatesSetupFrm::GetStdChecks() const {
    int row = 0;
    const auto isNextTicked = [&] { return CheckListBoxProperties->item(row++)->checkState() == Qt::Checked; };
    Likeness likeness{.Type = FMode == fdsfmFindSimilar && isNextTicked()};
    for (const auto& property : kProperties) likeness.Look.*property.rule = isNextTicked();
    for (const misc::XDataItem& item : fAttributes)
        if (isNextTicked()) likeness.Attributes.push_back(item);
    return likeness;
}

void FindDuplicates() {
    auto& setup = cad::ToolDialog::Kept<TFindDuplicatesSetupFrm>();
    setup.SetMode(fdsfmFindDuplicates);
    if (setup.ShowModal() == platform::ModalResult::Ok)
        SelectDuplicates(setup.GetStdChecks().Look, setup.OnlySelected());
}

void SelectSimilarObjects(const cad::ICadModelEntity& reference, const QString& attributes) {
    auto& setup = cad::ToolDialog::Kept<TFindDuplicatesSetupFrm>();
    setup.SetMode(fdsfmFindSimilar, misc::SplitXDataToKeysValues(attributes));
    if (setup.ShowModal() == platform::ModalResult::Ok)
        SelectSimilar(reference, setup.GetStdChecks(), setup.OnlySelected());
}

}  // namespace morvel
