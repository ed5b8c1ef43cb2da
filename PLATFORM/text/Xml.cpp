#include "PLATFORM/text/Xml.h"

#include <QFile>
#include <QXmlStreamReader>

#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// No real file comes near; without a limit a made-up one could exhaust the stack.
constexpr size_t kDeepest = 1000;

// The reader compares each attribute of an element with all the others, so that a made-up one keeps it busy for
// minutes.
constexpr int kMostAttributes = 1000;

// Where an element has too many; -1: none has.
qsizetype OverlongElement(const QByteArray& bytes) {
    int attributes = 0;
    char quote = 0;
    bool inTag = false;
    for (qsizetype i = 0; i < bytes.size(); ++i) {
        const char c = bytes[i];
        if (c == '<') {  // which no value may hold
            inTag = true;
            attributes = quote = 0;
        } else if (quote) {
            if (c == quote) quote = 0;
        } else if (c == '>' || c == '!') {
            inTag = false;
        } else if (inTag && (c == '"' || c == '\'')) {
            quote = c;
            if (++attributes > kMostAttributes) return i;
        }
    }
    return -1;
}

XmlNode ReadRoot(QXmlStreamReader& xml) {
    XmlNode root;
    std::vector<XmlNode*> open;
    while (!xml.atEnd()) {
        switch (xml.readNext()) {
            case QXmlStreamReader::StartElement: {
                XmlNode& node = open.empty() ? root : open.back()->children.emplace_back();
                node.name = xml.qualifiedName().toString();
                for (const auto& attribute : xml.attributes())
                    node.attributes.emplace_back(attribute.qualifiedName().toString(), attribute.value().toString());
                open.push_back(&node);
                if (open.size() > kDeepest) xml.raiseError(u"za wiele poziomów elementów"_s);
                break;
            }
            case QXmlStreamReader::EndElement:
                open.pop_back();
                break;
            case QXmlStreamReader::Characters:
                if (!open.empty() && !xml.isWhitespace()) open.back()->text += xml.text();
                break;
            case QXmlStreamReader::DTD:
                // Qt would leave such an entity out without a word.
                for (const auto& entity : xml.entityDeclarations())
                    if (!entity.systemId().isEmpty()) xml.raiseError(u"plik odwołuje się do innego pliku"_s);
                break;
            default:
                break;
        }
    }
    return root;
}

void Indent(QByteArray& bytes, int depth) { bytes += "\n" + QByteArray(2 * depth, ' '); }

void Write(const XmlNode& node, int depth, QByteArray& bytes) {
    bytes += '<' + node.name.toUtf8();
    for (const auto& [name, value] : node.attributes) {
        QString escaped = value.toHtmlEscaped();
        escaped.replace(u'\n', u"&#10;"_s).replace(u'\r', u"&#13;"_s).replace(u'\t', u"&#9;"_s);
        bytes += ' ' + name.toUtf8() + "=\"" + escaped.toUtf8() + '"';
    }
    if (node.text.isEmpty() && node.children.empty()) {
        bytes += "/>";
        return;
    }
    bytes +=
        '>' + QString(node.text).replace(u'&', u"&amp;"_s).replace(u'<', u"&lt;"_s).replace(u'>', u"&gt;"_s).toUtf8();
    for (const XmlNode& child : node.children) {
        Indent(bytes, depth + 1);
        Write(child, depth + 1, bytes);
    }
    if (!node.children.empty()) Indent(bytes, depth);
    bytes += "</" + node.name.toUtf8() + '>';
}

}  // namespace

QString XmlNode::Attribute(QStringView attribute) const {
    for (const auto& [its, value] : attributes)
        if (its == attribute) return value;
    return {};
}

XmlNode& XmlNode::SetAttribute(const QString& attribute, const QString& value) {
    for (auto& [its, old] : attributes) {
        if (its != attribute) continue;
        old = value;
        return *this;
    }
    attributes.emplace_back(attribute, value);
    return *this;
}

const XmlNode* XmlNode::Child(QStringView child) const {
    for (const XmlNode& node : children)
        if (node.name == child) return &node;
    return nullptr;
}

std::vector<const XmlNode*> XmlNode::Children(QStringView child) const {
    std::vector<const XmlNode*> found;
    for (const XmlNode& node : children)
        if (node.name == child) found.push_back(&node);
    return found;
}

const XmlNode* XmlNode::Find(QStringView element) const {
    for (const XmlNode& node : children) {
        if (node.name == element) return &node;
        if (const XmlNode* below = node.Find(element)) return below;
    }
    return nullptr;
}

XmlNode& XmlNode::Append(const QString& child, const QString& itsText) {
    return children.emplace_back(XmlNode{child, itsText, {}, {}});
}

XmlNode& XmlNode::TakeOrAppend(const QString& path) {
    XmlNode* node = this;
    for (const QString& step : path.split(u'/', Qt::SkipEmptyParts)) {
        const XmlNode* there = node->Child(step);
        node = there ? const_cast<XmlNode*>(there) : &node->Append(step);
    }
    return *node;
}

std::expected<XmlNode, ReadError> ParseXml(const QByteArray& bytes) {
    if (const qsizetype at = OverlongElement(bytes); at >= 0)
        return std::unexpected(ReadError{u"element ma za wiele atrybutów"_s, int(bytes.first(at).count('\n')) + 1});
    QXmlStreamReader xml(bytes);
    // Prefixes are plain text here: instruments write files that never declare them.
    xml.setNamespaceProcessing(false);
    XmlNode root = ReadRoot(xml);
    if (xml.hasError()) return std::unexpected(ReadError{xml.errorString(), int(xml.lineNumber())});
    return root;
}

std::expected<XmlNode, ReadError> LoadXml(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(ReadError{path + u": "_s + file.errorString()});
    return ParseXml(file.readAll());
}

QByteArray XmlBytes(const XmlNode& root) {
    QByteArray bytes;
    Write(root, 0, bytes);
    return bytes + '\n';
}

std::expected<void, QString> SaveXml(const XmlNode& root, const QString& path) {
    return WriteFile(path, XmlBytes(root));
}

}  // namespace platform
