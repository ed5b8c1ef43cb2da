#pragma once
#include <QString>
#include <QStringList>
#include <optional>

// Positions are counted from 0; -1 is none.
namespace misc {

// Replaces every `old`. What a replacement brings together is replaced too as long as the text shrinks by it: "aaa"
// with "a" for "aa" ends as "a".
void ReplaceAll(QString& text, const QString& old, const QString& with);

struct Halves {
    QString Before, After;  // without what stood between them
    bool operator==(const Halves&) const = default;
};
std::optional<Halves> SplitAtFirst(const QString& text, const QString& separator);
std::optional<Halves> SplitAtLastChar(const QString& text, QChar separator);

// Round brackets keep together what they hold; one that closes nothing is an ordinary character.
qsizetype PosOutsideParens(QStringView sub, QStringView text, qsizetype from = 0);
std::optional<Halves> SplitOutsideParens(const QString& text, const QString& separator);

// A separator at the very end gives no empty last part; two in a row give an empty one.
enum class Parens { Ignored, KeepTogether };
QStringList SplitToStringList(const QString& text, const QString& separator, Parens parens = Parens::Ignored);

// The bracket that closes one opened before `start`.
qsizetype FindUnmatchedCloseParen(QStringView text, qsizetype start);

// name(first,"second one",(x,y)) or name[...]. Commas in quotes and brackets don't divide; an argument loses the quotes
// around it. A text that is neither a call nor a bare name has no name; a call without its end has no arguments.
struct FunctionCall {
    QString Name;
    QStringList Args;
};
FunctionCall ParseFunctionCall(const QString& text);
void StripEnclosingQuotes(QString& text);  // a pair of double quotes or of apostrophes

QString XmlEscape(const QString& text);          // the apostrophe stays
QString UpperCasePolish(QString text);           // only ASCII and Polish letters
QString PolishToAscii(QString text);             // "zażółć" becomes "zazolc"
QString PadStr(const QString& text, int width);  // below 0: aligned to the right. Never cuts.

// The next name of a numbered sequence: "A9" gives "A10", "12b3c" "12b4c", "X" "X2".
QString IncrementNumberInText(const QString& text);

}  // namespace misc
