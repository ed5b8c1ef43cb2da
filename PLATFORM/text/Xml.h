#pragma once
#include <QString>
#include <expected>
#include <list>
#include <utility>
#include <vector>

#include "PLATFORM/text/TextReader.h"

namespace platform {

// An XML element with everything below it. Names are taken to the letter, prefix included ("gml:pos"), and attributes
// keep their order. References to children stay valid while others are added.
struct XmlNode {
    QString name;
    QString text;  // of the element itself, without that of its children
    std::vector<std::pair<QString, QString>> attributes;
    std::list<XmlNode> children;

    QString Attribute(QStringView attribute) const;  // empty when there is none
    XmlNode& SetAttribute(const QString& attribute, const QString& value);

    // The first child of that name; the children of that name; the first element of that name below, depth first.
    const XmlNode* Child(QStringView child) const;
    std::vector<const XmlNode*> Children(QStringView child) const;
    const XmlNode* Find(QStringView element) const;

    XmlNode& Append(const QString& child, const QString& itsText = {});
    XmlNode& TakeOrAppend(const QString& path);  // "a/b/c": goes down, adding what is missing
};

// The document's root element. A file that draws in others is refused.
std::expected<XmlNode, ReadError> LoadXml(const QString& path);
std::expected<XmlNode, ReadError> ParseXml(const QByteArray& bytes);

// UTF-8 without declaration and mark, one element on a line.
QByteArray XmlBytes(const XmlNode& root);
std::expected<void, QString> SaveXml(const XmlNode& root, const QString& path);

}  // namespace platform
