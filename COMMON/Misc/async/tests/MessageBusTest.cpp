#include "COMMON/Misc/async/MessageBus.h"

#include <gtest/gtest.h>

#include "PLATFORM/testing/Print.h"

using namespace misc;
using namespace Qt::StringLiterals;

namespace {

// Receivers that write down their names.
struct Bus : TMessageBus {
    Handle Add(const QString& name, const QString& topic = u"A"_s) {
        return Subscribe<QString>(topic, [name](QString& heard) { heard += name; });
    }
    QString Heard(const QString& topic = u"A"_s) {
        QString heard;
        Post(topic, heard);
        return heard;
    }
};

}  // namespace

TEST(MessageBus, CallsTheEnabledReceiversOfATopicInOrder) {
    Bus bus;
    EXPECT_EQ(bus.Heard(), u""_s);
    const auto one = bus.Add(u"1"_s), two = bus.Add(u"2"_s), three = bus.Add(u"3"_s);
    bus.Add(u"other"_s, u"a"_s);
    EXPECT_EQ(bus.Heard(), u"123"_s);
    bus.SetEnabled(one, false);
    EXPECT_FALSE(bus.GetEnabled(one));
    EXPECT_EQ(bus.Heard(), u"23"_s);
    bus.Unsubscribe({two, three});
    bus.Unsubscribe(two);
    EXPECT_FALSE(bus.GetEnabled(two));
    EXPECT_EQ(bus.Heard(), u""_s);
    EXPECT_EQ(bus.Heard(u"a"_s), u"other"_s);
}

TEST(MessageBus, ReceiversMayComeAndGoDuringAPost) {
    Bus bus;
    TMessageBus::Handle first = 0, gone = 0;
    first = bus.Subscribe<QString>(u"A"_s, [&](QString& heard) {
        heard += u"first "_s;
        bus.Unsubscribe({first, gone});
        bus.Add(u"new"_s);
        heard += bus.Heard(u"B"_s);
    });
    gone = bus.Add(u"gone"_s);
    bus.Add(u"second "_s);
    bus.Add(u"nested "_s, u"B"_s);
    EXPECT_EQ(bus.Heard(), u"first nested second new"_s);
}

TEST(MessageBus, AFailingReceiverEndsThePost) {
    Bus bus;
    bus.Subscribe<int>(u"A"_s, [](int&) {});
    bool later = false;
    bus.Subscribe<QString>(u"A"_s, [&](QString&) { later = true; });
    EXPECT_THROW(bus.Heard(), std::bad_any_cast);
    EXPECT_FALSE(later);
}

TEST(MessageBus, SubscriptionsEndWithTheirWindow) {
    int calls = 0;
    {
        TMessageBusSubscribers window;
        window.Subscribe<int>(u"window"_s, [&](int&) { ++calls; });
        GetMessageBus().Post(u"window"_s, calls);
    }
    GetMessageBus().Post(u"window"_s, calls);
    EXPECT_EQ(calls, 1);
}
