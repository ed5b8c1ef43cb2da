#include "PLATFORM/system/Help.h"

#include <QVariant>
#include <utility>

namespace platform {
namespace {

constexpr const char* kContext = "HelpContext";
int offered = 0;

}  // namespace

std::function<void(int)>& Help::Viewer() {
    static std::function<void(int)> viewer;
    return viewer;
}

void Help::Show(int topic) {
    if (Viewer()) Viewer()(topic);
}

void Help::SetContext(QObject& window, int topic) { window.setProperty(kContext, topic); }

int Help::ContextOf(const QObject* control) {
    for (; control; control = control->parent())
        if (const int topic = control->property(kContext).toInt()) return topic;
    return 0;
}

Help::Offer::Offer(int topic) : fOuter(std::exchange(offered, topic)) {}
Help::Offer::~Offer() { offered = fOuter; }
int Help::Offer::Topic() { return offered; }

}  // namespace platform
