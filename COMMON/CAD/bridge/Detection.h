#pragma once
#include <functional>
#include <vector>

#include "COMMON/CAD/bridge/Platforms.h"

// Finding the host when no platform is chosen.
namespace cad {

// Tries the preferred platforms one after another, after a second in which the user may choose for himself.
class Detection {
public:
    static constexpr int kTickMs = 100;

    bool Tick();           // false when it is over: CadType is then the platform that answered, or none
    int Progress() const;  // 0 to 99
    std::function<void(const QString& text)> OnTrying;

private:
    static constexpr int kFirstStep = -9, kLastStep = 8;
    bool Answers(TCadPlatformCode code) const;
    int fStep = kFirstStep;
};

bool CadDetectPlatform();  // true when a platform was found or chosen

// The detection's window stays on top; it must stand aside for a question or a wait.
void PauseDetection();
void ResumeDetection();
struct PausedDetection {
    PausedDetection() { PauseDetection(); }
    PausedDetection(const PausedDetection&) = delete;
    ~PausedDetection() { ResumeDetection(); }
};

bool ShowPlatformSelectDialog();                   // true when closed with OK
std::vector<TCadPlatformCode> OfferedPlatforms();  // the preferred ones that the program supports
void ChoosePlatform(TCadPlatformCode code);        // with its name and its settings

}  // namespace cad
