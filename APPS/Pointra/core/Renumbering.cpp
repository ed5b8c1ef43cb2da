#include "APPS/Pointra/core/Renumbering.h"

namespace pointra {
namespace {

QString InCase(QString name, Renumbering::Case letters) {
    if (letters == Renumbering::Case::Upper) return name.toUpper();
    if (letters == Renumbering::Case::Lower) return name.toLower();
    for (QChar& c : name) c = c.isUpper() ? c.toLower() : c.toUpper();
    return name;
}

QString WithoutStart(const QString& name, const Renumbering::Cut& cut) {
    if (cut.count && name.size() >= *cut.count) return name.mid(*cut.count);
    return name.mid(std::max<qsizetype>(name.indexOf(cut.mark), 0));
}

QString WithoutEnd(const QString& name, const Renumbering::Cut& cut) {
    if (cut.count && name.size() >= *cut.count) return name.chopped(*cut.count);
    const qsizetype at = cut.mark.isEmpty() ? -1 : name.indexOf(cut.mark);
    return at < 0 ? name : name.left(at + cut.mark.size());
}

}  // namespace

QString Renumbering::Apply(QString name) {
    if (numbering) {
        if (auto& next = numbering->next) name = QString::number(std::exchange(*next, *next + numbering->step));
        name = numbering->prefix + name + numbering->suffix;
    } else if (letters) {
        name = InCase(name, *letters);
    }
    if (start && end && start->count && end->count && name.size() < *start->count + *end->count) return name;
    if (start) name = WithoutStart(name, *start);
    return end ? WithoutEnd(name, *end) : name;
}

}  // namespace pointra
