#include "APPS/Morvel/gml/Identity.h"

#include <cmath>

#include "COMMON/CAD/geometry/Angles.h"
#include "COMMON/CAD/objects/Identifiers.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

const QString kUrn = u"urn:pzgik:id:"_s;

// FNV-1a: it stands in drawings, so it must be the same in every run.
class Hash {
public:
    Hash& Add(qint64 number) {
        for (int i = 0; i < 64; i += 8) fValue = (fValue ^ quint8(number >> i)) * 16777619u;
        return *this;
    }
    // To a thousandth, with the step where round numbers, which a host may give back a little off, don't lie.
    Hash& AddRoughly(double value) { return Add(std::llround(value * 1000 + 0.1234567)); }
    Hash& AddAngle(double angle) { return AddRoughly(cad::NormalizeAngle(angle + 1)); }
    Hash& AddPoint(const TCadPoint3D& p) { return AddRoughly(p.X).AddRoughly(p.Y); }
    quint32 Value() const { return fValue; }

private:
    quint32 fValue = 2166136261u;
};

}  // namespace

QString UrnOf(const QString& attributes) {
    const QString localId = misc::GetXDataValueAnyPrefix(attributes, u"lokalnyId"_s);
    if (localId.isEmpty()) return {};
    return kUrn + misc::GetXDataValueAnyPrefix(attributes, u"przestrzenNazw"_s) + u':' + localId;
}

QString IdentifierItem(const QString& attributes) {
    const QString identifier = cad::MakeIdentifierFromAttributes(attributes);
    return identifier.isEmpty() ? QString() : u"gml:identifier(codeSpace=\"http://iip.gov.pl\")="_s + kUrn + identifier;
}

QString FingerprintOf(const Entity& object, const std::vector<Text>& labels) {
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&object);
    const TCadPoint3D place = cad::GetEntityReferencePoint(object).value_or(TCadPoint3D());
    quint32 sum = Hash().AddPoint(place).AddAngle(symbol ? symbol->Get_Rotation() : 0).Value();
    for (const Text& label : labels) {
        Hash hash;
        hash.AddPoint(label->Get_InsertionPoint())
            .AddPoint(label->GetDestinationPoint())
            .AddAngle(label->Get_Rotation());
        for (const QChar c : label->Get_TextString()) hash.Add(c.unicode());
        if (!label->Get_TextString().isEmpty()) sum += hash.Add(label->Get_Alignment()).Value();
    }
    return QString::number(sum, 36);
}

}  // namespace morvel::gml
