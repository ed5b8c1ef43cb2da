#include "COMMON/CAD/model/BaseObject.h"

#include "COMMON/CAD/model/KeyIndex.h"

namespace cad {

void CmBaseObject::ChangeKey(Key which, QString& key, const QString& value) {
    const QString before = std::exchange(key, value);
    if (before == value) return;
    for (KeyIndex* index : fIndexes) index->Rekeyed(which, *this, before);
}

void CmBaseObject::InsideChanged() {
    for (KeyIndex* index : fIndexes) index->InsideChanged();
}

// Attribute strings are put together piece by piece, which leaves them with up to twice the room they need.
void CmBaseObject::Set_XDataString(const QString& value) {
    fXDataString = value;
    fXDataString.squeeze();
}

}  // namespace cad
