#pragma once
#include <QHash>

#include "COMMON/CAD/templates/ObjTemplate.h"

namespace cad {

// One entry of a palette menu: a template, or a category that has entries of its own.
struct TTemplateMenuItem {
    int TemplateIndex = -1;  // -1 for a category
    QString Description;
    int Color = 0;
    QStringList CategoryPath;  // as TCadObjTemplate::ent

    bool operator==(const TTemplateMenuItem&) const = default;
};
using TTemplateMenuItemArray = std::vector<TTemplateMenuItem>;
inline bool IsCategoryMenuItem(const TTemplateMenuItem& item) { return item.TemplateIndex < 0; }

// The catalogue of templates, in the order in which they were loaded. A search that finds nothing answers an empty
// template. Letter case counts, except where categories are listed.
class TCadObjTemplateBase {
public:
    int Count() const { return int(fItems.size()); }
    auto begin() const { return fItems.begin(); }
    auto end() const { return fItems.end(); }
    const TCadObjTemplate& GetItem(int i) const { return fItems.at(i); }  // throws std::out_of_range
    void Add(const TCadObjTemplate& t);
    void AddItem(const QString& code, const QString& description);
    void SetItem(int i, const TCadObjTemplate& t);
    void Delete(int i);
    void FreeObjectsAndClear() { Assign({}); }

    TCadObjTemplate GetItemByCode(const QString& code) const;
    // "Linear" stands for all kinds but texts and symbols.
    TCadObjTemplate GetItemByCode(const QString& code, const QString& geometryType) const;
    // Best one of the same subcategory, else of the same category, else any.
    TCadObjTemplate FindRelatedTemplateById(const TCadObjTemplate& refTemplate, const QString& id) const;
    // For the label: the next text in the same subcategory.
    TCadObjTemplate FindTextTemplate(const TCadObjTemplate& refTemplate) const;
    TCadObjTemplate FindTemplateByLongId(const QString& longId) const;

    QStringList GetCategories() const;
    QStringList GetSubcategories(const QString& category) const;  // of all categories for an empty name
    QStringList GetAllCodes() const;
    TTemplateMenuItemArray GetRootMenus() const;
    TTemplateMenuItemArray GetSubMenus(const TTemplateMenuItem& menu) const;

    // The first of each code stays; if asked, also those that are drawn differently. True if any went.
    bool RemoveDuplicateCodes(bool onlyIfCadPropertiesEqual = false);
    TCadObjTemplateBase FindDuplicateCodes(const TCadObjTemplate& t, bool checkCadProperties,
                                           bool checkGeometryType) const;

private:
    void Assign(std::vector<TCadObjTemplate> items);
    void Index(int i);

    std::vector<TCadObjTemplate> fItems;
    QHash<QString, std::vector<int>> fByCode;
    QHash<QString, int> fByLongId;  // the first of each
};

}  // namespace cad
