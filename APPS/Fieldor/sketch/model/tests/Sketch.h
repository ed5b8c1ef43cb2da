#pragma once
#include <gtest/gtest.h>

#include <QImage>

#include "APPS/Fieldor/sketch/model/SketchDrawing.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

namespace fieldor {

// An empty sketch at 1:500 on a canvas of 1000 × 800 pixels with 254 to the inch, so that a metre is 20 pixels.
struct Sketch {
    TSetup setup;
    T_Object_List objects;
    T_Viewport view{setup, 254, 254};
    SketchDrawing drawing{objects, view};

    Sketch() {
        view.Resize({1000, 800});
        view.OpisyOn = true;
    }
    T_Free_Point& AddPoint(const QString& number, double x, double y, double h = 0, bool typ = false) {
        return objects.Add(std::make_unique<T_Free_Point>(number, x, y, h, QString(), kDrawing, 0, typ));
    }
    T_Line& AddLine(std::initializer_list<PointXY> points) {
        T_Line& line = objects.Add(std::make_unique<T_Line>(0, 0, kDrawing, 0));
        for (const PointXY& p : points) line.AddPoint(p.X, p.Y);
        return line;
    }
    QImage Picture() const {
        QImage image(view.Canvas(), QImage::Format_RGB32);
        image.fill(Qt::white);
        QPainter painter(&image);
        objects.DrawObjects(painter, view);
        return image;
    }
    QStringList Numbers() const {
        QStringList numbers;
        for (const auto* point : objects.All<T_Free_Point>()) numbers << point->Number;
        return numbers;
    }
};

}  // namespace fieldor
