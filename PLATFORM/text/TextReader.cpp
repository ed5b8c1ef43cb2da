#include "PLATFORM/text/TextReader.h"

#include <QFile>
#include <QStringConverter>

#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

constexpr qsizetype kLongestField = 255, kPieceSize = 1 << 14;

bool IsBlank(QChar c) { return c == u' ' || c == u'\t' || c == u'\r' || c == u'\n' || c == QChar(0x1A); }

void DropFirst(QString& text, QChar c) {
    if (const qsizetype at = text.indexOf(c); at >= 0) text.remove(at, 1);
}

}  // namespace

QString ReadError::Message() const {
    if (line == 0) return what;
    if (field == 0) return u"Linia %1: %2"_s.arg(line).arg(what);
    return u"Linia %1, pole %2: %3"_s.arg(line).arg(field).arg(what);
}

std::expected<TextReader, ReadError> TextReader::Open(const QString& path, CodePage page) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(ReadError{path + u": "_s + file.errorString()});
    const QByteArray bytes = file.readAll();
    if (file.error() != QFile::NoError) return std::unexpected(ReadError{path + u": "_s + file.errorString()});
    return TextReader(DecodeFile(bytes, page));
}

std::expected<TextReader, ReadError> TextReader::OpenInPieces(const QString& path) {
    TextReader reader{QString()};
    reader.fRest = std::make_shared<QFile>(path);
    if (!reader.fRest->open(QIODevice::ReadOnly) || QStringConverter::encodingForData(reader.fRest->peek(4)))
        return Open(path);
    reader.ReadNextPiece();
    return reader;
}

bool TextReader::HasFailed() const { return fRest && fRest->error() != QFile::NoError; }

// Of whole lines.
void TextReader::ReadNextPiece() {
    if (HasFailed()) return;
    QByteArray bytes = fRest->read(kPieceSize);
    if (!HasFailed()) bytes += fRest->readLine();
    fText = DecodeFile(bytes);
    fPos = 0;
}

QChar TextReader::ReadChar() {
    if (AtEnd()) return {};
    const QChar c = fText[fPos++];
    if (c == u'\n') {
        ++fLine;
        fField = 0;
        if (fRest && AtEnd()) ReadNextPiece();
    }
    return c;
}

QString TextReader::ReadLine() {
    const qsizetype found = fText.indexOf(u'\n', fPos), end = found < 0 ? fText.size() : found;
    QString line = end > fPos ? fText.sliced(fPos, end - fPos) : QString();
    fPos = end;
    ReadChar();
    if (line.endsWith(u'\r')) line.chop(1);
    return line;
}

bool TextReader::AtLineEnd() const { return AtEnd() || PeekChar() == u'\n' || PeekChar() == u'\r'; }

QString TextReader::ReadDelimitedField(QStringView delimiters) {
    QString field;
    while (!AtEnd() && field.size() < kLongestField) {
        const QChar c = ReadChar();
        if (delimiters.contains(c)) break;
        field += c;
    }
    DropFirst(field, u'\n');
    DropFirst(field, u'\r');
    return field;
}

std::expected<QString, ReadError> TextReader::NextWord() {
    while (!AtEnd() && IsBlank(PeekChar())) ReadChar();
    ++fField;
    if (AtEnd()) return std::unexpected(ReadError{u"brak liczby"_s, fLine, fField});
    QString word;
    while (!AtEnd() && !IsBlank(PeekChar())) word += ReadChar();
    return word;
}

std::expected<double, ReadError> TextReader::ReadNumber() {
    const auto word = NextWord();
    if (!word) return std::unexpected(word.error());
    if (const auto number = platform::ReadNumber(*word)) return *number;
    return std::unexpected(ReadError{u"„%1” nie jest liczbą"_s.arg(*word), fLine, fField});
}

std::expected<qint64, ReadError> TextReader::ReadInteger() {
    const auto word = NextWord();
    if (!word) return std::unexpected(word.error());
    if (const auto number = platform::ReadInteger(*word)) return *number;
    return std::unexpected(ReadError{u"„%1” nie jest liczbą całkowitą"_s.arg(*word), fLine, fField});
}

QString Columns(QStringView line, qsizetype from, qsizetype count) {
    return line.sliced(std::min(from - 1, line.size())).left(count).toString();
}

}  // namespace platform
