#pragma once
#include <QFile>
#include <QXmlStreamReader>
#include <optional>

namespace morvel::gml {

// An XML file, forward only. Nothing that it names is fetched, and one that declares entities is refused.
class TXmlSaxReader {
public:
    struct Damaged {
        unsigned Line;
        QString Reason;
    };

    explicit TXmlSaxReader(const QString& aPath);  // throws std::runtime_error

    // To the next element inside the current one; false at the end of that, or of the file. `text` gets what stood
    // before it. These throw Damaged.
    bool NextChild(QString* text = nullptr);
    QString ReadText();  // to the end of the current element
    void GoToEndElement();
    [[noreturn]] void Refuse(const QString& reason) const;

    // Valid until the reader moves.
    QStringView GetLocalName() const { return fXml.name(); }
    QStringView GetNamespace() const { return fXml.namespaceUri(); }
    QStringView GetPrefix() const;  // ours, where we know the namespace
    QXmlStreamAttributes Attributes() const { return fXml.attributes(); }
    static QString GetQualifiedName(const QXmlStreamAttribute& attribute);
    QString GetAttributeValue(QStringView localName) const;

    unsigned Line() const { return unsigned(fXml.lineNumber()); }
    qint64 Size() const { return fFile.size(); }
    qint64 Position() const { return fXml.characterOffset(); }

private:
    QXmlStreamReader::TokenType ReadXml();

    QFile fFile;
    QXmlStreamReader fXml;
    int fDepth = 0;
    mutable std::optional<QStringView> fPrefix;  // of the current element, once it was asked for
};

}  // namespace morvel::gml
