#include "COMMON/Misc/attributes/Dictionaries.h"

#include <algorithm>

#include "PLATFORM/text/TextReader.h"

namespace misc {
namespace {

struct Loaded {
    std::vector<Dictionary> dictionaries;
    QHash<QString, size_t> byAttribute;  // the first one that serves it
};

Loaded& All() {
    static Loaded all;
    return all;
}

QString ShortValue(const Dictionary* dictionary, const QString& value) {
    const DictionaryEntry* entry = dictionary ? dictionary->ByValue(value) : nullptr;
    return entry && !entry->ShortValue.isEmpty() ? entry->ShortValue : value;
}

QString CommaText(const Dictionary* dictionary) {
    QStringList values;
    if (dictionary)
        for (const DictionaryEntry& entry : dictionary->Entries())
            if (!entry.Value.isEmpty()) values += entry.Value;
    return values.join(u',');
}

}  // namespace

void Dictionary::Add(const DictionaryEntry& entry) {
    if (!fByValue.contains(entry.Value)) fByValue.insert(entry.Value, fEntries.size());
    // No code is not a code: an empty attribute must not turn into the first value without one.
    if (!entry.ShortValue.isEmpty() && !fByShortValue.contains(entry.ShortValue))
        fByShortValue.insert(entry.ShortValue, fEntries.size());
    fEntries.push_back(entry);
}

const DictionaryEntry* Dictionary::Entry(const QHash<QString, size_t>& index, const QString& key) const {
    const auto found = index.constFind(key);
    return found == index.constEnd() ? nullptr : &fEntries[*found];
}

bool LoadDictionaries(const QString& path) {
    All() = {};
    auto file = platform::TextReader::Open(path);
    if (!file) return false;
    std::vector<Dictionary> dictionaries;
    while (!file->AtEnd()) {
        const QString line = file->ReadLine();
        const QStringList fields = line.split(u'\t');
        if (line.isEmpty() || line.startsWith(u'#')) continue;
        if (!fields[0].isEmpty()) {
            Dictionary dictionary;
            dictionary.Namespace = fields[0];
            dictionary.Name = fields.value(1);
            dictionary.Attributes = fields.value(2).split(u';', Qt::SkipEmptyParts);
            dictionary.Elements = fields.value(3).split(u';', Qt::SkipEmptyParts);
            dictionaries.push_back(std::move(dictionary));
        } else if (!dictionaries.empty()) {
            dictionaries.back().Add({fields.value(3), fields.value(4), fields.value(5)});
        }
    }
    for (size_t i = dictionaries.size(); i-- > 0;)
        for (const QString& attribute : dictionaries[i].Attributes) All().byAttribute.insert(attribute, i);
    All().dictionaries = std::move(dictionaries);
    return !All().dictionaries.empty();
}

const Dictionary* FindDictionaryByAttribute(const QString& attribute) {
    const auto found = All().byAttribute.constFind(attribute);
    return found == All().byAttribute.constEnd() ? nullptr : &All().dictionaries[*found];
}

const Dictionary* FindDictionary(const QString& nameSpace, const QString& elementName, const QString& attribute) {
    const auto found = std::ranges::find_if(All().dictionaries, [&](const Dictionary& d) {
        return d.Attributes.contains(attribute) && (nameSpace.isEmpty() || d.Namespace == nameSpace) &&
               (elementName.isEmpty() || d.Elements.isEmpty() || d.Elements.contains(elementName));
    });
    return found == All().dictionaries.end() ? nullptr : &*found;
}

QString DictionaryShortValue(const QString& attribute, const QString& value) {
    return ShortValue(FindDictionaryByAttribute(attribute), value);
}

QString DictionaryShortValueEx(const QString& nameSpace, const QString& elementName, const QString& attribute,
                               const QString& value) {
    return ShortValue(FindDictionary(nameSpace, elementName, attribute), value);
}

QString DictionaryFullValue(const QString& attribute, const QString& shortValue) {
    const Dictionary* dictionary = FindDictionaryByAttribute(attribute);
    if (!dictionary || shortValue.isEmpty()) return shortValue;
    if (const DictionaryEntry* entry = dictionary->ByShortValue(shortValue))
        return entry->Value.isEmpty() ? shortValue : entry->Value;
    const bool isOther = !dictionary->ByValue(shortValue) && dictionary->ByValue(u"other"_qs);
    return isOther && !shortValue.startsWith(u"other: "_qs) ? u"other: "_qs + shortValue : shortValue;
}

QString AttributeCaption(const QString& attribute) {
    const Dictionary* captions = FindDictionaryByAttribute(u"nazwyAtrybutow"_qs);
    const DictionaryEntry* caption = captions ? captions->ByValue(attribute) : nullptr;
    return caption ? caption->Description : attribute;
}

QString DictionaryValuesCommaText(const QString& attribute) { return CommaText(FindDictionaryByAttribute(attribute)); }

QString DictionaryValuesCommaTextEx(const QString& nameSpace, const QString& elementName, const QString& attribute) {
    const Dictionary* dictionary = FindDictionary(nameSpace, elementName, attribute);
    if (!dictionary && nameSpace == u"BDZ"_qs && attribute == u"zrodlo"_qs)
        dictionary = FindDictionaryByAttribute(u"bdz:zrodlo"_qs);
    return CommaText(dictionary);
}

QString DictionaryDescriptionsText(const QString& nameSpace, const QString& elementName, const QString& attribute) {
    const Dictionary* dictionary = FindDictionary(nameSpace, elementName, attribute);
    if (!HasDictionaryDescriptions(dictionary)) return {};
    QStringList lines;
    for (const DictionaryEntry& entry : dictionary->Entries())
        lines += entry.Description.isEmpty() ? entry.Value : entry.Description;
    return lines.join(u"\r\n"_qs);
}

bool HasDictionaryDescriptions(const Dictionary* dictionary) {
    return dictionary && std::ranges::any_of(dictionary->Entries(), [](const DictionaryEntry& entry) {
               return !entry.Description.isEmpty() || IsGmlNilReason(entry.Value);
           });
}

bool IsGmlNilReason(const QString& value) {
    static const QStringList reasons = {u"unknown"_qs, u"inapplicable"_qs, u"missing"_qs, u"template"_qs,
                                        u"withheld"_qs};
    return reasons.contains(value);
}

}  // namespace misc
