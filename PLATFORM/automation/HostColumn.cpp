#include "PLATFORM/automation/HostColumn.h"

#include <algorithm>

namespace platform {
namespace {

enum CallField { kObject, kAccess, kMember, kArguments };

HostValue AnswerTo(HostValue& packed) {
    HostArray &call = std::get<HostArray>(packed.v), &arguments = std::get<HostArray>(call.at(kArguments).v), answer;
    const auto access = HostObject::Access(std::clamp<int>(call[kAccess].Int(), 0, HostObject::Call));
    Try([&] { answer.push_back(call[kObject].Object().Invoke(access, call[kMember].Text(), arguments, 0)); });
    return answer;
}

HostArray Send(HostArray calls) {
    const HostValue first = calls.front().Array()[kObject];
    const auto carrier = dynamic_cast<HostCallCarrier*>(&first.Object());
    return carrier ? carrier->Carry(std::move(calls)) : HostCallCarrier::Answer(std::move(calls));
}

}  // namespace

HostArray HostCallCarrier::Answer(HostArray calls) {
    for (HostValue& call : calls) call = AnswerTo(call);
    return calls;
}

HostColumn HostColumn::Of(std::vector<HostCall> calls) {
    std::vector<size_t> rows;
    HostArray packed;
    for (size_t row = 0; row < calls.size(); ++row) {
        auto& [object, access, member, arguments] = calls[row];
        if (!object.IsObject()) continue;
        HostArray call(kArguments + 1);
        call[kObject] = std::move(object);
        call[kAccess] = int(access);
        call[kMember] = member;
        call[kArguments] = std::move(arguments);
        packed.push_back(std::move(call));
        rows.push_back(row);
    }
    HostColumn results(calls.size());
    if (rows.empty()) return results;
    Try([&] {
        const HostArray answers = Send(std::move(packed));
        for (size_t i = 0; i < std::min(rows.size(), answers.size()); ++i)
            if (const HostArray& answer = answers[i].Array(); !answer.empty()) results.at(rows[i]) = answer.front();
    });
    return results;
}

HostColumn HostColumn::Where(const HostColumn& rows) const {
    return Map([](const HostValue& value, const HostValue&) { return value; }, rows);
}

HostColumn HostColumn::Without(const HostColumn& rows) const {
    HostColumn others(size());
    for (size_t row = 0; row < size(); ++row)
        if (!rows.at(row)) others.at(row) = at(row);
    return others;
}

HostColumn HostColumn::Or(const HostColumn& other) const {
    HostColumn both(size());
    for (size_t row = 0; row < size(); ++row) both.at(row) = at(row) ? at(row) : other.at(row);
    return both;
}

HostColumn HostColumn::Each(const HostValue& value) const {
    return Map([&](const HostValue&) { return value; });
}

size_t HostColumn::Count() const { return size() - std::ranges::count(*this, false, &value_type::has_value); }

HostColumn HostColumn::Filter(const std::function<bool(const HostValue&)>& holds) const {
    HostColumn kept(size());
    for (size_t row = 0; row < size(); ++row)
        if (at(row) && TryOr(false, [&] { return holds(*at(row)); })) kept.at(row) = at(row);
    return kept;
}

}  // namespace platform
