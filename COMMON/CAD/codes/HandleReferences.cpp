#include "COMMON/CAD/codes/HandleReferences.h"

#include <QSet>
#include <algorithm>

#include "COMMON/Misc/attributes/Brackets.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

namespace cad {
namespace {

constexpr qsizetype kLongestText = 240;
constexpr QStringView kXyz = u"$xyz[";

constexpr std::array<QStringView, 43> kRelationKeys = {u"obiekt",
                                                       u"obiekt2",
                                                       u"obiekt3",
                                                       u"korytarzPrzesylowy",
                                                       u"wlazKomora",
                                                       u"JRG2",
                                                       u"EGiB",
                                                       u"lokalizacjaUzytku",
                                                       u"lokalizacjaKonturu",
                                                       u"lokalizacjaObrebu",
                                                       u"lokalizacjaDzialki1",
                                                       u"lokalizacjaDzialki2",
                                                       u"lokalizacjaArkusza",
                                                       u"JRdlaBudynku",
                                                       u"budynekZElementamiTrwaleZwiazanymi",
                                                       u"budynekZWyodrebnionymBlokiemBudynku",
                                                       u"dzialkaZabudowanaBudynkiem",
                                                       u"JRdlaLokalu",
                                                       u"budynekZWyodrebnionymLokalem",
                                                       u"pomieszczeniePrzynalezne2",
                                                       u"lokalizacjaPomieszczeniaPrzynaleznego",
                                                       u"punktGranicyDzialki",
                                                       u"punktGranicyObrebu",
                                                       u"punktGranicyJednostkiEwidencyjnej",
                                                       u"punktGranicyArkusza",
                                                       u"lokalizacjaDzialki",
                                                       u"dzialkaZabudowana",
                                                       u"budynekZBlokiemBud",
                                                       u"budynekZElementamiZwiazanymi",
                                                       u"budynekZObiektami",
                                                       u"blokZBudynkiem",
                                                       u"operatTechniczny1",
                                                       u"operatTechniczny2",
                                                       u"JRBdlaBudynku",
                                                       u"punktGranicyJednEwid",
                                                       u"dokument2",
                                                       u"podstawaUtworzeniaWersjiObiektu",
                                                       u"podstawaUsunieciaObiektu",
                                                       u"podstawaPrawnaUtworzeniaWersjiObiektu",
                                                       u"podstawaPrawnaUsunieciaObiektu",
                                                       u"obiektPrzedstawiany",
                                                       u"obiektPrzedstawiany1",
                                                       u"dientZurDarstellungVon"};

// References that no key announces, and what ends their handle.
struct Marker {
    QStringView begin, ends;
};
constexpr std::array<Marker, 2> kMarkers = {{{u"href=\"#", u"\""}, {u"$texthandle[", u",]"}}};

bool IsReferenceItem(QStringView name) {
    const QStringView key = name.mid(name.lastIndexOf(u':') + 1);
    return key == u"LINK" || key == u"TEXT" || key == u"->" || key == kOwnHandleKey || IsHandleReferenceKey(key);
}

bool HasMarker(QStringView text) {
    return std::ranges::any_of(kMarkers, [&](const Marker& marker) { return text.contains(marker.begin); });
}

qsizetype FindAnyOf(QStringView characters, QStringView text, qsizetype from) {
    return std::find_first_of(text.begin() + from, text.end(), characters.begin(), characters.end()) - text.begin();
}

struct Span {
    qsizetype begin = 0, end = 0;
};

// Finds the values that hold handles, in one pass from the left.
class References {
public:
    explicit References(QStringView text) : fText(text), fBrackets(text, u';') {}

    std::optional<Span> Next() {
        while (fPos < fText.size()) {
            const auto value = fItemBegins ? ValueOfItem() : ValueOfMarker();
            if (!value) continue;
            fPos = value->end;
            return value;
        }
        return std::nullopt;
    }

private:
    std::optional<Span> ValueOfItem() {
        fItemBegins = false;
        fBrackets.AdvanceTo(fPos);
        if (fBrackets.InText()) return std::nullopt;
        const qsizetype nameEnd = FindAnyOf(u"=;()", fText, fPos);
        if (nameEnd == fText.size() || fText[nameEnd] != u'=' || !IsReferenceItem(fText.mid(fPos, nameEnd - fPos)))
            return std::nullopt;
        const Span value{nameEnd + 1, ItemEnd(nameEnd + 1)};
        // The height of a point may be a text's: "rzednaObiektu=$texthandle[1F,...". The handle stands further inside.
        if (HasMarker(fText.mid(value.begin, value.end - value.begin))) return std::nullopt;
        return value;
    }

    std::optional<Span> ValueOfMarker() {
        const QChar c = fText[fPos];
        if (c == u'h' || c == u'$') {
            for (const Marker& marker : kMarkers) {
                if (!fText.mid(fPos).startsWith(marker.begin)) continue;
                const qsizetype begin = fPos + marker.begin.size(), end = FindAnyOf(marker.ends, fText, begin);
                if (end < fText.size()) return Span{begin, end};
            }
        }
        fItemBegins = c == u';' || c == u'(';
        ++fPos;
        return std::nullopt;
    }

    // The next separator, or the bracket that closes the group around the item.
    qsizetype ItemEnd(qsizetype pos) const {
        for (int depth = 0; pos < fText.size() && fText[pos] != u';'; ++pos) {
            if (fText[pos] == u'(') ++depth;
            if (fText[pos] == u')' && --depth < 0) break;
        }
        return pos;
    }

    QStringView fText;
    misc::Brackets fBrackets;
    qsizetype fPos = 0;
    bool fItemBegins = true;
};

bool IsHandle(const QString& value, HandleForm form) {
    if (form == HandleForm::Any) return true;
    if (form == HandleForm::Hexadecimal) return misc::IsIntOrHexText(value);
    return platform::ReadInteger(value).value_or(-1) != -1;
}

// How much of the text goes into one group. A letter that the hosts' code page lacks takes seven bytes there.
qsizetype SizeOfPiece(QStringView text) {
    qsizetype size = 0;
    for (int bytes = 0; size < text.size(); ++size) {
        bytes += text[size].unicode() < 0x80 || platform::Encode(text.sliced(size, 1)) ? 1 : 7;
        if (bytes > kLongestText) return size - text[size - 1].isHighSurrogate();
    }
    return size;
}

class Groups {
public:
    Groups(HandleForm handles, XyzForm xyz) : fHandles(handles), fXyz(xyz) {}

    void AddText(const QString& text) {
        qsizetype done = 0;
        for (qsizetype mark = text.indexOf(kXyz); fXyz != XyzForm::Text && mark >= 0;
             mark = text.indexOf(kXyz, mark + 1)) {
            const qsizetype begin = mark + kXyz.size(), end = text.indexOf(u']', begin);
            const QStringList numbers = text.mid(begin, end - begin).split(u' ');
            if (end < 0 || numbers.size() % 3 != 0 || !std::ranges::all_of(numbers, misc::IsFloatText)) continue;
            AddPlain(text.mid(done, begin - done));
            AddPoints(numbers);
            done = end;
        }
        AddPlain(text.mid(done));
    }

    void AddHandles(const QString& list) {
        const QStringList handles = list.split(u'|');
        for (qsizetype i = 0; i < handles.size(); ++i) {
            if (i > 0) Add(XDataGroup::Text, u"|"_qs);
            IsHandle(handles[i], fHandles) ? Add(XDataGroup::Handle, handles[i]) : AddPlain(handles[i]);
        }
    }

    std::vector<XDataGroup> Take() { return std::move(fGroups); }

private:
    void Add(int code, const QString& value) { fGroups.push_back({code, value}); }

    void AddPlain(const QString& text) {
        QStringView rest = text;
        for (qsizetype size; (size = SizeOfPiece(rest)) < rest.size(); rest = rest.sliced(size))
            Add(XDataGroup::Text, rest.first(size).toString());
        Add(XDataGroup::Text, rest.toString());
    }

    void AddPoints(const QStringList& numbers) {
        for (qsizetype i = 0; i < numbers.size(); i += 3) {
            if (fXyz == XyzForm::Points) {
                Add(XDataGroup::Position, numbers.mid(i, 3).join(u' '));
                continue;
            }
            Add(XDataGroup::Position, numbers[i]);
            Add(XDataGroup::PositionY, numbers[i + 1]);
            Add(XDataGroup::PositionZ, numbers[i + 2]);
        }
    }

    HandleForm fHandles;
    XyzForm fXyz;
    std::vector<XDataGroup> fGroups;
};

qsizetype CountOf(const QStringList& handles) { return QSet(handles.begin(), handles.end()).size(); }

template <typename NewHandle>
bool Remap(QString& text, NewHandle newHandle) {
    QString result;
    qsizetype done = 0;
    References references(text);
    while (const auto value = references.Next()) {
        QStringList handles = text.mid(value->begin, value->end - value->begin).split(u'|');
        const qsizetype named = CountOf(handles);
        for (QString& handle : handles)
            if (!handle.isEmpty()) handle = newHandle(handle).value_or(handle);
        if (CountOf(handles) < named) handles.removeDuplicates();  // two became one
        result += QStringView(text).mid(done, value->begin - done);
        result += handles.join(u'|');
        done = value->end;
    }
    result += QStringView(text).mid(done);
    return std::exchange(text, result) != result;
}

}  // namespace

QString WithOwnHandle(const QString& attributes, const QString& handle) {
    const bool isNoted = !attributes.startsWith(u"LINK=") || attributes.contains(kOwnHandleKey) || handle.isEmpty();
    return isNoted ? attributes : u"%1;%2=%3"_qs.arg(attributes, kOwnHandleKey, handle);
}

bool IsHandleReferenceKey(QStringView key) {
    static const auto keys = [] {
        std::vector<QStringView> all(kRelationKeys.begin(), kRelationKeys.end());
        all.insert(all.end(), kOwnedReferenceKeys.begin(), kOwnedReferenceKeys.end());
        std::ranges::sort(all);
        return all;
    }();
    return std::ranges::binary_search(keys, key);
}

bool HasHandleReference(QStringView text) { return References(text).Next().has_value(); }

QStringList ReferencedHandles(QStringView text) {
    QStringList handles;
    References references(text);
    while (const auto value = references.Next())
        handles += text.sliced(value->begin, value->end - value->begin).toString().split(u'|', Qt::SkipEmptyParts);
    return handles;
}

std::vector<XDataGroup> SplitXDataHandleRefs(const QString& text, HandleForm handles, XyzForm xyz) {
    if (text.isEmpty()) return {};
    Groups groups(handles, xyz);
    qsizetype done = 0;
    References references(text);
    while (const auto value = references.Next()) {
        if (value->begin == value->end) continue;
        groups.AddText(text.mid(done, value->begin - done));
        groups.AddHandles(text.mid(value->begin, value->end - value->begin));
        done = value->end;
    }
    if (done < text.size()) groups.AddText(text.mid(done));
    return groups.Take();
}

QString JoinXDataHandleRefs(const std::vector<XDataGroup>& groups) {
    QString text;
    for (size_t i = 0; i < groups.size(); ++i) {
        text += groups[i].Value;
        const int code = groups[i].Code, next = i + 1 < groups.size() ? groups[i + 1].Code : XDataGroup::Text;
        const bool endsPoint = code == XDataGroup::Position || code == XDataGroup::PositionZ;
        const bool pointFollows = next == XDataGroup::Position || next == XDataGroup::PositionY;
        if (code == XDataGroup::PositionY || (endsPoint && pointFollows)) text += u' ';
    }
    return text;
}

bool RemapXDataHandles(QString& text, const IHandleStringList& oldHandles, const QStringList& newHandles) {
    return Remap(text, [&](const QString& handle) -> std::optional<QString> {
        const qint64 index = oldHandles.IndexOf(handle);
        return index < 0 || index >= newHandles.size() ? std::nullopt : std::optional(newHandles[index]);
    });
}

bool RemapXDataHandlesByDictionary(QString& text, const IHandleDictionary& dictionary) {
    return Remap(text, [&](const QString& handle) { return dictionary.TryGetValue(handle); });
}

}  // namespace cad
