#include "APPS/Morvel/gml/PlainXmlScanner.h"

#include <QRegularExpression>
#include <algorithm>
#include <array>
#include <charconv>

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

constexpr size_t kLongestList = 200;  // of attributes or namespaces, which are searched one by one

class ByteSet {
public:
    constexpr ByteSet(auto has) {
        for (int byte = 0; byte < 256; ++byte) fHas[byte] = has(byte);
    }
    bool operator()(char byte) const { return fHas[uchar(byte)]; }

private:
    std::array<bool, 256> fHas{};
};

constexpr bool IsIn(int byte, int first, int last) { return byte >= first && byte <= last; }
constexpr bool BeginsName(int c) { return IsIn(c, 'a', 'z') || IsIn(c, 'A', 'Z') || c == '_'; }
constexpr bool IsLiteral(int c) { return IsIn(c, ' ', '~') && c != '<' && c != '&'; }

constexpr ByteSet IsOfName = [](int c) {
    return BeginsName(c) || IsIn(c, '0', '9') || c == '-' || c == '.' || c == ':';
};
constexpr ByteSet IsPlainInText = [](int c) { return (IsLiteral(c) && c != ']') || c == '\n' || c == '\t'; };
constexpr ByteSet IsPlainInValue = [](int c) { return IsLiteral(c) && c != '"' && c != '\''; };

constexpr std::pair<std::string_view, char> kNamedCharacters[] = {
    {"&lt;", '<'}, {"&gt;", '>'}, {"&amp;", '&'}, {"&quot;", '"'}, {"&apos;", '\''}};

// Of the letter or sign there; 0 for a wrong one, and for those beyond U+CFFF, where the exceptions are.
int SizeOfCharacter(const char* at) {
    const auto goesOn = [&](int i) { return IsIn(uchar(at[i]), 0x80, 0xBF); };
    if (IsIn(uchar(*at), ' ', 0x7F) || *at == '\t') return 1;
    if (IsIn(uchar(*at), 0xC2, 0xDF) && goesOn(1)) return 2;
    return IsIn(uchar(*at), 0xE1, 0xEC) && goesOn(1) && goesOn(2) ? 3 : 0;
}

bool IsQualifiedName(std::string_view text) {
    const std::string_view local = text.substr(text.find(':') + 1);
    return !local.empty() && BeginsName(text[0]) && BeginsName(local[0]) && !local.contains(':');
}

// With the byte order mark.
size_t SizeOfDeclaration(std::string_view file) {
    static const QRegularExpression usual(
        uR"(^(\xEF\xBB\xBF)?(<\?xml version=(["'])1\.0\3)"
        R"(( encoding=\3[A-Za-z][\w-]*\3)?( standalone=\3(yes|no)\3)? ?\?>)?)"_s);
    return usual.match(QString::fromLatin1(file.substr(0, 100))).capturedLength();
}

}  // namespace

void PlainXmlScanner::Scan(std::string_view bytes, XmlBlock& block) {
    fBlock = &block;
    fBytes += fAt ? bytes : bytes.substr(SizeOfDeclaration(bytes));
    fAt = fBytes.data();
    fEnd = fAt + fBytes.size();
    for (;;) {
        const char* const begin = fAt;
        const unsigned line = fLine;
        const size_t tokens = block.Tokens.size(), texts = block.Texts.size(), bindings = fBindings.size();
        if (ScanToTagEnd()) continue;
        // Mostly the bytes have ended in the middle of the tag, which is then scanned again with the next ones.
        fLine = line;
        block.Tokens.resize(tokens);
        block.Texts.resize(texts);
        Unbind(bindings);
        fBytes.erase(0, begin - fBytes.data());
        return;
    }
}

bool PlainXmlScanner::EndsWell() {
    fAt = fBytes.data();
    fEnd = fAt + fBytes.size();
    return fHasRoot && fOpen.empty() && SkipBlanksAndComments() && fAt == fEnd;
}

// -------------------------------------------------------------------------------------------------------------- tags

bool PlainXmlScanner::ScanToTagEnd() {
    if (fOpen.empty()) return !fHasRoot && SkipBlanksAndComments() && Skip("<") && ScanStartTag();
    return ScanText() && Skip("<") && (Skip("/") ? ScanEndTag() : ScanStartTag());
}

bool PlainXmlScanner::ScanStartTag() {
    const size_t start = fBlock->Tokens.size();
    const OpenElement element{ScanName(*fExpected, fElementNames), fBindings.size()};
    if (!element.Name) return false;
    fBlock->Add({XmlBlock::Token::kStart, fLine});
    fAttributes.clear();
    while (SkipBlanks() && BeginsName(*fAt))
        if (!ScanAttribute(fAttributes.empty() ? element.Name->FirstAttribute : fAttributes.back()->Next)) return false;
    const bool isEmpty = Skip("/");
    if (!Skip(">")) return false;

    // Only now are the namespaces known that the tag itself declares.
    auto token = fBlock->Tokens.begin() + start;
    if (!(token->Name = Resolve(*element.Name, true))) return false;
    for (Spelling* name : fAttributes)
        if (!name->DeclaresNamespace && !((++token)->Name = Resolve(*name, false))) return false;

    fHasRoot = true;
    fOpen.push_back(element);
    fExpected = &element.Name->Next;
    if (isEmpty) CloseElement();
    return true;
}

bool PlainXmlScanner::ScanAttribute(Spelling*& expected) {
    Spelling* const name = ScanName(expected, fAttributeNames);
    if (!name || fAttributes.size() == kLongestList) return false;
    if (std::ranges::find(fAttributes, name->Local, &Spelling::Local) != fAttributes.end()) return false;
    fAttributes.push_back(name);

    const size_t begin = fBlock->Texts.size();
    SkipBlanks();
    if (!Skip("=")) return false;
    SkipBlanks();
    if (!ScanValue()) return false;
    if (!name->DeclaresNamespace) {
        fBlock->Add({XmlBlock::Token::kAttribute});
        return true;
    }
    const bool isBound = Bind(name->Prefix.empty() ? "" : name->Local, std::string_view(fBlock->Texts).substr(begin));
    fBlock->Texts.resize(begin);
    return isBound;
}

bool PlainXmlScanner::ScanEndTag() {
    if (!Skip(fOpen.back().Name->Text)) return false;
    SkipBlanks();
    if (!Skip(">")) return false;
    CloseElement();
    return true;
}

void PlainXmlScanner::CloseElement() {
    fBlock->Add({XmlBlock::Token::kEnd});
    Unbind(fOpen.back().BindingsOutside);
    fOpen.pop_back();
}

// ------------------------------------------------------------------------------------------------------------- texts

bool PlainXmlScanner::ScanText() {
    for (;;) {
        const char* end = fAt;
        unsigned lines = 0;
        for (; IsPlainInText(*end); ++end) lines += *end == '\n';
        fBlock->Texts.append(fAt, end - fAt);
        fAt = end;
        fLine += lines;
        if (*fAt == '<' && fAt[1] != '!') return true;
        if (IsAt("]]>")) return false;
        if (!(*fAt == '<' ? SkipComment() : *fAt == '&' ? ScanReference() : ScanCharacter(fBlock->Texts))) return false;
    }
}

bool PlainXmlScanner::ScanValue() {
    std::string& texts = fBlock->Texts;
    const char quote = *fAt;
    if (!Skip("\"") && !Skip("'")) return false;
    for (;;) {
        const char* end = fAt;
        while (IsPlainInValue(*end)) ++end;
        texts.append(fAt, end - fAt);
        fAt = end;
        if (*fAt == quote) return Skip({&quote, 1});
        if (*fAt == '&') {
            if (!ScanReference()) return false;
        } else {
            if (*fAt == '<' || !ScanCharacter(texts)) return false;
            if (texts.back() == '\n' || texts.back() == '\t') texts.back() = ' ';
        }
    }
}

bool PlainXmlScanner::ScanReference() {
    for (const auto& [name, character] : kNamedCharacters) {
        if (!Skip(name)) continue;
        fBlock->Texts += character;
        return true;
    }
    if (!Skip("&#")) return false;
    const int base = Skip("x") ? 16 : 10;
    ushort code = 0;
    fAt = std::from_chars(fAt, fEnd, code, base).ptr;
    fBlock->Texts += QString(QChar(code)).toStdString();
    return (IsIn(code, ' ', 0xD7FF) || code == '\t' || code == '\n' || code == '\r') && Skip(";");
}

bool PlainXmlScanner::ScanCharacter(std::string& text) {
    if (Skip("\n") || Skip("\r\n")) {
        ++fLine;
        text += '\n';
        return true;
    }
    const int size = SizeOfCharacter(fAt);
    text.append(fAt, size);
    fAt += size;
    return size > 0;
}

bool PlainXmlScanner::SkipComment() {
    if (!Skip("<!--")) return false;
    for (std::string comment; !Skip("--");)
        if (!ScanCharacter(comment)) return false;
    return Skip(">");
}

bool PlainXmlScanner::SkipBlanksAndComments() {
    for (SkipBlanks(); IsAt("<!"); SkipBlanks())
        if (!SkipComment()) return false;
    return true;
}

bool PlainXmlScanner::SkipBlanks() {
    const char* const begin = fAt;
    for (; *fAt == ' ' || *fAt == '\t' || *fAt == '\n' || IsAt("\r\n"); ++fAt) fLine += *fAt == '\n';
    return fAt != begin;
}

// ------------------------------------------------------------------------------------------------------------- names

PlainXmlScanner::Spelling* PlainXmlScanner::ScanName(Spelling*& expected, MapOfTexts<Spelling>& known) {
    if (!expected || !IsAt(expected->Text) || IsOfName(fAt[expected->Text.size()])) {
        const std::string_view text(fAt, std::find_if_not(fAt, fEnd, std::cref(IsOfName)));
        auto found = known.find(text);
        if (found == known.end()) {
            if (!IsQualifiedName(text)) return nullptr;
            found = known.try_emplace(std::string(text)).first;
            found->second = Spelling::Of(found->first);
        }
        expected = &found->second;
    }
    fAt += expected->Text.size();
    return expected;
}

PlainXmlScanner::Spelling PlainXmlScanner::Spelling::Of(std::string_view text) {
    const size_t colon = text.find(':');
    const std::string_view prefix = colon == text.npos ? "" : text.substr(0, colon);
    return {text, prefix, text.substr(colon + 1), text == "xmlns" || prefix == "xmlns"};
}

bool PlainXmlScanner::Bind(std::string_view prefix, std::string_view name) {
    const bool isReserved = prefix.starts_with("xml") || name == "http://www.w3.org/XML/1998/namespace" ||
                            name == "http://www.w3.org/2000/xmlns/";
    if (isReserved || name.empty() || fBindings.size() == kLongestList) return false;
    fBindings.push_back({prefix, std::string(name)});
    ++fScope;
    return true;
}

void PlainXmlScanner::Unbind(size_t kept) {
    if (kept == fBindings.size()) return;
    fBindings.resize(kept);
    ++fScope;
}

// Null for a prefix that nobody has declared.
const XmlName* PlainXmlScanner::Resolve(Spelling& name, bool isElement) {
    if (name.Scope == fScope) return name.Name;
    const auto binding = std::ranges::find(fBindings.rbegin(), fBindings.rend(), name.Prefix, &Binding::Prefix);
    std::string expanded(name.Local);
    if (!name.Prefix.empty()) {
        if (binding == fBindings.rend()) return nullptr;
        expanded.append(1, XmlNames::kSeparator).append(name.Prefix);
    }
    if (binding != fBindings.rend() && (isElement || !name.Prefix.empty()))
        expanded.insert(0, binding->Namespace + XmlNames::kSeparator);
    name.Scope = fScope;
    return name.Name = fNames.Of(expanded);
}

}  // namespace morvel::gml
