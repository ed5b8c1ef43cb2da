#pragma once
#include <future>

#include "APPS/Morvel/gml/XmlTokenizer.h"

namespace morvel::gml {

// An XML file, forward only. Nothing that it names is fetched, and one that declares entities is refused.
//
// Another thread parses the next block while the caller works on this one.
class TXmlSaxReader {
public:
    using Damaged = XmlDamage;
    struct Attribute {
        const XmlName* Name;
        QStringView Value;  // trimmed
    };

    explicit TXmlSaxReader(const QString& aPath);  // throws std::runtime_error

    // To the next element inside the current one; false at the end of that, or of the file. These throw Damaged.
    bool NextChild();
    QString ReadText();  // to the end of the current element
    void GoToEndElement();
    [[noreturn]] void Refuse(const QString& reason) const;

    // Of the element that began last. The same name is the same object, as long as the reader lives.
    const XmlName& Name() const { return *fName; }
    QStringView GetLocalName() const { return fName->Local; }
    QStringView GetPrefix() const { return fName->Prefix; }
    unsigned Line() const { return fLine; }

    // Valid until the reader moves.
    QStringView TextBefore() const { return fTextBefore; }  // the tag at which it stands
    const std::vector<Attribute>& Attributes() const { return fAttributes; }
    QStringView GetAttributeValue(QStringView localName) const;

    qint64 Size() const { return fTokenizer.Size(); }
    qint64 Position() const { return fBlock.Position; }

private:
    struct DecodedBlock : XmlBlock {
        void Decode();

        QString AllTexts;
        std::vector<QStringView> TextOfToken;
    };

    void ParseAhead();
    bool TakeBlock();  // false at the end of the file

    XmlTokenizer fTokenizer;
    DecodedBlock fBlock, fAhead;
    std::future<void> fParsing;  // of fAhead; waits for its thread before the members above go
    size_t fNextToken = 0;

    const XmlName* fName = nullptr;
    unsigned fLine = 1;
    int fDepth = 0;
    QStringView fTextBefore;
    std::vector<Attribute> fAttributes;
};

}  // namespace morvel::gml
