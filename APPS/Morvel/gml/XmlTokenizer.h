#pragma once
#include <QFile>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

struct XML_ParserStruct;

namespace morvel::gml {

struct XmlName {
    QString Namespace, Local;
    QString Prefix;     // ours, where we know the namespace
    QString Qualified;  // with that prefix
};

struct XmlDamage {
    unsigned Line;
    QString Reason;
};

// A stretch of a file. A start tag and its attributes are never parted.
struct XmlBlock {
    struct Token {
        enum Kind { kStart, kAttribute, kEnd } Is;
        unsigned Line;        // of a start
        const XmlName* Name;  // not of an end; lives as long as the tokenizer
    };
    std::vector<Token> Tokens;
    std::string Texts;  // one for each token, in UTF-8 and ended by a zero: what stood before the tag, or the value
    qint64 Position = 0;
    bool IsLast = false;
    std::optional<XmlDamage> Damage;  // behind the last token
};

// Expat over a file in any encoding. It shares nothing with the program, so any one thread at a time may use it.
class XmlTokenizer {
public:
    explicit XmlTokenizer(const QString& path);  // throws std::runtime_error
    XmlTokenizer(const XmlTokenizer&) = delete;

    void ReadNext(XmlBlock& block);  // which keeps its room; not after the last one
    qint64 Size() const { return fSize; }

private:
    struct TextHash : std::hash<std::string_view> {
        using is_transparent = void;
    };
    struct KnownName;
    using Entry = std::pair<const std::string, KnownName>;
    struct KnownName {
        XmlName Name;
        Entry* Next = nullptr;  // what followed it last time, and most likely will again
    };

    void SetHandlers();
    void ParseChunk();
    void AddStart(const char* name, const char** attributes);
    void Add(XmlBlock::Token token);
    const XmlName* NameOf(const char* expanded);
    void Refuse(const QString& reason);

    QFile fFile;
    qint64 fSize = 0;
    std::function<QString(QByteArrayView)> fDecode;  // for an encoding that Expat does not know
    std::unique_ptr<XML_ParserStruct, void (*)(XML_ParserStruct*)> fParser;
    std::unordered_map<std::string, KnownName, TextHash, std::equal_to<>> fNames;
    Entry** fExpected = &fFirst;
    Entry* fFirst = nullptr;
    XmlBlock fBlock;  // being filled
};

}  // namespace morvel::gml
