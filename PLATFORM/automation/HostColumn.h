#pragma once
#include "PLATFORM/automation/Automation.h"

namespace platform {

struct HostCall {
    HostValue object;  // none: there is no call
    HostObject::Access access = HostObject::Call;
    const char* member = "";
    HostArray arguments;
};

// The same steps for many objects. The other program gets the calls that it would get one by one, but those of a step
// travel together: the way there and back takes many times as long as most calls.
//
// Nothing here throws. A row whose call is refused has no value from then on, and no further call is made for it.
// Columns that meet have the same length; an argument that is a column gives each row its own value.
//
//     const HostColumn layers = lines["Layer"];
//     const HostColumn moved = copies.Put("Layer", layers).Do("Update");
class HostColumn : public std::vector<std::optional<HostValue>> {
public:
    using vector::vector;

    // In their order. The objects belong to one program.
    static HostColumn Of(std::vector<HostCall> calls);

    // ---- The results
    HostColumn operator[](const char* property) const { return Invoke(HostObject::Get, property); }
    HostColumn operator()(const char* method, const auto&... arguments) const {
        return Invoke(HostObject::Call, method, arguments...);
    }

    // ---- The objects that took it
    HostColumn Put(const char* property, const auto& value) const {
        return Where(Invoke(HostObject::Put, property, value));
    }
    HostColumn Do(const char* method, const auto&... arguments) const { return Where((*this)(method, arguments...)); }

    // ---- Without the other program
    HostColumn Where(const HostColumn& rows) const;    // those in which `rows` has a value
    HostColumn Without(const HostColumn& rows) const;  // the others
    HostColumn Or(const HostColumn& other) const;      // fills the rows that have none
    HostColumn Each(const HostValue& value) const;     // in place of every value
    size_t Count() const;                              // of the values

    // `convert` gets the row's value of this column and of the others. A HostError leaves the row without one.
    HostColumn Map(const auto& convert, const std::same_as<HostColumn> auto&... others) const {
        HostColumn results(size());
        for (size_t row = 0; row < size(); ++row)
            if (at(row) && (others.at(row) && ...))
                Try([&] { results.at(row) = HostValue(convert(*at(row), *others.at(row)...)); });
        return results;
    }
    HostColumn Filter(const std::function<bool(const HostValue&)>& holds) const;

private:
    HostColumn Invoke(HostObject::Access access, const char* member, const auto&... arguments) const {
        std::vector<HostCall> calls(size());
        for (size_t row = 0; row < size(); ++row)
            if (at(row) && (Has(arguments, row) && ...))
                calls[row] = {*at(row), access, member, HostArray{ValueIn(arguments, row)...}};
        return Of(std::move(calls));
    }
    static bool Has(const HostColumn& column, size_t row) { return column.at(row).has_value(); }
    static bool Has(const auto&, size_t) { return true; }
    static HostValue ValueIn(const HostColumn& column, size_t row) { return *column.at(row); }
    static HostValue ValueIn(const auto& value, size_t) { return HostValue(value); }
};

// An object whose program can be given many calls at once.
class HostCallCarrier {
public:
    // Each call is {object, access, member, arguments}; each answer {result}, or {} for a refusal. Throws HostError.
    virtual HostArray Carry(HostArray calls) = 0;

    static HostArray Answer(HostArray calls);  // at the other end

protected:
    ~HostCallCarrier() = default;
};

}  // namespace platform
