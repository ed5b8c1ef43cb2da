// Moves a point by its mode in kilometres to the north, and 1 m to the east.
#ifdef _WIN32
#define EXPORTED extern "C" __declspec(dllexport)
#define CALLED __stdcall
#else
#define EXPORTED extern "C"
#define CALLED
#endif

namespace {
int mode = 0;
}

EXPORTED void CALLED TransWawa_Init(int value) { mode = value & 0xFF; }

EXPORTED void CALLED TransWawa_Trans(double x, double y, double* newX, double* newY) {
    *newX = x + 1000 * mode;
    *newY = y + 1;
}
