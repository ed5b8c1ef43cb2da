#pragma once
#include <QString>
#include <any>
#include <functional>
#include <map>
#include <vector>

namespace misc {

// Parts of the program that don't know each other exchange objects here. A post calls every enabled receiver of its
// topic, in the order of subscription, before it returns; receivers may change the object, and so answer the poster.
// What a receiver throws reaches the poster, and later receivers hear nothing. Only for the thread of the windows.
class TMessageBus {
public:
    using Handle = std::size_t;
    template <class T>
    using TBusProc = std::function<void(T&)>;

    // Receivers may come and go while a post is being delivered.
    template <class T>
    Handle Subscribe(const QString& topic, TBusProc<T> proc) {
        return Add(topic, [proc = std::move(proc)](const std::any& object) { proc(*std::any_cast<T*>(object)); });
    }
    // A receiver of another type than T throws std::bad_any_cast.
    template <class T>
    void Post(const QString& topic, T& object) {
        Deliver(topic, std::any(&object));
    }

    // Handles that no receiver has are passed over.
    void Unsubscribe(Handle handle) { fReceivers.erase(handle); }
    void Unsubscribe(const std::vector<Handle>& handles);
    bool GetEnabled(Handle handle) const;
    void SetEnabled(Handle handle, bool enabled);

private:
    using Proc = std::function<void(const std::any&)>;
    struct Receiver {
        QString topic;
        Proc proc;
        bool enabled = true;
    };
    Handle Add(const QString& topic, Proc proc);
    void Deliver(const QString& topic, const std::any& object);

    std::map<Handle, Receiver> fReceivers;  // handles grow, so this is the order of subscription
    Handle fLast = 0;
};

// That of the whole program.
TMessageBus& GetMessageBus();

// The subscriptions of a window: they end with it.
class TMessageBusSubscribers {
public:
    TMessageBusSubscribers() = default;
    ~TMessageBusSubscribers() { GetMessageBus().Unsubscribe(fHandles); }
    TMessageBusSubscribers(const TMessageBusSubscribers&) = delete;

    template <class T>
    TMessageBus::Handle Subscribe(const QString& topic, TMessageBus::TBusProc<T> proc) {
        return fHandles.emplace_back(GetMessageBus().Subscribe<T>(topic, std::move(proc)));
    }

private:
    std::vector<TMessageBus::Handle> fHandles;
};

}  // namespace misc
