#pragma once
#include <QString>
#include <expected>
#include <memory>

#include "PLATFORM/text/CodePage.h"

class QFile;

namespace platform {

// What is wrong with a file and where, so that its owner can find it.
struct ReadError {
    QString what;
    int line = 0;   // counted from 1; 0: the file as a whole
    int field = 0;  // of that line, from 1; 0: the line as a whole

    QString Message() const;  // "Linia 12, pole 3: …"
};

// A one-byte text file read from its start to its end: by lines, by fields, by numbers, or mixed. Lines end with CR LF
// or LF; the last one may have no end.
class TextReader {
public:
    static std::expected<TextReader, ReadError> Open(const QString& path, CodePage page = CodePage::Windows1250);
    // For a file of any size, of which little is in memory at a time. One that fails midway ends there, and HasFailed.
    static std::expected<TextReader, ReadError> OpenInPieces(const QString& path);
    bool HasFailed() const;
    explicit TextReader(QString text) : fText(std::move(text)) {}

    bool AtEnd() const { return fPos >= fText.size(); }
    int LineNumber() const { return fLine; }  // of the character that comes next

    QString ReadLine();  // the rest of the line without its end
    void SkipLine() { ReadLine(); }
    bool AtLineEnd() const;
    QChar PeekChar() const { return AtEnd() ? QChar() : fText[fPos]; }
    QChar ReadChar();

    // The text before the next delimiter, which is taken too; without one, the rest of the file. At most 255
    // characters. One CR and one LF are dropped from it.
    QString ReadDelimitedField(QStringView delimiters);

    // The next of the numbers that stand apart by blanks, tabs or line ends. The character after it stays.
    std::expected<double, ReadError> ReadNumber();
    std::expected<qint64, ReadError> ReadInteger();

private:
    std::expected<QString, ReadError> NextWord();
    void ReadNextPiece();

    std::shared_ptr<QFile> fRest;
    QString fText;
    qsizetype fPos = 0;
    int fLine = 1, fField = 0;
};

// Column `from`, counted from 1, and the `count` - 1 after it; what lies beyond the end of the line is empty.
QString Columns(QStringView line, qsizetype from, qsizetype count);

}  // namespace platform
