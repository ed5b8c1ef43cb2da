#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// XML as instruments write it, read without a tree: their files are large, and some of them are cut or not well-formed.
namespace fieldor {

// The text between the first "<tag>" of the line and the next "<"; empty when there is none.
QStringView GetXmlTagValue(QStringView line, QStringView tag);
bool HasXmlTagValue(QStringView line, QStringView tag);  // it has such a text, and the tag is closed

// The value of an attribute, as it is written; empty when there is none.
QStringView XmlLineAttr(QStringView line, QStringView name);

// A number or a code: without blanks, with the characters that entities stand for, and with a full stop for a comma
// that doesn't begin the code of a number.
QString XmlName(QStringView written);

struct XmlTag {
    QStringView name;  // "/Point" for the end of a point
    QStringView attributes;
    QStringView text;  // up to the next tag
    bool isEmpty;      // "<Point/>": no end will follow
};
// However they stand in lines. A file that ends before its first element does is remarked upon.
void EachXmlTag(const QByteArray& file, FieldImport& book, const std::function<void(const XmlTag&)>& read);

}  // namespace fieldor
