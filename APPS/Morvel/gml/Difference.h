#pragma once
#include "APPS/Morvel/gml/Features.h"
#include "APPS/Morvel/gml/Preparation.h"

namespace morvel::gml {

// What a difference file says: new versions of the objects that changed since its source, their old versions closed,
// and the deleted objects closed for good.
class Difference {
public:
    // `drawing`: all its entities, also those that are not exported. What it has is not deleted, nor is that of which a
    // part is `leftOver`: elements that belong to no object any more.
    Difference(Session& session, const Entities& source, const Entities& drawing,
               const std::vector<EntityRef>& leftOver, const QString& families);

    // Features get what the source has of them when that is not to be written again; changed ones become new versions.
    void Compare(const std::vector<Feature*>& features, FeatureWriter& writer);
    // Tells how many.
    int WriteClosedObjects(const std::function<void()>& afterEach);

private:
    bool IsUnchanged(const Feature& feature, const Feature& old, FeatureWriter& writer);
    bool MakeNewVersion(Feature& feature, Feature& old);
    bool CloseDeleted(Feature& old);
    bool IsLeftInDrawing(const Feature& old) const;  // and reports it
    bool CloseVersion(QString& structure) const;

    Session& fSession;
    const QString fFamilies;
    FeatureWriter fWriter;
    std::vector<Feature> fOld;
    bool fKeepsCentimetres = true;  // the register has rounded what it was given
    QHash<QString, size_t> fByIdentity;
    QSet<QString> fInDrawing;
    const PlacedEntities fLeftOver;
    std::vector<size_t> fSuperseded;
};

}  // namespace morvel::gml
