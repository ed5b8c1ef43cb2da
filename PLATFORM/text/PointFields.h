#pragma once
#include <list>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "PLATFORM/text/Measure.h"

namespace platform {

// What parts the fields of a line.
struct FieldMark {
    enum Kind {
        Text,
        Blanks,    // any run of blanks and tabs
        Anything,  // a blank, a tab, or a letter of the text with blanks around it
    } kind = Text;
    std::string_view text = {};
    bool joined = false;  // several in a row count as one
};

struct PointField {
    std::string_view text = {};  // without the blanks and quotes around it
    bool quoted = false;
    std::size_t begin = 0, end = 0;  // in the line; the end is 0 for an empty one that was put in
    std::optional<Measure> number = {};
};

// The fields of a line. They stand in it as far as they can.
class PointFields : public std::vector<PointField> {
public:
    void Cut(std::string_view line, const FieldMark& mark);

private:
    void Add(std::string_view line, std::size_t begin, std::size_t end);
    void CutAtBlanks(std::string_view line);
    void CutAtAnything(std::string_view line, std::string_view marks);

    std::list<std::string> fUnquoted;
};

std::string_view Trimmed(std::string_view text);  // without blanks and tabs around it

}  // namespace platform
