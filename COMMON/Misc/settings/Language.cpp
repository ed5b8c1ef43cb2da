#include "COMMON/Misc/settings/Language.h"

#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;

namespace misc {

TLanguage& TLanguage::The() {
    static TLanguage language;
    return language;
}

QString TLanguage::TranslateUserMessage(const QString& key) const {
    const QString text = platform::IniFile(LanguageFile).ReadString(u"Messages"_s, key);
    return text.isEmpty() ? key : text;
}

QString TLanguage::TranslateUserMessage2(const QString& key, const QString& ifMissing, const QString& section) const {
    QString text = platform::IniFile(LanguageFile).ReadString(section.isEmpty() ? u"Messages"_s : section, key);
    if (text.isEmpty()) text = ifMissing;
    return WithLineBreaks(text);
}

QString WithLineBreaks(QString text) {
    return text.replace(u"#13#10"_s, u"\n"_s).replace(u"#13"_s, u"\n"_s).replace(u"#10"_s, u"\n"_s);
}

QString GetTranslatedMessage(const QString& key, const QString& polish, const QString& section) {
    const QString text = TLanguage::The().TranslateUserMessage2(key, polish, section);
    if (!text.isEmpty()) return text;
    return key.startsWith(u"msg") ? key.mid(3) : key;
}

}  // namespace misc
