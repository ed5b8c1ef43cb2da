#include "APPS/Morvel/base/UserCommands.h"

#include <map>

#include "APPS/Morvel/base/Workspace.h"
#include "COMMON/Misc/text/InvariantNumbers.h"

namespace morvel {
namespace {

auto& Keywords() {
    static std::map<QString, UserKeyword> keywords;
    return keywords;
}

auto& Offer() {
    static std::function<void(QString&)> offer;
    return offer;
}

}  // namespace

cad::TCadObjTemplate UserCall::TemplateOf(int arg) const {
    const QString id = Args.value(arg).trimmed();
    if (id.isEmpty()) return Template;
    const cad::TCadObjTemplate named = Morvel().Templates().FindRelatedTemplateById(Template, id);
    return cad::IsTemplateAssigned(named) ? named : Template;
}

double UserCall::Number(int arg, double ifMissing) const {
    const QString text = Args.value(arg).trimmed();
    return misc::IsFloatText(text) ? misc::StrToFloatInv(text) : ifMissing;
}

UserCommands::UserCommands(std::vector<UserKeyword> rows) {
    for (const UserKeyword& row : rows) Keywords().emplace(row.Keyword.toUpper(), row);
}

const UserKeyword* UserCommands::Find(const QString& keyword) {
    const auto found = Keywords().find(keyword.toUpper());
    return found == Keywords().end() ? nullptr : &found->second;
}

ClosingOffer::ClosingOffer(std::function<void(QString&)> offer) { Offer() = std::move(offer); }

void ClosingOffer::Make(QString& handle) {
    if (Offer()) Offer()(handle);
}

}  // namespace morvel
