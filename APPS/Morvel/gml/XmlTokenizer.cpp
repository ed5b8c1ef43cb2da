/*
 * Reads a file in chunks of 1 MiB and cuts it into blocks of tokens, in two ways that fill the
 * same fBlock. The constructor settles the encoding and whether the plain scanner may begin;
 * ReadNext then calls ScanChunk, or ParseChunk once fParser exists, until a token or the end has
 * come. Expat works through the callbacks set in SetHandlers, which lead to AddStart, Add or
 * Refuse. What joins the two ways is fTokensAhead: it counts the tokens that the scanner gave and
 * Expat must skip.
 */
#include "APPS/Morvel/gml/XmlTokenizer.h"

#include <expat.h>

#include <QRegularExpression>
#include <QStringDecoder>

#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

using Token = XmlBlock::Token;

constexpr int kBytesInChunk = 1 << 20;
constexpr QStringView kUsesEntities = u"plik używa encji XML", kCutOff = u"przedwczesny koniec pliku";

constexpr struct Reason {
    XML_Error Code;
    QStringView Text;
} kReasons[] = {{XML_ERROR_NO_ELEMENTS, kCutOff},
                {XML_ERROR_UNCLOSED_TOKEN, kCutOff},
                {XML_ERROR_PARTIAL_CHAR, kCutOff},
                {XML_ERROR_UNCLOSED_CDATA_SECTION, kCutOff},
                {XML_ERROR_INVALID_TOKEN, u"niedozwolony znak lub znak spoza kodowania pliku"},
                {XML_ERROR_BAD_CHAR_REF, u"odwołanie do niedozwolonego znaku"},
                {XML_ERROR_TAG_MISMATCH, u"znacznik zamykający nie pasuje do otwierającego"},
                {XML_ERROR_DUPLICATE_ATTRIBUTE, u"powtórzony atrybut"},
                {XML_ERROR_JUNK_AFTER_DOC_ELEMENT, u"treść za końcem dokumentu"},
                {XML_ERROR_UNDEFINED_ENTITY, kUsesEntities},
                {XML_ERROR_UNBOUND_PREFIX, u"niezadeklarowany przedrostek przestrzeni nazw"},
                {XML_ERROR_UNKNOWN_ENCODING, u"nieznane kodowanie znaków"},
                {XML_ERROR_INCORRECT_ENCODING, u"kodowanie znaków jest inne niż zadeklarowane"},
                {XML_ERROR_NO_MEMORY, u"brak pamięci"}};

QString ReasonOf(XML_Error code) {
    const auto found = std::ranges::find(kReasons, code, &Reason::Code);
    return found == std::end(kReasons) ? u"nieprawidłowa składnia XML"_s : found->Text.toString();
}

// By its first bytes, else by its declaration; in small letters.
QByteArray EncodingOf(const QByteArray& head) {
    static const QRegularExpression declared(uR"(^<\?xml[^>]*encoding\s*=\s*["']([^"']+))"_s);
    // A byte order mark wins over the declaration. With neither, the result is empty, which the
    // constructor takes for UTF-8.
    if (const auto marked = QStringDecoder::encodingForData(head))
        return QByteArray(QStringDecoder::nameForEncoding(*marked)).toLower();
    return declared.match(QString::fromLatin1(head)).captured(1).toLatin1().toLower();
}

bool IsUtf8(const QByteArray& encoding) {
    return QStringDecoder::encodingForName(encoding.constData()) == QStringDecoder::Utf8;
}

// None for what Expat reads itself, and for what nobody knows.
std::function<QString(QByteArrayView)> DecoderOf(const QByteArray& encoding) {
    if (encoding.isEmpty() || IsUtf8(encoding) || encoding.startsWith("utf-16")) return {};
    if (encoding == "windows-1250") return [](QByteArrayView bytes) { return platform::Decode(bytes); };
    // Shared because std::function needs something that can be copied, and a QStringDecoder
    // cannot. It keeps its state between calls, so a character cut by the end of a chunk is
    // completed by the next.
    const auto decoder = std::make_shared<QStringDecoder>(encoding.constData());
    if (!decoder->isValid()) return {};
    return [decoder](QByteArrayView bytes) -> QString { return decoder->decode(bytes); };
}

}  // namespace

XmlTokenizer::XmlTokenizer(const QString& path, Way way) : fFile(path), fParser(nullptr, XML_ParserFree) {
    if (!fFile.exists()) throw std::runtime_error("XML file should exist: " + path.toStdString());
    if (!fFile.open(QIODevice::ReadOnly))
        throw std::runtime_error(QString(path + u": "_s + fFile.errorString()).toStdString());
    fSize = fFile.size();
    fEncoding = EncodingOf(fFile.peek(200));
    fDecode = DecoderOf(fEncoding);
    const bool isReadAsUtf8 = fDecode || fEncoding.isEmpty() || IsUtf8(fEncoding);
    // The scanner is fed UTF-8 only, and a file that cannot seek must begin with Expat, since
    // ScanChunk may have to go back to the start.
    if (way == Way::kExpatAlone || !isReadAsUtf8 || fFile.isSequential()) StartExpat();
}

void XmlTokenizer::ReadNext(XmlBlock& block) {
    while (fBlock.Tokens.empty() && !fBlock.IsLast) fParser ? ParseChunk() : ScanChunk();
    fBlock.Position = fFile.pos();
    // The swap also brings in the IsLast and Damage of the caller's block, so a block that was the
    // last one must not be handed in again.
    std::swap(block, fBlock);
    // The text behind the last tag belongs to the next one.
    const size_t whole = block.Texts.rfind('\0') + 1;
    fBlock.Tokens.clear();
    // With the texts "ab", zero, "cd", rfind gives 2 and whole is 3: the block keeps "ab" and its
    // zero, and "cd" waits here for the next tag. Without tokens rfind gives npos, and whole
    // becomes 0.
    fBlock.Texts.assign(block.Texts, whole);
    block.Texts.resize(whole);
}

QByteArray XmlTokenizer::ReadChunk() {
    const QByteArray bytes = fFile.read(kBytesInChunk);
    return fDecode ? fDecode(bytes).toUtf8() : bytes;
}

void XmlTokenizer::ScanChunk() {
    const QByteArray bytes = ReadChunk();
    fScanner.Scan(std::string_view(bytes.constData(), bytes.size()), fBlock);
    fTokensAhead += fBlock.Tokens.size();
    fBlock.IsLast = bytes.isEmpty() && fFile.error() == QFile::NoError && fScanner.EndsWell();
    if (fBlock.IsLast || !fBlock.Tokens.empty()) return;
    fFile.seek(0);
    // A fresh decoder, since the old one may hold half a character from where reading stopped.
    fDecode = DecoderOf(fEncoding);
    StartExpat();
}

void XmlTokenizer::StartExpat() {
    // Naming UTF-8 overrides the declaration in the file, which no longer holds once ReadChunk has
    // converted the bytes.
    fParser.reset(XML_ParserCreateNS(fDecode || IsUtf8(fEncoding) ? "UTF-8" : nullptr, XmlNames::kSeparator));
    if (!fParser) throw std::bad_alloc();
    XML_SetReturnNSTriplet(fParser.get(), true);
    SetHandlers();
}

// Without a handler for external entities, Expat fetches nothing.
void XmlTokenizer::SetHandlers() {
    static constexpr auto self = [](void* data) { return static_cast<XmlTokenizer*>(data); };
    const auto refuseEntity = [](void* data, auto...) { self(data)->Refuse(kUsesEntities.toString()); };
    XML_SetUserData(fParser.get(), this);
    XML_SetElementHandler(
        fParser.get(),
        [](void* data, const char* name, const char** attributes) { self(data)->AddStart(name, attributes); },
        [](void* data, const char*) { self(data)->Add({Token::kEnd}); });
    XML_SetCharacterDataHandler(fParser.get(), [](void* data, const char* text, int size) {
        std::string& texts = self(data)->fBlock.Texts;
        size == 1 ? texts.push_back(*text) : void(texts.append(text, size));
    });
    XML_SetEntityDeclHandler(fParser.get(), refuseEntity);
    XML_SetSkippedEntityHandler(fParser.get(), refuseEntity);
}

void XmlTokenizer::ParseChunk() {
    const QByteArray bytes = ReadChunk();
    // A failed read may give no bytes either, and must not pass for the end of the file.
    if (fFile.error() != QFile::NoError) return Refuse(fFile.errorString());
    fBlock.IsLast = bytes.isEmpty();
    if (XML_Parse(fParser.get(), bytes.constData(), bytes.size(), fBlock.IsLast) != XML_STATUS_OK)
        Refuse(ReasonOf(XML_GetErrorCode(fParser.get())));
}

void XmlTokenizer::AddStart(const char* name, const char** attributes) {
    // Comes before the values are appended, as fBlock.Texts still ends with the text before the
    // tag.
    Add({Token::kStart, unsigned(XML_GetCurrentLineNumber(fParser.get())), fNames.Of(name)});
    for (; *attributes; attributes += 2) {
        fBlock.Texts += attributes[1];
        Add({Token::kAttribute, 0, fNames.Of(attributes[0])});
    }
}

void XmlTokenizer::Add(Token token) {
    // If the scanner had given 5 tokens, the first 5 from Expat only count down and lose their
    // text; the sixth is the first to be stored.
    if (fTokensAhead == 0) return fBlock.Add(token);
    --fTokensAhead;
    fBlock.Texts.clear();
}

void XmlTokenizer::Refuse(const QString& reason) {
    // The first reason stays: stopping the parser makes XML_Parse fail as well, and ParseChunk
    // then calls Refuse again.
    if (!fBlock.Damage) fBlock.Damage = {unsigned(XML_GetCurrentLineNumber(fParser.get())), reason};
    fBlock.IsLast = true;
    XML_StopParser(fParser.get(), false);
}

}  // namespace morvel::gml
