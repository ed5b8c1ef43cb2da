#pragma once
// What every operation of the bridge is written with. README.md shows one.
#include "COMMON/CAD/bridge/Code.h"
#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/HostPoints.h"
#include "COMMON/CAD/bridge/Macros.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/bridge/State.h"
#include "COMMON/CAD/bridge/Waiting.h"
