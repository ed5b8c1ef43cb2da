#pragma once
#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "COMMON/CAD/tools/tests/Drawing.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace morvel {

void UsePolishSystems();  // as a user chooses them at the first start

// Morvel beside a host into which a test draws its map, and a user for the tools' windows.
class TestMap : public TestMorvel {
public:
    using TestMorvel::TestMorvel;
    ~TestMap();  // the windows that tools keep go with it

    // Gives the handle of the new element.
    QString Draw(const cad::Ref<cad::ICadModelEntity>& entity, const QString& attributes = {},
                 const QString& layer = "0");
    void SelectAll() { host.drawing.selection = host.drawing.entities; }

    QString Prompt() const { return host.prompt.trimmed(); }
    QString AttributesOf(const QString& handle) const;
    QString LinkOf(const QString& handle) const;
    QStringList Selected() const;  // their handles
    // "0,0 10,0 10,5 closed" for each line, "text@1,2" for each text; in the order of the drawing.
    QStringList Shown() const;
    QString HandleOf(const QString& shown) const;

    // Works the next dialog of this class; with the variable PICTURES set, a picture of it goes into that folder.
    void InDialog(const QString& className, const QString& button, std::function<void(platform::Driver&)> fill = {});
    void Picture();

    platform::Driver user;
};

}  // namespace morvel
