#pragma once
#include <QString>
#include <vector>

namespace cad::standin {

struct HostileText {
    const char* name;
    QString text;
};

// What imported files may hold in a text, a name or a path. Pasted raw into one of the hosts' languages, most of these
// draw something or run a command that does not exist: so a test passes each through an operation, and checks that the
// drawing holds nothing but what was asked for (TestHost fails by itself on what it did not understand).
inline const std::vector<HostileText>& HostileTexts() {
    static const std::vector<HostileText> texts = {
        {"quotes", uR"(a "b" 'c' "")"_qs},
        {"backslashes", uR"(C:\new\Plan\\x\)"_qs},
        {"key-ins", u"a;place point;xy=1,2;@evil;null"_qs},
        {"command lines", u"a\r\r_POINT 1,2\r\n\n_EVIL\n"_qs},
        {"blanks", u"a  _POINT 1,2 _EVIL"_qs},
        {"cancel", u"a^C^C_POINT 1,2 \x1b_EVIL\t"_qs},
        {"expression", uR"((command "_POINT" "1,2"))"_qs},
        {"end of a LISP string", uR"(a\")(evil)(command "_POINT" "1,2")(princ ")"_qs},
        {"end of a BASIC string", u"a\" : Evil : MbeSendKeyin \"place point\"\r\nEvil '"_qs},
        {"formats", u"%s %1 {} {4z} <&> ../x"_qs},
        {"Polish letters", u"Zażółć gęślą jaźń ŁĄKA"_qs},
        {"10,000 characters", u"0123456789"_qs.repeated(1000)},
    };
    return texts;
}

}  // namespace cad::standin
