#pragma once
#include <QTest>

#include "APPS/Fieldor/core/tasks/testing/TaskFixture.h"
#include "APPS/Fieldor/sketch/tools/testing/Hand.h"
#include "APPS/Fieldor/sketch/windows/SketchWindow.h"

namespace fieldor {

// An empty sketch in its window.
struct Szkic : TaskFixture, Hand {
    const QString file = fDir.filePath("mapa.tsp");
    TFSzkic* szkic;

    Szkic() : Hand(nullptr) {
        session.Setup().SzkicFont = {.name = "Arial", .size = 8};
        OpenSketch();
    }
    void OpenSketch() {
        szkic = &driver.Open(new TFSzkic(session, nullptr));
        Paper = szkic->Paper;
    }

    // A plot of 40 by 30 metres with its points and labels.
    void DrawPlot() {
        szkic->Calls().SetSzkic([](SketchCalls& calls) {
            const Punkt corners[] = {
                {"1", 1000, 2000, 101.25}, {"2", 1040, 2000, 101.5}, {"3", 1040, 2030}, {"4", 1000, 2030}};
            calls.Polygon(corners, "A1");
            calls.OpisKierunku(1000, 2000, 1040, 2030, "41.9662", AngleUnit::Gon);
            calls.elipsa(1020, 2015, 0.004, 0.002, Angle::FromGon(30));
            calls.Luk(1000, 2030, 1000, 2000, 1040, 2030, "100.0000");
        });
    }
    void Change() { szkic->ObjectList.Add(std::make_unique<T_Line>(0, 0, kDrawing, 0)); }
    int Selected() { return int(std::ranges::count_if(szkic->ObjectList, &T_Node::Selected)); }

    // As from the keyboard, so that the shortcuts of the menus take part.
    void Key(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
        QApplication::setActiveWindow(szkic);
        Paper->setFocus();
        QTest::keyClick(Paper, key, modifiers);
    }
};

}  // namespace fieldor
