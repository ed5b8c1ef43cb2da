#pragma once
#include <QString>
#include <optional>
#include <vector>

// Attribute strings: all that a drawn element carries, as one text "KOD=BUBD;ADRES=(miejscowosc=Lipno;ulica=Polna)".
//
// An item is key=value or key(qualifier)=value; keys are compared with case. A value ends at the next separator outside
// brackets, or where a group around it ends. A value that is a group in brackets holds items of its own.
//
// Ordinary text belongs into a value as EscapeXDataValue() gives it, and comes back by UnescapeXDataValue(). The
// writers below escape brackets and separators by themselves where a value could not be read back whole.
namespace misc {

struct XDataItem {
    QString Key, Qualifier, Value;
    bool operator==(const XDataItem&) const = default;
};

// The first item of the key, also inside groups; without `anyDepth` only outside of them. An item without a qualifier
// is taken before one that has it. A value whose brackets don't balance is empty.
std::optional<XDataItem> ParseXDataValue(QStringView s, QStringView key, QChar separator = u';', bool anyDepth = true);

std::optional<QString> FindXDataValue(QStringView s, QStringView key);
QString GetXDataValue(QStringView s, QStringView key);  // empty when there is none

// "ges" for the key "rodzajSieci" in "ges:rodzajSieci=gazowa".
QString GetXDataKeyPrefix(QStringView s, QStringView key);

// The item of the key itself, else the one that has it with a prefix; `Key` tells which.
std::optional<XDataItem> TryGetXDataValuePrefixed(QStringView s, const QString& key);
QString GetXDataValueAnyPrefix(QStringView s, const QString& key);

void AppendXDataItem(QString& s, const QString& item);  // as it stands
void AppendXDataValue(QString& s, const QString& key, const QString& value);
void AppendXDataValueQualified(QString& s, const QString& key, const QString& qualifier, const QString& value);

// Gives every item equal to the first one of the key the new value. A new item goes to the end, after a separator even
// if the text was empty.
void SetXDataValue(QString& s, const QString& key, const QString& value);
void SetXDataValueQualified(QString& s, const QString& key, const QString& qualifier, const QString& value,
                            QChar separator = u';');

// A new item goes between the first two neighbours that the template's keys have before and after it.
void SetXDataValueOrdered(QString& s, const QString& key, const QString& qualifier, const QString& value,
                          QChar separator, const QString& orderTemplate);

// Also a bare key without "=". False when there was nothing to remove.
bool DeleteXDataValue(QString& s, const QString& key);

// Right after the item of `key` that stands outside of groups; nothing happens without it.
void InsertXDataValueAfter(QString& s, const QString& key, const QString& newKey, const QString& newValue);

// One item, and all items of a text in their order.
XDataItem SplitXDataPair(QStringView item);
std::vector<XDataItem> SplitXDataToKeysValues(QStringView s);

// "|", "(", ")" and ";" are written as "#$7C", "#$28", "#$29" and "#$3B"; "#" itself is not.
QString EscapeXDataValue(QString text);
QString UnescapeXDataValue(QString text);

// Lists inside a value: "12|112".
bool IsInPipeList(const QString& element, const QString& list);
void RemoveFromPipeList(const QString& element, QString& list);  // of two neighbours that are equal, one

}  // namespace misc
