#pragma once
#include <functional>

#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/ObjTemplate.h"

// The keywords of the templates' user commands, as "$SKARPA(WYPK)". A tool adds its own from its own file:
//
//     const UserCommands kKeywords({{"SCHODY", DrawStairs, StairsOfElement}});
namespace morvel {

struct UserCall {
    QStringList Args;
    cad::TCadObjTemplate Template;  // whose command it is

    // The template whose Id the argument is; `Template` when there is no such argument or template.
    cad::TCadObjTemplate TemplateOf(int arg) const;
    double Number(int arg, double ifMissing) const;
};

// A command that completes an element which is there already: it asks nobody and draws nothing in the host.
struct OnElement {
    const cad::ICadModelEntitiesCollection& Reference;  // all that surrounds the element
    cad::Ref<cad::ICadModelEntity> Source;              // with its attribute string
    // Gets the new entities, each with its look. Given a handle ("Schody"), they become a group of that name.
    cad::ICadModelEntities& Result;
};

struct UserKeyword {
    QString Keyword;  // without "$"
    // Runs in a HostCommand, the template's properties being active.
    std::function<void(const UserCall&)> Draw;
    // May be missing. After a placement it is tried first, and Draw runs only if it makes nothing.
    std::function<void(const UserCall&, const OnElement&)> Complete = {};
};

class UserCommands {
public:
    explicit UserCommands(std::vector<UserKeyword> rows);
    static const UserKeyword* Find(const QString& keyword);  // in any letter case
};

// What a tool does in the course of Workspace::ExecuteTemplate:
//
//     const ClosingOffer kOffer([](QString& handle) { ... });
//
// It is called for a line that was left open though its template wants an area, and changes the handle if another
// element has taken the line's place.
class ClosingOffer {
public:
    explicit ClosingOffer(std::function<void(QString& handle)> offer);
    static void Make(QString& handle);
};

}  // namespace morvel
