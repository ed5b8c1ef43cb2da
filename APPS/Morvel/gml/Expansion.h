#pragma once
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Session.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/Misc/attributes/Gml.h"

namespace morvel::gml {

// Fills the templates of rules. What a register would refuse goes into the session's problems.
class Expander {
public:
    Expander(Session& session, const Entities* entities);  // which may be null

    // A register may have taken in since what was drawn here; its symbols go on telling their numbers.
    QString Expand(const Entity* entity, const misc::TGM_rule& rule, bool isNew, bool isDrawn = false);

private:
    QString ExpandItems(QStringView items, bool isNested);
    QString ExpandItem(const Item& item, bool isNested);
    QString Identifier();
    QString KindOfSuperior(QStringView otherwise);
    std::vector<Item> GivenItems(QStringView name, bool isNested) const;
    QString Filled(const Item& placeholder, QStringView qualifier, QString value, const QString& ifMissing);
    QString Adjusted(const Item& placeholder, QString value);
    QString ResultOfFunction(const QString& call);
    void Check(const Item& placeholder, const QString& value);

    Session& fSession;
    const Entities* const fEntities;
    std::optional<cad::EntityIndex> fIndex;

    // Of the object in hand.
    const Entity* fEntity = nullptr;
    const misc::TGM_rule* fRule = nullptr;
    bool fIsNew = true;
    QString fAttributes, fNetwork;
    std::vector<Item> fItems;
};

// Whether the element with that handle is too far away to belong to the object, which was then copied or pasted from
// elsewhere.
bool IsFarFrom(const Entity& object, const Entities& entities, const QString& handle);

// What the text says that an attribute of the object names. Empty when it is gone, or another object's.
QString TextOfReference(const QString& reference, const Entity& object, const Entities& entities);

// How the file names the object that the drawing names so; nothing when there is none.
using Resolver = std::function<std::optional<QString>(const QString&)>;
// Gives the number of handles that named nothing and were dropped.
int ResolveRelations(QString& s, const Resolver& resolve);
void ResolveHrefs(QString& s, const Resolver& resolve, bool withHash);

// Made from its identifier, so that it is a name in XML; empty when it has none.
QString GmlIdOf(const QString& attributes);
QString ReferenceTo(const QString& attributes, const QString& gmlId);
// For objects that are not being written.
Resolver ResolverOver(const Entities& entities, const QString& base, const Session& session);

}  // namespace morvel::gml
