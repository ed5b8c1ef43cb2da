#pragma once
#include <QFile>
#include <functional>
#include <memory>

#include "APPS/Morvel/gml/PlainXmlScanner.h"

struct XML_ParserStruct;

namespace morvel::gml {

// A file in any encoding, as tokens. It shares nothing with the program, so any one thread at a time may use it.
//
// Most files are read to their end by PlainXmlScanner. Where that gets stuck, Expat begins the file again, passes over
// the tokens that have been given, and so has the last word on everything rare and on all damage.
class XmlTokenizer {
public:
    enum class Way { kQuickest, kExpatAlone };
    explicit XmlTokenizer(const QString& path, Way way = Way::kQuickest);  // throws std::runtime_error
    XmlTokenizer(const XmlTokenizer&) = delete;

    // Not after the last one. The block keeps its room; its names live as long as the tokenizer.
    void ReadNext(XmlBlock& block);
    qint64 Size() const { return fSize; }

private:
    QByteArray ReadChunk();
    void ScanChunk();
    void StartExpat();
    void SetHandlers();
    void ParseChunk();
    void AddStart(const char* name, const char** attributes);
    void Add(XmlBlock::Token token);
    void Refuse(const QString& reason);

    QFile fFile;
    qint64 fSize = 0;
    QByteArray fEncoding;
    std::function<QString(QByteArrayView)> fDecode;  // for an encoding that Expat does not know
    XmlNames fNames;
    PlainXmlScanner fScanner{fNames};
    size_t fTokensAhead = 0;                                                 // of Expat
    std::unique_ptr<XML_ParserStruct, void (*)(XML_ParserStruct*)> fParser;  // none while the scanner gets on
    XmlBlock fBlock;                                                         // being filled
};

}  // namespace morvel::gml
