#include "APPS/Fieldor/exchange/points/windows/TypedTextBox.h"

#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "PLATFORM/text/IniFile.h"

namespace fieldor {
namespace {
constexpr int kLastKey = 50;
}

TypedTextBox::TypedTextBox(const char* name, const QString& section, const QStringList& texts) : fSection(section) {
    setObjectName(QString::fromLatin1(name));
    setEditable(true);
    setInsertPolicy(NoInsert);
    setCompleter(nullptr);  // it would take "nxyH" for "nxyh"
    addItems(texts);
    clearEditText();
}

// Where the current item is another one, the box says that the user has chosen this text, once the focus leaves it.
void TypedTextBox::SetText(const QString& text) {
    setCurrentIndex(findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive));
    setEditText(text);
}

void TypedTextBox::Offer() {
    const platform::IniFile options(ProgramDirFile(kOptionsFile));
    const QString typed = currentText();
    for (int key = 0; key <= kLastKey; ++key) {
        const QString text = options.ReadString(fSection, QString::number(key));
        if (!text.isEmpty() && findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive) < 0) addItem(text);
    }
    SetText(typed);
}

void TypedTextBox::Remember() {
    const QString text = currentText();
    if (text.isEmpty() || findText(text, Qt::MatchFixedString | Qt::MatchCaseSensitive) >= 0) return;
    platform::IniFile options(ProgramDirFileToWrite(kOptionsFile));
    options.WriteString(fSection, QString::number(std::min(count(), kLastKey)), text);
    KeepSettings(options);
}

}  // namespace fieldor
