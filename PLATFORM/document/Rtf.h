#pragma once
#include <QByteArray>
#include <expected>

#include "PLATFORM/document/Page.h"
#include "PLATFORM/document/TextBlocks.h"

namespace platform {

struct RtfText {
    PageSetup page;
    std::vector<TextBlock> body, header, footer;
    QString subject = {};  // a property of the file, which nobody sees in the text
};

QByteArray WriteRtf(const RtfText& text);

// Reads what other programs write too; what it has no form for (nested tables, footnotes) comes as plain paragraphs.
// A text that breaks off is an error.
std::expected<RtfText, QString> ReadRtf(const QByteArray& rtf);

}  // namespace platform
