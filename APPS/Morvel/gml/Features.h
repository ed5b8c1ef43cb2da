#pragma once
#include <QHash>

#include "APPS/Morvel/gml/Expansion.h"
#include "APPS/Morvel/gml/Identity.h"

namespace morvel::gml {

// An object on its way into the file.
struct Feature {
    EntityRef Shape;
    const misc::TGM_rule* Rule = nullptr;  // null: it goes out with the class and the geometry that it was read with

    // Set by FeatureWriter::Identify().
    QString Element, Prefix, Kind;
    QString Structure;  // references still as the drawing has them
    QString Unordered;  // the same before the template put it in order; empty when it didn't
    QString Id;
    QString Identity;                 // by which it is known in the source of a difference file; empty for a new one
    EntityRef Unchanged;              // what the source of a difference file has; null: it is written
    bool IsDrawn = false;             // here, though the source of a difference file has it
    bool HasIdentityOfOther = false;  // for it is a copy

    bool IsOfRegister() const { return !Identity.isEmpty() && !IsDrawn; }
};

// One that an import found no rule of its own edition for.
bool IsKeptAsRead(const Entity& entity);
QString WithoutWorkingKeys(QStringView attributes);
QString IdentityOf(const QString& attributes);
void DropWhatIsOfOriginal(const EntityRef& copy, bool hasRule, const Entities& drawing);  // it goes out as a new object
void RemoveDuplicateVertices(const EntityRef& entity, bool isNew, const QString& id);
void ReportFormerAreas(const Feature& feature);  // of an outline that was changed since

// Objects name each other, so all are identified before the first is written.
class FeatureWriter {
public:
    FeatureWriter(Session& session, const Entities& entities) : fSession(session), fEntities(entities) {}

    void Identify(Feature& feature);
    Feature AsRead(const EntityRef& entity);          // of a source file: it keeps its gml:id without claiming it
    void Register(const Feature& feature);            // again, when it has become a new version
    QString Resolved(const Feature& feature);         // its structure, with the references of the file
    bool Write(Feature& feature, bool withRotation);  // false, and reported, when it can't be

    Expander& Templates() { return fExpander; }
    void ReportProblems(const Entity& entity, const QString& id);

private:
    static void Classify(Feature& feature);
    void MakeNew(Feature& feature);
    void WriteFeatureHead(const Feature& feature, QStringView before);

    Session& fSession;
    const Entities& fEntities;
    Expander fExpander{fSession, &fEntities};
    QSet<QString> fIdentities;
    QHash<QString, QString> fByHandle, fById;  // how the file names them
};

}  // namespace morvel::gml
