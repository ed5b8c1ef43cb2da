#include "APPS/Morvel/shell/Palette.h"

#include <QEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPainter>
#include <QShortcut>
#include <QTreeWidget>
#include <QVBoxLayout>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "PLATFORM/ui/Commands.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

constexpr int kLongId = Qt::UserRole, kRecentCount = 10;

// No yellow on white, and no deep blue on black.
QColor Legible(QColor hue, const QColor& ink) {
    constexpr int kLeastContrast = 90;
    const bool isOnDark = ink.lightness() > 127;
    const auto contrast = [&] { return isOnDark ? qGray(hue.rgb()) - 40 : 255 - qGray(hue.rgb()); };
    if (contrast() >= kLeastContrast) return hue;
    return isOnDark ? QColor::fromHsl(hue.hslHue(), hue.hslSaturation(), 170) : hue.darker(135);
}

// The kind of its geometry, in its colour.
QIcon SwatchOf(const QString& longId, const QPalette& palette) {
    constexpr int kBlackOrWhite = 7;
    const cad::TCadObjTemplate t = Morvel().Grid().Templates().FindTemplateByLongId(longId);
    const int color = t.CadProperties.Color;
    const bool hasHue = color > 0 && color < 256 && color != kBlackOrWhite;
    QPixmap swatch(32, 32);
    swatch.fill(Qt::transparent);
    QPainter painter(&swatch);
    painter.setRenderHint(QPainter::Antialiasing);
    const QColor ink = palette.color(QPalette::Active, QPalette::Text);
    painter.setPen(QPen(hasHue ? Legible(cad::SwapRedBlue(cad::kAciPalette[color]), ink) : ink, 3));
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
    platform::RunCommand([&] {
        const HostCommand command({});  // only then is it known whose colour numbers the template needs
        Morvel().ExecuteTemplate(Morvel().Templates().FindTemplateByLongId(longId.toString()));
    });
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
    fRecent->setIconSize({16, 16});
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

void Palette::changeEvent(QEvent* event) {
    if (event->type() != QEvent::PaletteChange) return;
    const auto swatch = [this](const QVariant& longId) { return SwatchOf(longId.toString(), palette()); };
    for (QTreeWidgetItemIterator item(fTree, QTreeWidgetItemIterator::NoChildren); *item; ++item)
        (*item)->setIcon(0, swatch((*item)->data(0, kLongId)));
    for (int i = 0; i < fRecent->count(); ++i) fRecent->item(i)->setIcon(swatch(fRecent->item(i)->data(kLongId)));
}

void Palette::AddEntry(QTreeWidgetItem& to, const cad::TTemplateMenuItem& entry) {
    const cad::TCadObjTemplateBase& templates = Morvel().Templates();
    auto* item = new QTreeWidgetItem(&to, {entry.Description});
    item->setSizeHint(0, {0, fontMetrics().height() + 6});
    if (IsCategoryMenuItem(entry)) {
        QFont heading = fTree->font();
        heading.setBold(!item->parent());
        item->setFont(0, heading);
        for (const auto& inner : templates.GetSubMenus(entry)) AddEntry(*item, inner);
        return;
    }
    const cad::TCadObjTemplate& t = templates.GetItem(entry.TemplateIndex);
    item->setData(0, kLongId, t.LongId);
    item->setToolTip(0, t.Code);
    item->setIcon(0, SwatchOf(t.LongId, palette()));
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
    auto* recent = new QListWidgetItem(SwatchOf(t.LongId, palette()), t.Description);
    recent->setData(kLongId, t.LongId);
    fRecent->insertItem(0, recent);
}

}  // namespace morvel
