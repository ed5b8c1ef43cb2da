#include "APPS/Fieldor/core/services/Mesg.h"

#include <gtest/gtest.h>

#include <stdexcept>

using namespace fieldor;
using platform::Prompts;

namespace {

class Boxes : public Prompts {
public:
    Boxes() { Use(this); }
    ~Boxes() override { Use(nullptr); }
    QStringList told;
    Answer answer = Answer::Ok;

private:
    void OnTell(const QString& text, Icon) override { told << text; }
    Answer OnAsk(const QString&, Buttons, Icon) override { return answer; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
};

}  // namespace

TEST(Mesg, ABatchThatFailsGivesTheBoxesBack) {
    Boxes boxes;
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
    EXPECT_TRUE(boxes.told.isEmpty());
    mesg.msg(u"koniec"_qs);
    EXPECT_EQ(boxes.told, QStringList(u"koniec"_qs));
    mesg.msgoff();
    EXPECT_TRUE(mesg.Lines.isEmpty());
}

TEST(Mesg, QuestionsAreAskedInEveryMode) {
    Boxes boxes;
    TMesg mesg;
    mesg.nomsg();
    EXPECT_FALSE(mesg.errorAsk(u"Błąd"_qs));
    boxes.answer = Prompts::Answer::Abort;
    EXPECT_TRUE(mesg.errorAsk(u"Błąd"_qs));
}

TEST(Mesg, ARememberedAnswerIsNotAskedFor) {
    TMesg mesg;
    int asked = 0;
    bool remember = false;
    mesg.AskDialog = [&](const QString&) { return TMesg::OnceAnswer{++asked % 2 == 0, remember}; };
    EXPECT_FALSE(mesg.AskOnce(u"Zapisać?"_qs));
    remember = true;
    EXPECT_TRUE(mesg.AskOnce(u"Zapisać?"_qs));
    EXPECT_TRUE(mesg.AskOnce(u"Zapisać?"_qs));
    EXPECT_EQ(asked, 2);
    mesg.AskOnce(u"Usunąć?"_qs);
    EXPECT_EQ(asked, 3);
}
