#include "PLATFORM/text/CodePage.h"

#include <gtest/gtest.h>

using namespace platform;
using namespace Qt::StringLiterals;

TEST(CodePage, PolishLettersHaveTheirKnownBytes) {
    const QString letters = u"ąćęłńóśźżĄĆĘŁŃÓŚŹŻ"_s;
    const QByteArray windows = "\xB9\xE6\xEA\xB3\xF1\xF3\x9C\x9F\xBF\xA5\xC6\xCA\xA3\xD1\xD3\x8C\x8F\xAF";
    const QByteArray dos = "\xA5\x86\xA9\x88\xE4\xA2\x98\xAB\xBE\xA4\x8F\xA8\x9D\xE3\xE0\x97\x8D\xBD";
    EXPECT_EQ(Encode(letters, CodePage::Windows1250), windows);
    EXPECT_EQ(Encode(letters, CodePage::Dos852), dos);
    EXPECT_EQ(Decode(windows, CodePage::Windows1250), letters);
    EXPECT_EQ(Decode(dos, CodePage::Dos852), letters);
}

TEST(CodePage, EveryByteComesBack) {
    QByteArray all;
    for (int byte = 0; byte < 256; ++byte) all += char(byte);
    for (const CodePage page : {CodePage::Windows1250, CodePage::Dos852})
        EXPECT_EQ(Encode(Decode(all, page), page), all);
}

TEST(CodePage, ReportsWhatCannotBeWritten) {
    const QString text = u"α = 5 ²α 😀"_s;
    EXPECT_EQ(Encode(text).error(), u"α²😀"_s);
    EXPECT_EQ(EncodeReplacing(text), "? = 5 ?? ?");
}

TEST(CodePage, FilesOfNotesHoldAnyCharacter) {
    EXPECT_EQ(EncodeFile(u"działka"_s), "dzia\xB3ka");
    const QString area = u"działka 500 m²"_s;
    EXPECT_EQ(DecodeFile(EncodeFile(area)), area);
}
