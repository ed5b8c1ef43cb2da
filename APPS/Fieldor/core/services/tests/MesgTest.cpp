#include "APPS/Fieldor/core/services/Mesg.h"

#include <stdexcept>

#include "PLATFORM/data/Guard.h"
#include "PLATFORM/testing/ScriptedPrompts.h"

using namespace fieldor;
using platform::Prompts;
using platform::ScriptedPrompts;

TEST(Mesg, ABatchThatFailsGivesTheBoxesBack) {
    ScriptedPrompts prompts;
    TMesg mesg;
    try {
        const MessageMode batch(mesg, TMsgType::mtWsad);
        mesg.warning(u"pikieta 12"_qs);
        {
            const MessageMode inner(mesg, TMsgType::mtWsad);
            mesg.error(u"pikieta 13"_qs);
        }
        const MessageMode silent(mesg, TMsgType::mtBrak);
        mesg.error(u"unheard"_qs);
        throw std::runtime_error("broken file");
    } catch (const std::runtime_error&) {
    }
    EXPECT_EQ(mesg.Lines, QStringList({u"pikieta 12"_qs, u"pikieta 13"_qs}));
    mesg.msg(u"koniec"_qs);
    EXPECT_EQ(prompts.Told(), QStringList(u"koniec"_qs));
    mesg.msgoff();
    EXPECT_TRUE(mesg.Lines.isEmpty());
}

TEST(Mesg, QuestionsAreAskedInEveryMode) {
    ScriptedPrompts prompts;
    TMesg mesg;
    mesg.nomsg();
    prompts.Reply(u"Błąd"_qs, Prompts::Answer::Ok);
    EXPECT_FALSE(mesg.errorAsk(u"Błąd"_qs));
    prompts.Reply(u"Błąd"_qs, Prompts::Answer::Abort);
    EXPECT_TRUE(mesg.errorAsk(u"Błąd"_qs));
}

TEST(Mesg, ARememberedAnswerIsNotAskedFor) {
    TMesg mesg;
    int asked = 0;
    bool remember = false;
    mesg.AskDialog = [&](const QString&, auto) { return TMesg::OnceAnswer{++asked % 2 == 0, remember}; };
    EXPECT_FALSE(mesg.AskOnce(u"Zapisać?"_qs));
    remember = true;
    EXPECT_TRUE(mesg.AskOnce(u"Zapisać?"_qs));
    EXPECT_TRUE(mesg.AskOnce(u"Zapisać?"_qs));
    EXPECT_EQ(asked, 2);
    mesg.AskOnce(u"Usunąć?"_qs);
    EXPECT_EQ(asked, 3);

    for (int command = 1; command <= 2; ++command) {
        platform::Guard([&] {
            for (int point = 1; point <= 2; ++point) mesg.AskOnce(u"Zamienić punkt?"_qs, Prompts::Icon::Loss);
        });
        EXPECT_EQ(asked, 3 + command);
    }
}

TEST(Mesg, ABoxNamesTheFirstPointsOfALongListAndTheLogAll) {
    ScriptedPrompts prompts;
    TMesg mesg;
    QStringList numbers;
    for (int nr = 101; nr <= 121; ++nr) numbers << QString::number(nr);
    const QString what = u"Pominięto punkty (21): "_qs, all = what + numbers.join(u' ');
    mesg.warning(all + u"\nSprawdź je"_qs);
    EXPECT_EQ(prompts.Told(), QStringList(what + numbers.mid(0, 20).join(u' ') + u" ...\nSprawdź je"_qs));
    EXPECT_EQ(mesg.Lines, QStringList(all + u"\nSprawdź je"_qs));
    mesg.warning(u"Pominięto punkty (1): 101"_qs);
    EXPECT_EQ(mesg.Lines.size(), 1);
}
