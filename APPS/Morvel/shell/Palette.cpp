#include "APPS/Morvel/shell/Palette.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QShortcut>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "APPS/Morvel/base/Workspace.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

constexpr int kLongId = Qt::UserRole, kRecentCount = 10;

// The kind of its geometry, in its colour.
QIcon SwatchOf(const cad::TCadObjTemplate& t, const QColor& ink) {
    constexpr int kBlackOrWhite = 7;
    const int color = t.CadProperties.Color;
    const bool hasHue = color > 0 && color < 256 && color != kBlackOrWhite;
    QPixmap swatch(32, 32);
    swatch.fill(Qt::transparent);
    QPainter painter(&swatch);
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(hasHue ? QColor(cad::SwapRedBlue(cad::kAciPalette[color])) : ink, 3));
    if (t.GeometryType == u"Symbol")
        painter.drawEllipse(9, 9, 14, 14);
    else if (t.GeometryType == u"Shape")
        painter.drawRect(5, 8, 22, 16);
    else if (t.GeometryType == u"Text")
        painter.drawLines(QList<QLine>{QLine(8, 8, 24, 8), QLine(16, 8, 16, 26)});
    else
        painter.drawPolyline(QPolygon({{4, 24}, {13, 10}, {20, 20}, {28, 8}}));
    painter.end();
    return swatch;
}

void Draw(const QVariant& longId) {
    if (!longId.isValid()) return;
    platform::RunCommand(
        [&] { Morvel().ExecuteTemplate(Morvel().Templates().FindTemplateByLongId(longId.toString())); });
}

// Leaves what holds the text in its name or its code, with all above and below it. True when the item stays.
bool Filter(QTreeWidgetItem& item, const QString& text, bool isInMatch) {
    const bool matches = isInMatch || item.text(0).contains(text, Qt::CaseInsensitive) ||
                         item.toolTip(0).startsWith(text, Qt::CaseInsensitive);
    bool stays = matches;
    for (int i = 0; i < item.childCount(); ++i) stays |= Filter(*item.child(i), text, matches);
    item.setHidden(!stays);
    item.setExpanded(!text.isEmpty() || !item.parent());
    return stays;
}

}  // namespace

Palette::Palette() : fSearch(new QLineEdit), fTree(new QTreeWidget), fRecent(new QListWidget) {
    fSearch->setObjectName(u"EditSearch"_s);
    fSearch->setPlaceholderText(u"Szukaj obiektu lub kodu"_s);
    fSearch->setClearButtonEnabled(true);
    fTree->setObjectName(u"Objects"_s);
    fTree->setHeaderHidden(true);
    fTree->setIndentation(14);
    fTree->setExpandsOnDoubleClick(false);
    fRecent->setObjectName(u"Recent"_s);
    fRecent->setMaximumHeight(5 * fontMetrics().height());
    auto* column = new QVBoxLayout(this);
    column->addWidget(fSearch);
    column->addWidget(fTree, 1);
    column->addWidget(new QLabel(u"Ostatnio kreślone:"_s));
    column->addWidget(fRecent);
    setFocusProxy(fSearch);

    const auto choose = [](QTreeWidgetItem* item) {
        if (!item) return;
        item->setExpanded(!item->isExpanded());
        Draw(item->data(0, kLongId));
    };
    connect(fTree, &QTreeWidget::itemClicked, this, choose);
    new QShortcut(
        Qt::Key_Return, fTree, [=, this] { choose(fTree->currentItem()); }, Qt::WidgetShortcut);
    connect(fRecent, &QListWidget::itemClicked, this, [](QListWidgetItem* item) { Draw(item->data(kLongId)); });
    connect(fSearch, &QLineEdit::returnPressed, this, &Palette::DrawFirstFound);
    connect(fSearch, &QLineEdit::textChanged, this, [this](const QString& text) {
        for (int i = 0; i < fTree->topLevelItemCount(); ++i) Filter(*fTree->topLevelItem(i), text, false);
    });
}

void Palette::Fill() {
    fSearch->clear();
    fRecent->clear();
    fTree->clear();
    for (const auto& entry : Morvel().Templates().GetRootMenus()) AddEntry(*fTree->invisibleRootItem(), entry);
    fTree->expandToDepth(0);
}

void Palette::AddEntry(QTreeWidgetItem& to, const cad::TTemplateMenuItem& entry) {
    const cad::TCadObjTemplateBase& templates = Morvel().Templates();
    auto* item = new QTreeWidgetItem(&to, {entry.Description});
    if (IsCategoryMenuItem(entry)) {
        for (const auto& inner : templates.GetSubMenus(entry)) AddEntry(*item, inner);
        return;
    }
    const cad::TCadObjTemplate& t = templates.GetItem(entry.TemplateIndex);
    item->setData(0, kLongId, t.LongId);
    item->setToolTip(0, t.Code);
    item->setIcon(0, SwatchOf(t, palette().color(QPalette::Text)));
}

void Palette::DrawFirstFound() {
    const QTreeWidgetItemIterator first(fTree,
                                        QTreeWidgetItemIterator::NotHidden | QTreeWidgetItemIterator::NoChildren);
    if (*first && !fSearch->text().isEmpty()) Draw((*first)->data(0, kLongId));
}

void Palette::ShowActiveTemplate() {
    const cad::TCadObjTemplate& t = Morvel().ActiveTemplate();
    if (t.LongId.isEmpty()) return;  // made for one command
    for (QTreeWidgetItemIterator item(fTree); *item; ++item)
        if ((*item)->data(0, kLongId) == t.LongId) fTree->setCurrentItem(*item);
    for (int i = fRecent->count() - 1; i >= 0; --i)
        if (i >= kRecentCount || fRecent->item(i)->data(kLongId) == t.LongId) delete fRecent->takeItem(i);
    auto* recent = new QListWidgetItem(SwatchOf(t, palette().color(QPalette::Text)), t.Description);
    recent->setData(kLongId, t.LongId);
    fRecent->insertItem(0, recent);
}

}  // namespace morvel
