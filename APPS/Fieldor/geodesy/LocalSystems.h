#pragma once
#include "APPS/Fieldor/geodesy/Steps.h"

// The systems of Kraków and Warszawa. Each is tied to the coordinates kept in one zone of 1965: Kraków to zone 1,
// Warszawa to zone 2. Points far outside the city are refused.
namespace fieldor {

Converted<PlaneXY> Warszawa75ToZone65(const PlaneXY& point);
Converted<PlaneXY> Zone65ToWarszawa75(const PlaneXY& point);
Converted<PlaneXY> Warszawa25ToZone65(const PlaneXY& point);
Converted<PlaneXY> Zone65ToWarszawa25(const PlaneXY& point);
Converted<PlaneXY> KrakowToZone65(const PlaneXY& point);
Converted<PlaneXY> Zone65ToKrakow(const PlaneXY& point);

// Zone 7 of 2000.
Converted<PlaneXY> PL2000ToKrakow(const PlaneXY& point);
Converted<PlaneXY> KrakowToPL2000(const PlaneXY& point);

// The city's own library, TransWawa.dll, for those who have it. It is looked for once, in the folder of the program and
// in that of the system.
enum class TransWawaMode { Warszawa25To2000 = 1, Warszawa75To2000, From2000ToWarszawa25, From2000ToWarszawa75 };
bool LoadTransWawa();
void ReloadTransWawa();                                                         // after the library was put there
Converted<PlaneXY> TransWawaConvert(TransWawaMode mode, const PlaneXY& point);  // only once it is loaded

}  // namespace fieldor
