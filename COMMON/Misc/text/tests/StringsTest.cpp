#include "COMMON/Misc/text/Strings.h"

#include <gtest/gtest.h>

#include "COMMON/Misc/text/Fields.h"

namespace misc {
namespace {

TEST(Strings, AreReplaced) {
    const struct {
        const char *name, *text, *old, *with, *expected;
    } cases[] = {
        {"by nothing", "a.b.c", ".", "", "abc"},
        {"by what holds the old text", "axb", "x", "xx", "axxb"},
        {"what comes together", "aaa", "aa", "a", "a"},
        {"what comes together far back", "((()))x", "()", "", "x"},
        {"once when the text grows", "aab", "ab", "bbaa", "abbaa"},
        {"with case", "aA", "A", "b", "ab"},
        {"an empty text", "ab", "", "x", "ab"},
    };
    for (const auto& c : cases) {
        QString text = c.text;
        ReplaceAll(text, c.old, c.with);
        EXPECT_EQ(text, c.expected) << c.name;
    }
}

TEST(Strings, AreSplit) {
    EXPECT_EQ(PosOutsideParens(u",", u"f(a,b),c"), 6);
    EXPECT_EQ(SplitAtFirst(u"a->b->c"_qs, u"->"_qs), (Halves{u"a"_qs, u"b->c"_qs}));
    EXPECT_EQ(SplitAtLastChar(u"a.b.c"_qs, u'.'), (Halves{u"a.b"_qs, u"c"_qs}));
    EXPECT_EQ(SplitOutsideParens(u"f(a,b),c"_qs, u","_qs), (Halves{u"f(a,b)"_qs, u"c"_qs}));
    EXPECT_EQ(SplitAtFirst(u"abc"_qs, u";"_qs), std::nullopt);

    const struct {
        const char* text;
        Parens parens;
        QStringList expected;
    } cases[] = {
        {"", Parens::Ignored, {}},
        {"a;b;", Parens::Ignored, {"a", "b"}},
        {"a;;b", Parens::Ignored, {"a", "", "b"}},
        {"p(x;y);q", Parens::Ignored, {"p(x", "y)", "q"}},
        {"p(x;y);q;", Parens::KeepTogether, {"p(x;y)", "q"}},
        {"line\r\nbreak;q", Parens::KeepTogether, {"line\r\nbreak", "q"}},
        {"a);b", Parens::KeepTogether, {"a)", "b"}},
    };
    for (const auto& c : cases) EXPECT_EQ(SplitToStringList(c.text, u";"_qs, c.parens), c.expected) << c.text;
}

TEST(Strings, OfACallAreParsed) {
    const struct {
        const char *text, *name;
        QStringList args;
    } cases[] = {
        {R"(fun("a,b", x(1,2), "c"))", "fun", {"a,b", " x(1,2)", " \"c\""}},
        {"f[(1,2),'x']", "f", {"(1,2)", "x"}},
        {"f()", "f", {""}},
        {"fun(a", "fun", {}},
        {"fun(a]", "fun", {}},
        {"PLAIN", "PLAIN", {}},
        {"two words", "", {}},
    };
    for (const auto& c : cases) {
        const FunctionCall call = ParseFunctionCall(c.text);
        EXPECT_EQ(call.Name, c.name) << c.text;
        EXPECT_EQ(call.Args, c.args) << c.text;
    }
    EXPECT_EQ(FindUnmatchedCloseParen(u"a(b)c)d", 0), 5);
    EXPECT_EQ(FindUnmatchedCloseParen(u"a(b)", 0), -1);
}

TEST(Strings, AreChanged) {
    EXPECT_EQ(UpperCasePolish(u"zażółć é1"_qs), u"ZAŻÓŁĆ é1"_qs);
    EXPECT_EQ(PolishToAscii(u"Zażółć gęślą jaźń"_qs), u"Zazolc gesla jazn"_qs);
    EXPECT_EQ(XmlEscape(u"<a b=\"1\">&'"_qs), u"&lt;a b=&quot;1&quot;&gt;&amp;'"_qs);
    EXPECT_EQ(PadStr(u"ab"_qs, -5), u"   ab"_qs);
    EXPECT_EQ(PadStr(u"ab"_qs, 5), u"ab   "_qs);
    EXPECT_EQ(PadStr(u"abcdef"_qs, 3), u"abcdef"_qs);
    for (const auto& [text, stripped] : {std::pair{"\"x\"", "x"}, {"'x'", "x"}, {"\"x'", "\"x'"}, {"\"", "\""}}) {
        QString s = text;
        StripEnclosingQuotes(s);
        EXPECT_EQ(s, stripped);
    }
}

TEST(Strings, CountOn) {
    const std::pair<const char*, const char*> cases[] = {
        {"", "1"},
        {"A9", "A10"},
        {"X", "X2"},
        {"12b3c", "12b4c"},
        {"P007a", "P8a"},
        {"2147483647", "2147483648"},
        {"99999999999", "999999999992"},
    };
    for (const auto& [text, next] : cases) EXPECT_EQ(IncrementNumberInText(text), next) << text;
}

TEST(Fields, AreSplit) {
    const struct {
        const char* line;
        int options;
        QStringList expected;
    } cases[] = {
        {"a  b", 0, {"a", "b"}},
        {"a  b", CountEmptyFields, {"a", "", "b"}},
        {"a  b", KeepBlanks, {"a  b"}},
        {"\"x|y\"|z\t1", 0, {"x|y", "z", "1"}},
        {"\"x|y\"|z", QuotesDontProtect, {"x", "y", "z"}},
        {"1ł2~3", LettersSeparate, {"1", "2", "3"}},
        {"a||", CountEmptyFields, {"a", ""}},
    };
    for (const auto& c : cases) EXPECT_EQ(SplitFields(QString(c.line), c.options), c.expected) << c.line;

    const QString longLine = u"x "_qs.repeated(2000);
    EXPECT_EQ(CountFields(longLine, 0), 1001);
    EXPECT_EQ(GetField(longLine, 0, 1001), u"x"_qs);
    EXPECT_EQ(GetField(longLine, 0, 1002), QString());
    EXPECT_EQ(GetField(u"a b", 0, 2), u"b"_qs);
}

}  // namespace
}  // namespace misc
