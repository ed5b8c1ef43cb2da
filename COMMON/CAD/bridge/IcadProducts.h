#pragma once

namespace cad {

// Asks the connected host of the IntelliCAD family what it is, and sets the state's name, version code, prefix and
// flags for it. What the host does not tell stays as it was.
void ClassifyIcadProduct();

}  // namespace cad
