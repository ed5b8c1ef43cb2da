#include "COMMON/CAD/templates/TemplateBase.h"

#include <QSet>
#include <algorithm>

namespace cad {
namespace {

// Each name once in any letter case, written as it came first.
class DistinctNames {
public:
    bool Add(const QString& name) {
        if (name.isEmpty() || fKnown.contains(name.toCaseFolded())) return false;
        fKnown.insert(name.toCaseFolded());
        Names.append(name);
        return true;
    }
    QStringList Names;

private:
    QSet<QString> fKnown;
};

enum class Below { No, Itself, Directly, Deeper };

Below CompareCategoryPaths(const QStringList& menu, const QStringList& path) {
    if (path.size() < menu.size() || !std::equal(menu.begin() + std::min<qsizetype>(1, menu.size()), menu.end(),
                                                 path.begin() + std::min<qsizetype>(1, menu.size())))
        return Below::No;
    const auto levels = path.size() - menu.size();
    return levels == 0 ? Below::Itself : levels == 1 ? Below::Directly : Below::Deeper;
}

int MenuColor(const TCadObjTemplate& t, qsizetype level) {
    return level < qsizetype(t.menucolor.size()) ? t.menucolor[level] : 0;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------ the list

void TCadObjTemplateBase::Add(const TCadObjTemplate& t) {
    fItems.push_back(t);
    Index(Count() - 1);
}

void TCadObjTemplateBase::AddItem(const QString& code, const QString& description) {
    Add({.Code = code, .Description = description});
}

void TCadObjTemplateBase::SetItem(int i, const TCadObjTemplate& t) {
    fItems.at(i) = t;
    Assign(std::move(fItems));
}

void TCadObjTemplateBase::Delete(int i) {
    std::ignore = fItems.at(i);  // throws for one that isn't there
    fItems.erase(fItems.begin() + i);
    Assign(std::move(fItems));
}

void TCadObjTemplateBase::Assign(std::vector<TCadObjTemplate> items) {
    fItems = std::move(items);
    fByCode.clear();
    fByLongId.clear();
    for (int i = 0; i < Count(); ++i) Index(i);
}

void TCadObjTemplateBase::Index(int i) {
    fByCode[fItems[i].Code].push_back(i);
    if (!fByLongId.contains(fItems[i].LongId)) fByLongId.insert(fItems[i].LongId, i);
}

// -------------------------------------------------------------------------------------------------------------- search

TCadObjTemplate TCadObjTemplateBase::GetItemByCode(const QString& code) const {
    const auto found = fByCode.constFind(code);
    return found == fByCode.constEnd() ? TCadObjTemplate{} : fItems[found->front()];
}

TCadObjTemplate TCadObjTemplateBase::GetItemByCode(const QString& code, const QString& geometryType) const {
    for (const int i : fByCode.value(code))
        if (fItems[i].GeometryType == geometryType || (geometryType == u"Linear" && IsLinearTemplate(fItems[i])))
            return fItems[i];
    return {};
}

TCadObjTemplate TCadObjTemplateBase::FindRelatedTemplateById(const TCadObjTemplate& refTemplate,
                                                             const QString& id) const {
    const TCadObjTemplate* best = nullptr;
    int bestKinship = -1;
    for (const TCadObjTemplate& t : fItems) {
        if (t.Id != id) continue;
        const bool isSameCategory = t.Category == refTemplate.Category;
        const int kinship = isSameCategory + (isSameCategory && t.Subcategory == refTemplate.Subcategory);
        if (kinship > bestKinship) {
            best = &t;
            bestKinship = kinship;
        }
    }
    return best ? *best : TCadObjTemplate{};
}

TCadObjTemplate TCadObjTemplateBase::FindTextTemplate(const TCadObjTemplate& refTemplate) const {
    const auto own = std::ranges::find(fItems, refTemplate);
    const auto isLabel = [&](const TCadObjTemplate& t) {
        return t.GeometryType == u"Text" && t.Category == refTemplate.Category &&
               t.Subcategory == refTemplate.Subcategory;
    };
    const auto found = std::find_if(own == fItems.end() ? fItems.begin() : own + 1, fItems.end(), isLabel);
    return found == fItems.end() ? TCadObjTemplate{} : *found;
}

TCadObjTemplate TCadObjTemplateBase::FindTemplateByLongId(const QString& longId) const {
    const auto found = fByLongId.constFind(longId);
    return found == fByLongId.constEnd() ? TCadObjTemplate{} : fItems[*found];
}

// --------------------------------------------------------------------------------------------------- lists and palette

QStringList TCadObjTemplateBase::GetCategories() const {
    DistinctNames names;
    for (const TCadObjTemplate& t : fItems) names.Add(t.Category);
    return names.Names;
}

QStringList TCadObjTemplateBase::GetSubcategories(const QString& category) const {
    DistinctNames names;
    for (const TCadObjTemplate& t : fItems)
        if (category.isEmpty() || t.Category == category) names.Add(t.Subcategory);
    return names.Names;
}

QStringList TCadObjTemplateBase::GetAllCodes() const {
    QStringList codes;
    for (const TCadObjTemplate& t : fItems) codes.append(t.Code);
    return codes;
}

TTemplateMenuItemArray TCadObjTemplateBase::GetRootMenus() const {
    TTemplateMenuItemArray menus;
    for (const QString& category : GetCategories())
        menus.push_back({.Description = category, .CategoryPath = {QString(), category}});
    return menus;
}

TTemplateMenuItemArray TCadObjTemplateBase::GetSubMenus(const TTemplateMenuItem& menu) const {
    TTemplateMenuItemArray items;
    DistinctNames categories;
    const qsizetype level = menu.CategoryPath.size();
    for (int i = 0; i < Count(); ++i) {
        const TCadObjTemplate& t = fItems[i];
        const Below below = CompareCategoryPaths(menu.CategoryPath, t.ent);
        if (below == Below::Directly) items.push_back({i, t.Description, MenuColor(t, level), t.ent});
        if (below == Below::Deeper && categories.Add(t.ent[level]))
            items.push_back({-1, t.ent[level], MenuColor(t, level), t.ent.first(level + 1)});
    }
    return items;
}

// ---------------------------------------------------------------------------------------------------------- duplicates

bool TCadObjTemplateBase::RemoveDuplicateCodes(bool onlyIfCadPropertiesEqual) {
    std::vector<TCadObjTemplate> kept;
    for (int i = 0; i < Count(); ++i) {
        const std::vector<int>& sameCode = fByCode[fItems[i].Code];
        const bool isRepeated = std::ranges::any_of(sameCode, [&](int k) {
            return k < i && (!onlyIfCadPropertiesEqual || SameCadProperties(fItems[k], fItems[i]));
        });
        if (!isRepeated) kept.push_back(fItems[i]);
    }
    if (kept.size() == fItems.size()) return false;
    Assign(std::move(kept));
    return true;
}

TCadObjTemplateBase TCadObjTemplateBase::FindDuplicateCodes(const TCadObjTemplate& t, bool checkCadProperties,
                                                            bool checkGeometryType) const {
    TCadObjTemplateBase found;
    for (const int i : fByCode.value(t.Code))
        if ((!checkCadProperties || SameCadProperties(t, fItems[i])) &&
            (!checkGeometryType || t.GeometryType == fItems[i].GeometryType))
            found.Add(fItems[i]);
    return found;
}

}  // namespace cad
