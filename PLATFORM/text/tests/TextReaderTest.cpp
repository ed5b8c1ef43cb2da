#include "PLATFORM/text/TextReader.h"

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/Tokenizer.h"

using namespace platform;
using namespace Qt::StringLiterals;

TEST(TextReader, ReadsLinesWhateverTheirEnds) {
    TextReader text(u"one\r\ntwo\n\r\nlast"_s);
    QStringList lines;
    while (!text.AtEnd()) lines += text.ReadLine();
    EXPECT_EQ(lines, QStringList({u"one"_s, u"two"_s, {}, u"last"_s}));
}

TEST(TextReader, WrittenTextComesBack) {
    QTemporaryDir folder;
    const QString path = folder.filePath(u"a.txt"_s);
    ASSERT_TRUE(WriteTextFile(path, u"Łąka\nźdźbło\r\n"_s, CodePage::Dos852));
    auto text = TextReader::Open(path, CodePage::Dos852);
    ASSERT_TRUE(text);
    EXPECT_EQ(text->ReadLine(), u"Łąka"_s);
    EXPECT_EQ(text->ReadLine(), u"źdźbło"_s);
    EXPECT_TRUE(text->AtEnd());

    EXPECT_FALSE(WriteTextFile(path, u"α"_s));
    EXPECT_EQ(TextReader::Open(path, CodePage::Dos852)->ReadLine(), u"Łąka"_s) << "the old file stays";
    EXPECT_FALSE(TextReader::Open(folder.filePath(u"none"_s)));

    ASSERT_TRUE(WriteFile(path,
                          "\xEF\xBB\xBF"
                          "12"));
    EXPECT_EQ(TextReader::Open(path)->ReadLine(), u"12"_s) << "a mark is no part of the first point's number";
}

TEST(TextReader, ReadsInPiecesWhatItReadsWhole) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.txt"_s);
    ASSERT_TRUE(WriteTextFile(path, u"Łąka\r\n\r\n"_s.repeated(5000) + QString(40000, u'x') + u"\nno end"_s));
    auto whole = TextReader::Open(path).value(), pieces = TextReader::OpenInPieces(path).value();
    while (!whole.AtEnd()) {
        ASSERT_FALSE(pieces.AtEnd());
        ASSERT_EQ(pieces.ReadLine(), whole.ReadLine());
    }
    EXPECT_TRUE(pieces.AtEnd() && !pieces.HasFailed());
    EXPECT_EQ(pieces.LineNumber(), whole.LineNumber());
}

TEST(TextReader, ReadsFieldsUpToADelimiter) {
    TextReader text(u"_a12_b\r\n3__"_s + QString(300, u'x') + u"_c"_s);
    QStringList fields;
    while (!text.AtEnd()) fields += text.ReadDelimitedField(u"_");
    EXPECT_EQ(fields, QStringList({{}, u"a12"_s, u"b3"_s, {}, QString(255, u'x'), QString(45, u'x'), u"c"_s}));
}

TEST(TextReader, SaysWhichNumberIsWrong) {
    TextReader text(u"101 12.5\t-3\r\n\r\n102 12,5 7"_s);
    EXPECT_EQ(text.ReadInteger(), 101);
    EXPECT_EQ(text.ReadNumber(), 12.5);
    EXPECT_EQ(text.ReadNumber(), -3);
    EXPECT_TRUE(text.AtLineEnd());
    EXPECT_EQ(text.ReadNumber(), 102);
    EXPECT_EQ(text.ReadNumber().error().Message(), u"Linia 3, pole 2: „12,5” nie jest liczbą"_s);
    EXPECT_EQ(text.ReadNumber(), 7);
    EXPECT_EQ(text.ReadNumber().error().line, 3);
}

TEST(TextReader, ColumnsBeyondTheLineAreEmpty) {
    EXPECT_EQ(Columns(u"abcdef", 2, 3), u"bcd"_s);
    EXPECT_EQ(Columns(u"abcdef", 5, 10), u"ef"_s);
    EXPECT_EQ(Columns(u"abcdef", 9, 2), QString());
}

TEST(Tokenizer, CutsAtDelimiters) {
    const struct {
        const char* name;
        QString text, delimiters;
        QStringList tokens;
    } cases[] = {
        {"blanks and a comma are one", u" a  ,b"_s, u" ,"_s, {u"a"_s, u"b"_s}},
        {"empty between commas", u"a,,b"_s, u","_s, {u"a"_s, {}, u"b"_s}},
        {"blanks stay without the blank", u" a b,c"_s, u","_s, {u" a b"_s, u"c"_s}},
        {"comma, then blanks", u"a,  b"_s, u" ,"_s, {u"a"_s, u"b"_s}},
        {"nothing", {}, u","_s, {}},
    };
    for (const auto& c : cases) {
        Tokenizer tokenizer(c.text);
        QStringList tokens;
        while (!tokenizer.AtEnd()) tokens += tokenizer.NextToken(c.delimiters);
        EXPECT_EQ(tokens, c.tokens) << c.name;
    }
}
