#pragma once
#include <QObject>
#include <functional>

namespace platform {

// The way from a window or a message to its page in the program's help.
class Help {
public:
    // Set by the program that has a help file. Topic 0 is the contents.
    static std::function<void(int topic)>& Viewer();
    static void Show(int topic);

    // F1 in this window, or in any of its controls, opens the topic.
    static void SetContext(QObject& window, int topic);
    static int ContextOf(const QObject* control);

    // While it lives, message boxes have a button that opens the topic. 0: they have none.
    class Offer {
    public:
        explicit Offer(int topic);
        ~Offer();
        Offer(const Offer&) = delete;
        static int Topic();

    private:
        const int fOuter;
    };
};

}  // namespace platform
