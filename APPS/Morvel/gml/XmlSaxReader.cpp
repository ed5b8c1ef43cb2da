#include "APPS/Morvel/gml/XmlSaxReader.h"

#include <QRegularExpression>
#include <QStringDecoder>

#include "APPS/Morvel/gml/Edition.h"
#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr int kDeepest = 100;  // its readers are recursive

// The parser knows only the encodings of Unicode. Nothing for these, and for one that nobody knows.
std::optional<QString> DecodeCodePage(QFile& file) {
    static const QRegularExpression declared(uR"(^<\?xml[^>]*encoding\s*=\s*["']([^"']+))"_s);
    const QByteArray name = declared.match(QString::fromLatin1(file.peek(200))).captured(1).toLatin1().toLower();
    if (name.isEmpty() || QStringDecoder::encodingForName(name.constData())) return std::nullopt;
    if (name == "windows-1250") return platform::Decode(file.readAll());
    QStringDecoder decoder(name.constData());
    return decoder.isValid() ? std::optional<QString>(decoder(file.readAll())) : std::nullopt;
}

QStringView OurPrefix(QStringView nameSpace, QStringView itsPrefix) {
    const QStringView ours = PrefixOfNamespace(nameSpace);
    return ours.isEmpty() ? itsPrefix : ours;
}

}  // namespace

TXmlSaxReader::TXmlSaxReader(const QString& aPath) : fFile(aPath) {
    if (!fFile.exists()) throw std::runtime_error("XML file should exist: " + aPath.toStdString());
    if (!fFile.open(QIODevice::ReadOnly))
        throw std::runtime_error(QString(aPath + u": "_s + fFile.errorString()).toStdString());
    if (const auto text = DecodeCodePage(fFile))
        fXml.addData(*text);
    else
        fXml.setDevice(&fFile);
}

QXmlStreamReader::TokenType TXmlSaxReader::ReadXml() {
    fPrefix.reset();
    const auto token = fXml.readNext();
    if (token == QXmlStreamReader::Invalid) Refuse(fXml.errorString());
    if (token == QXmlStreamReader::EntityReference ||
        (token == QXmlStreamReader::DTD && !fXml.entityDeclarations().isEmpty()))
        Refuse(u"plik używa encji XML"_s);
    if (token == QXmlStreamReader::EndElement) --fDepth;
    if (token == QXmlStreamReader::StartElement && ++fDepth > kDeepest) Refuse(u"zbyt głębokie zagnieżdżenie"_s);
    return token;
}

bool TXmlSaxReader::NextChild(QString* text) {
    for (;;) {
        const auto token = ReadXml();
        if (token == QXmlStreamReader::StartElement) return true;
        if (token == QXmlStreamReader::EndElement || token == QXmlStreamReader::EndDocument) return false;
        if (token == QXmlStreamReader::Characters && text) *text += fXml.text();
    }
}

QString TXmlSaxReader::ReadText() {
    QString text;
    while (NextChild(&text)) GoToEndElement();
    return text;
}

void TXmlSaxReader::GoToEndElement() {
    for (const int depth = fDepth; fDepth >= depth;) ReadXml();
}

void TXmlSaxReader::Refuse(const QString& reason) const { throw Damaged{std::max(1u, Line()), reason}; }

QStringView TXmlSaxReader::GetPrefix() const {
    if (!fPrefix) fPrefix = OurPrefix(fXml.namespaceUri(), fXml.prefix());
    return *fPrefix;
}

QString TXmlSaxReader::GetQualifiedName(const QXmlStreamAttribute& attribute) {
    QString name = OurPrefix(attribute.namespaceUri(), attribute.prefix()).toString();
    if (!name.isEmpty()) name += u':';
    return name += attribute.name();
}

QString TXmlSaxReader::GetAttributeValue(QStringView localName) const {
    for (const QXmlStreamAttributes all = Attributes(); const QXmlStreamAttribute& attribute : all)
        if (attribute.name() == localName) return attribute.value().trimmed().toString();
    return {};
}

}  // namespace morvel::gml
