#pragma once
#include <gtest/gtest.h>

#include <deque>

#include "PLATFORM/system/Abort.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/testing/Print.h"

namespace platform {

// Answers given in advance, in the order of the questions. A question that nobody answers fails the test and ends the
// command; so does an answer that nobody asked for. It is in use as long as it lives.
class ScriptedPrompts : public Prompts {
public:
    ScriptedPrompts() { Use(this); }
    ~ScriptedPrompts() override {
        Use(nullptr);
        for (const auto& a : fAnswers) ADD_FAILURE() << "nobody asked: " << a.question.toStdString();
        for (const auto& e : fErrors) ADD_FAILURE() << "an error that the test doesn't know: " << e.toStdString();
    }

    // `question`: a part of the text that is asked.
    void Reply(const QString& question, Answer answer) { fAnswers.push_back({question, answer, {}}); }
    void ReplyInput(const QString& prompt, std::optional<QString> text) {  // nothing: cancelled
        fAnswers.push_back({prompt, Answer::Ok, text ? std::optional(QStringList(*text)) : std::nullopt});
    }
    void ReplyFiles(const QString& title, std::optional<QStringList> files) {
        fAnswers.push_back({title, Answer::Ok, std::move(files)});
    }

    // What was told since the last call.
    QStringList Told() {
        fErrors.clear();
        return std::exchange(fTold, {});
    }
    std::function<void()> WhileAsked;  // runs while a question stands on the screen

protected:
    void OnTell(const QString& text, Icon icon) override {
        fTold << text;
        if (icon == Icon::Error) fErrors << text;
    }
    Answer OnAsk(const QString& question, Buttons, Icon) override { return Next(question).answer; }
    std::optional<QString> OnInput(const QString& title, const QString& prompt, const QString&) override {
        const auto texts = Next(title + u' ' + prompt).texts;
        return texts ? std::optional(texts->value(0)) : std::nullopt;
    }
    std::optional<QStringList> OnFile(FileMode, FileQuestion& question) override { return Next(question.title).texts; }

private:
    struct Script {
        QString question;
        Answer answer;
        std::optional<QStringList> texts;
    };
    Script Next(const QString& question) {
        if (WhileAsked) WhileAsked();
        if (fAnswers.empty() || !question.contains(fAnswers.front().question)) {
            ADD_FAILURE() << "nobody answers: " << question.toStdString();
            throw Abort();
        }
        Script answer = std::move(fAnswers.front());
        fAnswers.pop_front();
        return answer;
    }
    std::deque<Script> fAnswers;
    QStringList fTold, fErrors;
};

}  // namespace platform
