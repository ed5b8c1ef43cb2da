#pragma once
#include <QString>

namespace platform {

// Cuts one text into tokens; the delimiters may differ from call to call.
class Tokenizer {
public:
    explicit Tokenizer(QString text) : fRest(std::move(text)) {}

    // The text before the first delimiter; the rest when there is none, empty when nothing is left. With a blank among
    // the delimiters, blanks before a token don't count, and a delimiter that follows a blank belongs to it: "a  ,b" is
    // two tokens.
    QString NextToken(QStringView delimiters);

    const QString& Rest() const { return fRest; }
    bool AtEnd() const { return fRest.isEmpty(); }

private:
    QString fRest;
};

}  // namespace platform
