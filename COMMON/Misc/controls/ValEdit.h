#pragma once
#include <QLineEdit>

namespace misc {

// A number. Both "." and "," are read as its decimal separator, "," is shown.
class TValEdit : public QLineEdit {
    Q_OBJECT
    Q_PROPERTY(double Value READ Value WRITE SetValue)
    Q_PROPERTY(int Precision READ Precision WRITE SetPrecision)
public:
    explicit TValEdit(QWidget* parent = nullptr);

    double Value() const;
    void SetValue(double value);
    qint64 RoundValue() const;  // halves to the even neighbour

    int Precision() const { return fPrecision; }  // decimals; below 0: as many as the number has
    void SetPrecision(int decimals);

private:
    int fPrecision = -1;
};

}  // namespace misc
