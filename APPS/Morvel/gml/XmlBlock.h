#pragma once
#include <QString>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace morvel::gml {

struct XmlName {
    QString Namespace, Local;
    QString Prefix;     // ours, where we know the namespace
    QString Qualified;  // with that prefix
};

struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};
template <class Value>
using MapOfTexts = std::unordered_map<std::string, Value, TextHash, std::equal_to<>>;

// The names of one file, each once. They stay where they are.
class XmlNames {
public:
    static constexpr char kSeparator = '\1';  // which XML does not allow

    // Of "name", "namespace name" or "namespace name prefix", parted by kSeparator.
    const XmlName* Of(std::string_view expanded);

private:
    MapOfTexts<XmlName> fNames;
};

struct XmlDamage {
    unsigned Line;
    QString Reason;
};

// A stretch of a file. A start tag and its attributes are never parted.
struct XmlBlock {
    struct Token {
        enum Kind { kStart, kAttribute, kEnd } Is;
        unsigned Line;        // of a start
        const XmlName* Name;  // not of an end
    };
    std::vector<Token> Tokens;
    std::string Texts;  // one for each token, in UTF-8 and ended by a zero: what stood before the tag, or the value
    qint64 Position = 0;
    bool IsLast = false;
    std::optional<XmlDamage> Damage;  // behind the last token

    void Add(Token token) {  // whose text has been appended
        Tokens.push_back(token);
        Texts.push_back('\0');
    }
};

}  // namespace morvel::gml
