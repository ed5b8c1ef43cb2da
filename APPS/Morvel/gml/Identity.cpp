#include "APPS/Morvel/gml/Identity.h"

#include <cmath>

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/objects/Identifiers.h"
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

bool HasDate(QStringView attributes, QStringView name) {
    const QStringView value = FindItemInside(attributes, name).value_or(Item()).Value.trimmed();
    return !value.isEmpty() && value.front().isDigit();  // "inapplicable" is none
}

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

bool HasEnded(QStringView attributes) { return HasDate(attributes, u"koniecObiekt"); }

bool HasVersionEnded(QStringView attributes) {
    return HasDate(attributes, u"koniecWersjaObiekt") || HasDate(attributes, u"koniecWersjiObiektu");
}

bool IsHistory(QStringView attributes) {
    return attributes.contains(u"koniec") && (HasEnded(attributes) || HasVersionEnded(attributes));
}

Fingerprint Fingerprint::Of(const Entity& object, const std::vector<Text>& labels, double textBase, double symbolBase) {
    if (GmlEdition::The().Year != 2015) textBase = symbolBase = 0;
    Hash place, rotation;
    if (const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&object)) {
        place.AddPoint(symbol->Get_InsertionPoint());
        rotation.AddAngle(symbol->Get_Rotation()).AddRoughly(symbolBase);
    }
    quint32 sum = 0;  // in whatever order a host gives them
    for (const Text& label : labels) {
        Hash hash;
        hash.AddPoint(label->Get_InsertionPoint()).AddPoint(label->GetDestinationPoint());
        hash.AddAngle(label->Get_Rotation()).AddRoughly(textBase);
        for (const QChar c : label->Get_TextString()) hash.Add(c.unicode());
        if (!label->Get_TextString().isEmpty()) sum += hash.Add(label->Get_Alignment()).Value();
    }
    return {QString::number(place.Value(), 36), QString::number(rotation.Value(), 36), QString::number(sum, 36)};
}

Fingerprint Fingerprint::In(QStringView attributes) {
    const QStringList parts = ValueOf(attributes, kFingerprintKey).toString().split(u'.');
    return {parts.value(0), parts.value(1), parts.value(2)};
}

}  // namespace morvel::gml
