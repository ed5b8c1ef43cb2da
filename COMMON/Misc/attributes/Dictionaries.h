#pragma once
#include <QHash>
#include <QString>
#include <QStringList>
#include <vector>

// The code lists from which attributes of the national schemas take their values. One set of them serves the whole
// program; all its users run on the GUI thread.
namespace misc {

struct DictionaryEntry {
    QString Value, ShortValue, Description;  // the last two may be empty
};

class Dictionary {
public:
    QString Namespace, Name;
    QStringList Attributes;  // that it serves
    QStringList Elements;    // it is for these only; none: for all

    void Add(const DictionaryEntry& entry);
    const std::vector<DictionaryEntry>& Entries() const { return fEntries; }

    // The first entry with that value or code.
    const DictionaryEntry* ByValue(const QString& value) const { return Entry(fByValue, value); }
    const DictionaryEntry* ByShortValue(const QString& code) const { return Entry(fByShortValue, code); }

private:
    const DictionaryEntry* Entry(const QHash<QString, size_t>& index, const QString& key) const;

    std::vector<DictionaryEntry> fEntries;
    QHash<QString, size_t> fByValue, fByShortValue;
};

// Takes the place of what was loaded before. False, and nothing is loaded, when the file holds no dictionary.
bool LoadDictionaries(const QString& path);

// Null when there is none. An empty namespace or element name fits every dictionary.
const Dictionary* FindDictionaryByAttribute(const QString& attribute);
const Dictionary* FindDictionary(const QString& nameSpace, const QString& elementName, const QString& attribute);

// The short code of a value, and the value of a code; what is in no dictionary comes back as it is. But a list that has
// the value "other" gives "other: " and the unknown code.
QString DictionaryShortValue(const QString& attribute, const QString& value);
QString DictionaryShortValueEx(const QString& nameSpace, const QString& elementName, const QString& attribute,
                               const QString& value);
QString DictionaryFullValue(const QString& attribute, const QString& shortValue);

// As the user knows it; without a caption, the attribute itself.
QString AttributeCaption(const QString& attribute);

QString DictionaryValuesCommaText(const QString& attribute);
QString DictionaryValuesCommaTextEx(const QString& nameSpace, const QString& elementName, const QString& attribute);

// One line for each value, or nothing when the dictionary explains none of them.
QString DictionaryDescriptionsText(const QString& nameSpace, const QString& elementName, const QString& attribute);
bool HasDictionaryDescriptions(const Dictionary* dictionary);

bool IsGmlNilReason(const QString& value);

}  // namespace misc
