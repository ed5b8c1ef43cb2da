#pragma once
#include <QComboBox>

namespace fieldor {

// An edit that offers some texts, and those that the user has typed into it before. They are kept in the program's
// options file, each box in its own section.
class TypedTextBox : public QComboBox {
    Q_OBJECT
public:
    TypedTextBox(const char* name, const QString& section, const QStringList& texts = {});
    void SetText(const QString& text);
    void Offer();     // what was typed before, also in another window
    void Remember();  // what stands in it now

private:
    const QString fSection;
};

}  // namespace fieldor
