#include "APPS/Fieldor/core/services/windows/Translation.h"

#include <QComboBox>
#include <QFileInfo>
#include <QGroupBox>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QTextEdit>
#include <optional>

#include "APPS/Fieldor/core/services/ProgramFiles.h"
#include "APPS/Fieldor/core/services/Setup.h"
#include "PLATFORM/data/Table.h"
#include "PLATFORM/text/IniFile.h"
#include "PLATFORM/ui/Component.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using platform::IniFile;

namespace fieldor {
namespace {

class Translator {
public:
    Translator(const IniFile& texts, QWidget& form) : fTexts(texts), fForm(form), fSection(form.objectName()) {
        const qsizetype mark = fSection.size() - 2;
        if (mark > 0 && fSection[mark] == u'_' && fSection.back() >= u'1' && fSection.back() <= u'9') fSection.chop(2);
    }

    void Run() {
        if (const QString caption = Text(u"Caption"_s); !caption.isEmpty()) fForm.setWindowTitle(caption);
        // A new text makes some controls build their parts anew.
        const QObjectList found = fForm.findChildren<QObject*>();
        for (const QPointer<QObject>& alive : QList<QPointer<QObject>>(found.begin(), found.end())) {
            QObject* component = alive;
            if (!component || component->objectName().isEmpty()) continue;
            Properties(*component);
            if (auto* table = qobject_cast<platform::Table*>(component)) Fields(*table);
            if (auto* combo = qobject_cast<QComboBox*>(component)) Items(*combo);
            if (auto* group = qobject_cast<QGroupBox*>(component)) Items(*group);
            if (qobject_cast<QPlainTextEdit*>(component) || qobject_cast<QTextEdit*>(component)) Lines(*component);
        }
    }

private:
    QString Text(const QString& key, const QString& ifMissing = {}) const {
        return fTexts.ReadString(fSection, fSection + u'.' + key, ifMissing);
    }

    void Properties(QObject& component) const {
        for (const QString& property : {u"Caption"_s, u"Hint"_s})
            if (const QString text = Text(component.objectName() + u'.' + property); !text.isEmpty())
                platform::SetComponentProperty(component, property, text);
    }

    void Fields(platform::Table& table) const {
        for (const auto& field : table.Fields())
            if (const QString label = Text(table.objectName() + field->Name() + u".DisplayLabel"_s); !label.isEmpty())
                field->DisplayLabel = label;
    }

    void Items(QComboBox& combo) const {
        for (int i = 0; i < combo.count(); ++i)
            if (const QString item = Text(Indexed(combo, u"items"_s, i)); !item.isEmpty()) combo.setItemText(i, item);
    }

    void Items(QGroupBox& group) const {
        int i = 0;
        for (QRadioButton* button : group.findChildren<QRadioButton*>(Qt::FindDirectChildrenOnly))
            if (const QString item = Text(Indexed(group, u"items"_s, i++)); !item.isEmpty()) button->setText(item);
    }

    // A line may be translated to an empty one, so only a missing key leaves it.
    void Lines(QObject& memo) const {
        QStringList lines = platform::ComponentProperty(memo, u"Lines").toStringList();
        const QStringList before = lines;
        for (int i = 0; i < lines.size(); ++i) lines[i] = Text(Indexed(memo, u"lines"_s, i), lines[i]);
        if (lines != before) platform::SetComponentProperty(memo, u"Lines", lines);
    }

    static QString Indexed(const QObject& component, const QString& list, int index) {
        return u"%1.%2[%3]"_s.arg(component.objectName(), list).arg(index);
    }

    const IniFile& fTexts;
    QWidget& fForm;
    QString fSection;
};

}  // namespace

void TranslateForm(QWidget& form) {
    static std::optional<IniFile> texts;
    if (!texts) {
        const QString file = ProgramDirFile(u"Polish.ini"_s);
        if (!QFileInfo::exists(file)) return;
        texts.emplace(file);
    }
    Translator(*texts, form).Run();
}

void SetUpForm(const TSetup& setup, QWidget& form) {
    platform::ScaleForm(form, setup.FormScale);
    TranslateForm(form);
}

void TranslateForms(const QList<QWidget*>& forms, const QString& languageFile) {
    const IniFile texts(languageFile);
    for (QWidget* form : forms) Translator(texts, *form).Run();
}

}  // namespace fieldor
