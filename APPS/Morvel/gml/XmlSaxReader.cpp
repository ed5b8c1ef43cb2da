/*
 * Hands a tokenized file to its caller element by element, while a second thread fills the block
 * after the current one. NextChild walks the tokens of fBlock and has TakeBlock swap in fAhead
 * when they run out; ReadText and GoToEndElement are loops over NextChild. From ParseAhead until
 * fParsing.get() returns, fAhead belongs to the task.
 */
#include "APPS/Morvel/gml/XmlSaxReader.h"

#include <QStringDecoder>

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

using Token = XmlBlock::Token;

constexpr int kDeepest = 100;  // its readers are recursive

}  // namespace

TXmlSaxReader::TXmlSaxReader(const QString& aPath) : fTokenizer(aPath) { ParseAhead(); }

void TXmlSaxReader::ParseAhead() {
    fParsing = std::async(std::launch::async, [this] {
        fTokenizer.ReadNext(fAhead);
        fAhead.Decode();
    });
}

bool TXmlSaxReader::TakeBlock() {
    // Damage is thrown only now, when the tokens before it have been handed out.
    if (fBlock.Damage) throw *fBlock.Damage;
    if (fBlock.IsLast) return false;
    // Waits for the task and rethrows what it threw; without this the swap would race with it.
    fParsing.get();
    std::swap(fBlock, fAhead);
    if (!fBlock.IsLast) ParseAhead();
    fNextToken = 0;
    return true;
}

void TXmlSaxReader::DecodedBlock::Decode() {
    QStringDecoder utf8(QStringDecoder::Utf8, QStringDecoder::Flag::ConvertInitialBom);
    AllTexts.resize(utf8.requiredSpace(Texts.size()));
    utf8.appendToBuffer(AllTexts.data(), Texts);
    TextOfToken.resize(Tokens.size());
    for (const QChar* next = AllTexts.constData(); QStringView & text : TextOfToken) {
        // The view ends at the token's zero, so the next text begins one behind it.
        text = QStringView(next);
        next = text.end() + 1;
    }
}

bool TXmlSaxReader::NextChild() {
    fAttributes.clear();
    fTextBefore = {};
    while (fNextToken == fBlock.Tokens.size())
        if (!TakeBlock()) return false;
    fTextBefore = fBlock.TextOfToken[fNextToken];
    const Token& tag = fBlock.Tokens[fNextToken++];
    if (tag.Is == Token::kEnd) {
        --fDepth;
        return false;
    }
    fName = tag.Name;
    fLine = tag.Line;
    if (++fDepth > kDeepest) Refuse(u"zbyt głębokie zagnieżdżenie"_s);
    for (; fNextToken < fBlock.Tokens.size() && fBlock.Tokens[fNextToken].Is == Token::kAttribute; ++fNextToken)
        fAttributes.push_back({fBlock.Tokens[fNextToken].Name, fBlock.TextOfToken[fNextToken].trimmed()});
    return true;
}

QString TXmlSaxReader::ReadText() {
    QString text;
    while (NextChild()) {
        // Must come before GoToEndElement, which overwrites fTextBefore. For the text a, a child
        // that holds x, and the text c, the result is "ac".
        text += fTextBefore;
        GoToEndElement();
    }
    return text.isEmpty() ? fTextBefore.toString() : text.append(fTextBefore);
}

void TXmlSaxReader::GoToEndElement() {
    while (NextChild()) GoToEndElement();
}

void TXmlSaxReader::Refuse(const QString& reason) const { throw Damaged{fLine, reason}; }

QStringView TXmlSaxReader::GetAttributeValue(QStringView localName) const {
    for (const Attribute& attribute : fAttributes)
        if (QStringView(attribute.Name->Local) == localName) return attribute.Value;
    return {};
}

}  // namespace morvel::gml
