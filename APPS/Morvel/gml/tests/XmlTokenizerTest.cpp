#include "APPS/Morvel/gml/XmlTokenizer.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

using namespace morvel::gml;
using Way = XmlTokenizer::Way;

namespace {

const QByteArray kPlain =
    "\xEF\xBB\xBF<?xml version='1.0' encoding='UTF-8'?>\n<!-- ż -->\r\n"
    "<a p:b=\"'&lt;\r\n\t&#10;\" c = 'ś' xmlns:p='u' xmlns='v'>\n"
    "<p:b xmlns:p='w'>]]&#x17C;<!--<-->„\r\n</p:b ><p:b\nc=''/><bb/></a>\n";

QString TextOf(const XmlBlock& block) {
    QString text;
    const char* own = block.Texts.c_str();
    for (const auto& [kind, line, name] : block.Tokens) {
        text += QString("%1 %2 '%3' ").arg(kind).arg(line).arg(own);
        if (name) text += name->Namespace + ' ' + name->Qualified;
        text += '\n';
        own += std::strlen(own) + 1;
    }
    return block.Damage ? text + QString::number(block.Damage->Line) + block.Damage->Reason : text;
}

class XmlTokens : public testing::Test {
protected:
    std::string Read(const QByteArray& bytes, Way way) {
        EXPECT_TRUE(platform::WriteFile(folder.filePath("in.xml"), bytes));
        XmlTokenizer tokenizer(folder.filePath("in.xml"), way);
        QString text;
        for (XmlBlock block; !block.IsLast; text += TextOf(block)) tokenizer.ReadNext(block);
        return text.toStdString();
    }
    void ExpectAsFromExpat(const QByteArray& bytes) {
        EXPECT_EQ(Read(bytes, Way::kQuickest), Read(bytes, Way::kExpatAlone)) << bytes.toStdString();
    }

    QTemporaryDir folder;
};

TEST_F(XmlTokens, PlainFileNeedsNoExpatWhereverItsChunksEnd) {
    const std::string expected = Read(kPlain, Way::kExpatAlone), bytes = kPlain.toStdString();
    for (size_t cut = bytes.find('\n'); cut < bytes.size(); ++cut) {
        XmlNames names;
        PlainXmlScanner scanner(names);
        XmlBlock block;
        scanner.Scan(bytes.substr(0, cut), block);
        scanner.Scan(bytes.substr(cut), block);
        EXPECT_TRUE(scanner.EndsWell()) << cut;
        EXPECT_EQ(TextOf(block).toStdString(), expected) << cut;
    }
}

TEST_F(XmlTokens, AnyCutOrLostByteIsJudgedAsByExpat) {
    for (qsizetype i = 0; i < kPlain.size(); ++i) {
        ExpectAsFromExpat(kPlain.left(i));
        ExpectAsFromExpat(QByteArray(kPlain).remove(i, 1));
    }
}

TEST_F(XmlTokens, RareAndWrongThingsAreJudgedAsByExpat) {
    const char* const cases[] = {"<![CDATA[<]]>",
                                 "<?note x?>",
                                 "<żuraw/>",
                                 "<b xml:lang='pl'/>",
                                 "<b xmlns=''/>",
                                 "\r<b/>",
                                 "😀&#x1F600;",
                                 "]]>",
                                 "\1",
                                 "&#0;",
                                 "&#xD800;",
                                 "\xEF\xBF\xBF",
                                 "\xED\xA0\x80",
                                 "\xC0\xAF",
                                 "<!-- -- -->",
                                 "<b c='<'/>",
                                 "<b c='' c=''/>",
                                 "<b xmlns:q='u' p:c='' q:c=''/>",
                                 "<b xmlns:q='u'/><q:b/>",
                                 "<b xmlns:xml='u'/>",
                                 "<b xmlns:q='http://www.w3.org/2000/xmlns/'/>",
                                 "<p:b:c/>",
                                 "<p:1/>",
                                 "</a><a>"};
    for (const char* content : cases) ExpectAsFromExpat(QByteArray("<a xmlns:p='u'>1<p:b/>2") + content + "<b/></a>");
}

}  // namespace
