#pragma once
#include <QSet>
#include <QStringList>

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Shapes.h"

namespace morvel::gml {

// One run of the writer: its moment, its identifiers, and the text that has not gone to the file yet.
class Session {
public:
    explicit Session(QString srsAttr = {}, int targetSystem = kGmlOwn);

    QString NextGmlId();
    QString NextGmlIdAttribute() { return u"gml:id=\""_qs + NextGmlId() + u'"'; }
    bool Claim(const QString& gmlId);  // false: the file has it already, or it can be no gml:id
    QString NewLocalId(const QString& handle);
    static QString HandleIn(QString localId);  // from which it was made; empty for those of others

    template <class... Pieces>
    void Line(int indent, const Pieces&... pieces) {
        Xml.resize(Xml.size() + indent, u' ');
        (Xml.append(QStringView(pieces)), ...);
        Xml += u'\n';
    }
    // In a qualifier, a gml:id that is empty or taken is replaced by a new one.
    void WriteStructure(QStringView structure, QStringView prefix, int indent);

    const GmlEdition& Edition = GmlEdition::The();
    QString SrsAttr;  // with a blank before it, or empty
    const int TargetSystem;
    const bool GmlLocalHrefHash;
    QString GmlIdPrefix, GmlTimestamp;
    std::vector<QStringView> Prefixes;  // that the file declares; without any, all are written
    QString Xml;
    QStringList Problems;  // of the object in hand

private:
    bool Admits(QStringView name);  // false: a problem
    void WriteElement(const QString& key, QStringView qualifier, QStringView value, QStringView prefix, int indent);
    QString XmlAttributes(QStringView qualifier);
    QString LinkAttributes(QStringView name, QStringView target) const;

    qint64 fFeatureIds = 0, fLocalIds = 0;
    QSet<QString> fIds, fLocalIdsGiven;
};

bool IsXmlName(QStringView name);  // without a prefix
QString XmlText(QStringView text);

// Report lines, with the place of the entity.
void Report(const QString& text, int type, const Entity& entity, const QString& id = {});

}  // namespace morvel::gml
