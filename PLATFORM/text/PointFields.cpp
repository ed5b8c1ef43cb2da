#include "PLATFORM/text/PointFields.h"

#include <algorithm>

using std::string_view;

namespace platform {
namespace {

constexpr auto IsBlank = [](char c) { return c == ' ' || c == '\t'; };

std::size_t FindBlank(string_view line, std::size_t at) {
    return std::find_if(line.begin() + at, line.end(), IsBlank) - line.begin();
}

// Behind the quotes that begin at `at`, if any do.
std::size_t AfterQuotes(string_view line, std::size_t at) {
    while (at < line.size() && line[at] == '"') {
        const std::size_t closing = line.find('"', at + 1);
        if (closing == line.npos) break;
        at = closing + 1;
    }
    return at;
}

}  // namespace

string_view Trimmed(string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

// Spreadsheets write ="101" for a text that looks like a number.
void PointFields::Add(string_view line, std::size_t begin, std::size_t end) {
    const string_view text = Trimmed(line.substr(begin, end - begin));
    if (!text.empty()) begin = text.data() - line.data(), end = begin + text.size();
    PointField& field = emplace_back(text, false, begin, end);
    const string_view quoted = text.substr(text.starts_with("=\""));
    if (quoted.size() >= 2 && AfterQuotes(quoted, 0) == quoted.size()) {
        field.quoted = true;
        field.text = quoted.substr(1, quoted.size() - 2);
        if (field.text.contains("\"\"")) {
            std::string& unquoted = fUnquoted.emplace_back(field.text);
            for (std::size_t at = 0; (at = unquoted.find("\"\"", at)) != unquoted.npos;) unquoted.erase(at++, 1);
            field.text = unquoted;
        }
    }
    if (!field.text.empty()) field.number = ReadMeasure(field.text);
}

void PointFields::Cut(string_view line, const FieldMark& mark) {
    clear();
    fUnquoted.clear();
    if (mark.kind == FieldMark::Blanks) return CutAtBlanks(line);
    if (mark.kind == FieldMark::Anything) return CutAtAnything(line, mark.text);
    for (std::size_t at = 0; at <= line.size();) {
        const std::size_t end = std::min(line.find(mark.text, AfterQuotes(line, at)), line.size());
        Add(line, at, end);
        if (mark.joined && back().text.empty() && !back().quoted) pop_back();
        at = end + mark.text.size();
    }
}

void PointFields::CutAtBlanks(string_view line) {
    for (std::size_t at = 0; at < line.size();) {
        if (IsBlank(line[at]) && ++at) continue;
        std::size_t end = AfterQuotes(line, at);
        if (end != FindBlank(line, end)) end = at;  // a quote inside a word
        end = FindBlank(line, end);
        Add(line, std::exchange(at, end), end);
    }
}

// A comma inside a number that stands between other marks is its decimal one.
void PointFields::CutAtAnything(string_view line, string_view marks) {
    for (std::size_t at = 0; (at = line.find_first_not_of(' ', at)) != line.npos;) {
        std::size_t end = std::min(line.find_first_of(" \t:;|", at), line.size());
        const auto number = at > 0 && line[at - 1] == ',' ? std::nullopt : ReadMeasure(line.substr(at, end - at));
        if (!number || number->mark != ',' || number->decimals == 0) end = std::min(line.find_first_of(marks, at), end);
        Add(line, at, end);
        at = std::min(line.find_first_not_of(' ', end), line.size());
        if (at < line.size() && (line[at] == '\t' || marks.contains(line[at]))) ++at;
    }
}

}  // namespace platform
