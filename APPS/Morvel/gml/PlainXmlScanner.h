#pragma once
#include "APPS/Morvel/gml/XmlBlock.h"

namespace morvel::gml {

// Tokens of the XML that programs write, several times as fast as from a whole parser: UTF-8 with ASCII names,
// namespaces, comments, and references to characters. It takes nothing that is not well-formed, but it does not judge:
// at damage and at anything rare (CDATA, a DOCTYPE, a text of megabytes) it just gets no further.
class PlainXmlScanner {
public:
    explicit PlainXmlScanner(XmlNames& names) : fNames(names) {}
    PlainXmlScanner(const PlainXmlScanner&) = delete;

    // Appends the tags that the next bytes complete. When there is none, it is stuck.
    void Scan(std::string_view bytes, XmlBlock& block);
    bool EndsWell();  // asked behind the last byte

private:
    // A name as the file spells it.
    struct Spelling {
        static Spelling Of(std::string_view text);

        std::string_view Text, Prefix, Local;
        bool DeclaresNamespace = false;
        Spelling* Next = nullptr;  // what followed it last time, and most likely will again
        Spelling* FirstAttribute = nullptr;
        const XmlName* Name = nullptr;
        size_t Scope = 0;  // in which it means that name
    };
    struct Binding {
        std::string_view Prefix;
        std::string Namespace;
    };
    struct OpenElement {
        Spelling* Name;
        size_t BindingsOutside;
    };

    // False: not plain, or not whole. Scan() takes back what they have done by then.
    bool ScanToTagEnd();
    bool ScanStartTag();
    bool ScanAttribute(Spelling*& expected);
    bool ScanEndTag();
    void CloseElement();

    bool ScanText();
    bool ScanValue();
    bool ScanReference();
    bool ScanCharacter(std::string& text);
    bool SkipComment();
    bool SkipBlanksAndComments();
    bool SkipBlanks();  // whether there were any
    bool Skip(std::string_view text) {
        if (!IsAt(text)) return false;
        fAt += text.size();
        return true;
    }
    bool IsAt(std::string_view text) const { return std::string_view(fAt, fEnd).starts_with(text); }

    Spelling* ScanName(Spelling*& expected, MapOfTexts<Spelling>& known);
    bool Bind(std::string_view prefix, std::string_view name);
    void Unbind(size_t kept);
    const XmlName* Resolve(Spelling& name, bool isElement);

    XmlNames& fNames;
    XmlBlock* fBlock = nullptr;
    std::string fBytes;  // still to be scanned; their final zero stops every loop
    const char *fAt = nullptr, *fEnd = nullptr;
    unsigned fLine = 1;

    MapOfTexts<Spelling> fElementNames, fAttributeNames;
    Spelling* fFirst = nullptr;
    Spelling** fExpected = &fFirst;
    std::vector<Spelling*> fAttributes;  // of the tag being scanned
    std::vector<OpenElement> fOpen;
    std::vector<Binding> fBindings;
    size_t fScope = 1;  // counts their changes
    bool fHasRoot = false;
};

}  // namespace morvel::gml
