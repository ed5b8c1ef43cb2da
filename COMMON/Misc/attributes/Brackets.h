#pragma once
#include <QString>

namespace misc {

// Follows the brackets up to a position that only moves forward.
class Brackets {
public:
    Brackets(QStringView s, QChar separator) : fText(s), fSeparator(separator) {}

    void AdvanceTo(qsizetype pos) {
        for (; fPos < pos; ++fPos) Pass(fText[fPos]);
    }
    int Depth() const { return fDepth; }

    // Inside brackets that are ordinary text, as in "OPIS=dom (KOD=1)", and not a group or a qualifier.
    bool InText() const { return fTextDepth > 0; }

private:
    // A bracket opens a group at the beginning of an item or a value and after another group ("(a=1)|(a=2)"), and a
    // qualifier in a key.
    enum class Place { Key, ValueBegin, GroupEnd, Text };

    void Pass(QChar c) {
        if (c == fSeparator) {
            fPlace = Place::Key;
            fTextDepth = 0;
        } else if (c == u'(') {
            ++fDepth;
            if (fPlace != Place::Text)
                fPlace = Place::Key;
            else if (!InText())
                fTextDepth = fDepth;
        } else if (c == u')' && fDepth > 0) {
            if (!InText()) fPlace = Place::GroupEnd;
            if (fDepth-- == fTextDepth) fTextDepth = 0;
        } else if (fPlace != Place::Key || c == u'=') {
            const bool valueBegins = c == u'|' || (c == u'=' && fPlace != Place::ValueBegin);
            fPlace = fPlace != Place::Text && valueBegins ? Place::ValueBegin : Place::Text;
        }
    }

    QStringView fText;
    QChar fSeparator;
    qsizetype fPos = 0;
    int fDepth = 0, fTextDepth = 0;
    Place fPlace = Place::Key;
};

}  // namespace misc
