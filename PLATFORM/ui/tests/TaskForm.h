#pragma once
#include <QPushButton>
#include <QTest>
#include <QVBoxLayout>

#include "PLATFORM/ui/BoundChoices.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/Grid.h"
#include "PLATFORM/ui/Look.h"
#include "PLATFORM/ui/MdiFrame.h"

namespace platform {

inline void CreateTaskTables(Database& db) {
    db.Execute(
        "create table MASTER(ID integer primary key autoincrement, N1 text, N2 text, F1 real, Typ1 integer, "
        "Comment text)");
    db.Execute(
        "create table DETAIL(ID integer primary key autoincrement, Master integer, Nr text, F1 real, F2 real, "
        "Typ1 integer)");
}

// A window as the programs have them: a header, rows in a grid, commands and a menu.
class TFTachim : public Form {
    Q_OBJECT
public:
    Table Ms, Dt;
    DataGrid* Grid;
    int calculated = 0;

    explicit TFTachim(Database& db, QWidget* parent = nullptr)
        : Form(parent), Ms(db, "MASTER", this), Dt(db, "DETAIL", this) {
        setObjectName("TFTachim");
        setWindowTitle("Tachimetria");
        Ms.setObjectName("Ms");
        EnterMovesFocus = true;
        for (const char* c : {"ID", "N1", "N2", "F1", "Typ1", "Comment"}) Ms.Stored(c);
        for (const char* c : {"ID", "Master", "Nr", "F1", "F2", "Typ1"}) Dt.Stored(c);
        Dt.SetMaster(Ms, "Master");
        Ms.Open();
        Dt.Open();

        auto* column = new QVBoxLayout(this);
        auto* tools = new QHBoxLayout;
        tools->setSpacing(0);
        tools->addWidget(new SpeedButton("SBCalc", "Oblicz", "Oblicz wszystko", [this] { Calculate(); }));
        tools->addWidget(new SpeedButton("SBPrint", "Raport", "Raport"));
        tools->addWidget(new SpeedButton("SBNowy", "Nowy", "Nowe zadanie", [this] { Ms.Append(); }));
        tools->addStretch();
        tools->addWidget(new Navigator(Ms));
        tools->addWidget(ClosingButton(*this));
        column->addLayout(tools);

        AddGroup(*column, "Stanowisko")
            .Row({{"&Numer stanowiska", new BoundEdit(Ms, "N1")}, {"N&awiązanie", new BoundEdit(Ms, "N2")}})
            .Row({{"&Wysokość instrumentu", new BoundEdit(Ms, "F1")}, {"Uwagi", new BoundEdit(Ms, "Comment")}})
            .Wide(new BoundRadioGroup(Ms, "Typ1", "Odległości", {"Pozioma", "Skośna", "Zredukowana"}, 3));

        Grid = new DataGrid(Dt, {{"Nr", "Numer", 12},
                                 {.field = "F1", .title = "Kierunek"},
                                 {.field = "F2", .title = "Odległość"},
                                 {.field = "Typ1", .title = "Rodzaj", .width = 8, .pickList = {"1", "2"}}});
        Grid->setObjectName("Grid");
        Grid->OnDrawCell = [this](GridCell& cell) {
            if (Dt[u"Typ1"].Text() == "2") cell.paper = QColor("#fff2a8");
        };
        auto* menu = new QMenu(this);
        AddItem(
            *menu, "Kasujwiersz1", "&Kasuj wiersz", "Ctrl+Del", [this] { Dt.Delete(); }, RunAnyway);
        Grid->SetMenu(menu);
        column->addWidget(Grid);

        AddItem(AddMenu("&Tachimetria"), "Oblicz1", "&Oblicz wszystko", "Ctrl+O", [this] { Calculate(); });
    }

    void Calculate() {
        ++calculated;
        Ms.PostIfModified();
        Dt.PostIfModified();
    }
};

}  // namespace platform
