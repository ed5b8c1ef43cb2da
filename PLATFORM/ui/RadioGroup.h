#pragma once
#include <QButtonGroup>
#include <QGroupBox>

namespace platform {

// A frame with items of which one is chosen. Not bound to any table.
class RadioGroup : public QGroupBox {
    Q_OBJECT
    Q_PROPERTY(int itemIndex READ ItemIndex WRITE SetItemIndex NOTIFY Chosen USER true)
public:
    RadioGroup(const QString& title, const QStringList& items, int columns = 1, QWidget* parent = nullptr);
    int ItemIndex() const { return fButtons.checkedId(); }  // -1: none
    void SetItemIndex(int index);

signals:
    void Chosen(int index);

private:
    QButtonGroup fButtons;
};

}  // namespace platform
