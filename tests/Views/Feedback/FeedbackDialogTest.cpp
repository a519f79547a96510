#include "Views/ScreenTest.h"
#include "Views/TestWindow.h"

#include <QJsonDocument>

class FeedbackDialogTest : public ScreenTest {
protected:
    explicit FeedbackDialogTest(const QString &key = "secret-key")
        : ScreenTest({{"mailServiceAddress", "https://mail.example"},
                      {"mailServiceKey", key},
                      {"feedbackSender", "desk@velmora.example"},
                      {"feedbackRecipient", "us@velmora.example"}}) {
        open(ScreenType::sideMenuView);
    }

    void submit(const QString &name, const QString &email, const QString &comment) {
        feedback.name = name;
        feedback.email = email;
        feedback.comment = comment;
        feedback.submit();
    }

    // What the dialog says then.
    QString send() {
        submit(" Łukasz ", " l@mail.co.uk\n", "\nOne\ntwo ");
        EXPECT_TRUE(waitUntil([&] { return !feedback.statusMessage.value().isEmpty(); }));
        return feedback.statusMessage;
    }

    TestWebClient &mail = TestSurroundings::web;
};

TEST_F(FeedbackDialogTest, NamesTheFirstFault) {
    const std::array<const char *, 4> cases[] = {
        {" \n", "", "", "Please enter your name."},
        {"A", "a@b", "", "Please enter a valid email address."},
        {"A", "a b@c.d", "Hi", "Please enter a valid email address."},
        {"A", "a@b@c.d", "Hi", "Please enter a valid email address."},
        {"A", "@c.d", "Hi", "Please enter a valid email address."},
        {"A", " a@b.c ", "\n\n", "Please add a comment."},
    };
    for (const auto &[name, email, comment, message] : cases) {
        submit(name, email, comment);
        EXPECT_EQ(feedback.statusMessage.value(), message) << email;
        EXPECT_FALSE(feedback.isSending);
    }
}

TEST_F(FeedbackDialogTest, MailsTheTrimmedTexts) {
    mail.answer = [](const Web::Request &) { return Web::Reply{201}; };
    feedback.open();
    EXPECT_TRUE(send().startsWith(QString("✓")));
    feedback.cancel();
    EXPECT_TRUE(feedback.isPresented && feedback.isSending) << "the thanks stay for a moment";
    clock.advance(1500ms);
    EXPECT_FALSE(feedback.isPresented || feedback.isSending);
    ASSERT_EQ(mail.requests.size(), 1);
    const Web::Request &request = mail.requests[0];
    EXPECT_EQ(request.method + ' ' + request.url.toEncoded(), "POST https://mail.example/v3/smtp/email");
    EXPECT_TRUE(request.headers.contains(std::pair<QByteArray, QByteArray>("api-key", "secret-key")));

    QJsonObject body = QJsonDocument::fromJson(request.body).object();
    const QString text = body.take("textContent").toString();
    EXPECT_TRUE(text.startsWith(QString("Name: Łukasz\nEmail: l@mail.co.uk\nDate: "))) << text.toStdString();
    EXPECT_TRUE(text.contains("\nApp: Velmora (Linux) ") && text.endsWith("\n\nComment:\nOne\ntwo"));
    EXPECT_EQ(QJsonDocument(body).toJson(QJsonDocument::Compact),
              R"({"replyTo":{"email":"l@mail.co.uk","name":"Łukasz"},)"
              R"("sender":{"email":"desk@velmora.example","name":"Velmora"},)"
              R"("subject":"Velmora Feedback from Łukasz","to":[{"email":"us@velmora.example"}]})");

    const QByteArray console = log.take().join();
    EXPECT_FALSE(console.contains("secret-key") || console.contains("l@mail"));
}

TEST_F(FeedbackDialogTest, WritesTheDateAsInThePersonsCountry) {
    feedback.open();
    clock.setNow(QDateTime(QDate(2026, 12, 7), QTime(9, 5)));
    for (const auto &[country, date] : {std::pair{"en_US", "Dec 7, 2026, 9:05"},
                                        {"en_GB", "7 Dec 2026, 09:05"},
                                        {"hu_HU", "2026. dec. 7., 9:05"},
                                        {"ja_JP", "2026年12月7日, 9:05"}}) {
        QLocale::setDefault(QLocale(country));
        send();
        const QString text = QJsonDocument::fromJson(mail.requests.last().body)["textContent"].toString();
        EXPECT_TRUE(text.contains(QString("\nDate: ") + date)) << text.toStdString();
    }
    QLocale::setDefault(QLocale::system());
}

TEST_F(FeedbackDialogTest, WhatWasNotSentCanBeSentAgain) {
    feedback.open();
    for (const Web::Reply &reply : {Web::Reply{401}, {500}, {307}, {.error = "timed out"}}) {
        mail.answer = [=](const Web::Request &) { return reply; };
        EXPECT_TRUE(send().startsWith(QString("✕"))) << reply.status;
        EXPECT_FALSE(feedback.isSending);
    }
    EXPECT_EQ(mail.requests.size(), 4);
    clock.advance(1min);
    TestWindow window(*this);
    EXPECT_EQ(window.find("Enter your name")->property("text"), QString(" Łukasz ")) << "in a new window, too";
    EXPECT_TRUE(waitUntil([&] { // it has opened with the window, and takes no press at first
        window.click("Send Feedback");
        return mail.requests.size() == 5;
    }));
}

TEST_F(FeedbackDialogTest, LeadsTheKeyboardThroughTheForm) {
    TestWindow window(*this);
    window.click("Feedback");
    EXPECT_EQ(window.focused(), "Enter your name");
    window.press(Qt::Key_A, "A");
    window.press(Qt::Key_Return);
    EXPECT_EQ(window.focused(), "Enter your email");
    window.press(Qt::Key_Return);
    EXPECT_TRUE(window.focused().startsWith("Share your thoughts"));
    window.press(Qt::Key_Tab);
    EXPECT_EQ(window.focused(), "Cancel");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Return);
    EXPECT_EQ(window.focused(), "Enter your email") << "the fault";

    window.press(Qt::Key_Escape);
    EXPECT_FALSE(window.find("Cancel"));
    window.click("Feedback");
    EXPECT_EQ(window.find("Enter your name")->property("text"), "");
    EXPECT_FALSE(window.find("Please enter a valid email address."));
}

class FeedbackWithoutAKeyTest : public FeedbackDialogTest {
protected:
    FeedbackWithoutAKeyTest() : FeedbackDialogTest("") {}
};

TEST_F(FeedbackWithoutAKeyTest, SaysSoBeforeAnythingIsWritten) {
    TestWindow window(*this);
    window.click("Feedback");
    EXPECT_TRUE(feedback.statusIsError);
    EXPECT_TRUE(feedback.statusMessage.value().contains("can't be sent"));
    EXPECT_FALSE(window.find("Enter your name")->isEnabled());
    submit("A", "a@b.c", "Hi");
    EXPECT_TRUE(mail.requests.isEmpty());
}
