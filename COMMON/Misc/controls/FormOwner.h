#pragma once
#include <QPointer>
#include <QWidget>
#include <memory>

namespace misc {

// Tells a tool window whose children the forms are that it opens.
class IFormOwner {
public:
    virtual ~IFormOwner() = default;
    virtual QWidget* Owner() const = 0;  // nullptr: nobody's, or no longer anybody's
};

class TStdFormOwner : public IFormOwner {
public:
    explicit TStdFormOwner(QWidget* owner) : fOwner(owner) {}
    QWidget* Owner() const override { return fOwner; }

private:
    QPointer<QWidget> fOwner;
};

inline std::shared_ptr<IFormOwner> NewStdFormOwner(QWidget* owner) { return std::make_shared<TStdFormOwner>(owner); }

}  // namespace misc
