#include "Platform/Windows/TextFocus.h"
#include "Base/KeyCodes.h"
#include "Base/MainQueue.h"
#include "Base/SystemClock.h"
#include "Platform/Windows/AccessibleElement.h"
#include "support/OtherProgram.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QDBusAbstractAdaptor>
#include <QDBusConnectionInterface>
#include <QDBusMetaType>
#include <QInputMethodQueryEvent>
#include <QRasterWindow>

#include <future>

using Reference = std::pair<QString, QDBusObjectPath>;

// What browsers tell of a text field in a page.
class FieldOfPage : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.a11y.atspi.Accessible")
    Q_PROPERTY(Reference Parent MEMBER parent)

public:
    Reference parent;
    Q_SLOT uint GetRole() const { return role; }
    uint role = 79;
    Q_SLOT QMap<QString, QString> GetAttributes() const { return {{"tag", "textarea"}, {"class", kind}}; }
    QString kind;
};

// What is written in it.
class TextOfField : public QDBusAbstractAdaptor {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.a11y.atspi.Text")
    Q_PROPERTY(int CharacterCount MEMBER size)
    Q_PROPERTY(int CaretOffset MEMBER caret)

public:
    explicit TextOfField(QObject *field) : QDBusAbstractAdaptor(field) {}
    Q_SLOT QString GetText(int, int end) {
        EXPECT_LE(end, size) << "some programs crash";
        return {};
    }
    Q_SLOT int GetNSelections() const { return selections; }
    Q_SLOT int GetSelection(int, int &end) const { return end = 8, 5; }
    int size = 5, caret = 5, selections = 0;
};

class TextFocusTest : public testing::Test {
protected:
    void listen() {
        focus = TextFocus::create(clock, main);
        settle();
    }
    // A program that starts may have its focus before it can tell of it, so it is asked when it has come to the front.
    bool isFoundWriting(const OtherProgram &program) {
        if (!program.comesToTheFront())
            return false;
        focus->ask(program.processId());
        return waitUntil([&] { return focus->isIn(program.processId()) == true; });
    }

    SystemClock clock;
    MainQueue main;
    std::unique_ptr<TextFocus> focus;
};

TEST_F(TextFocusTest, KnowsWhetherAnotherProgramTakesText) {
    listen();
    qint64 process = 0;
    const auto becomes = [&](bool isText) { return waitUntil([&] { return focus->isIn(process) == isText; }); };
    {
        OtherProgram other("other");
        process = other.processId();
        ASSERT_TRUE(isFoundWriting(other));
        other.tell("button");
        EXPECT_TRUE(becomes(false));
        other.tell("text");
        EXPECT_TRUE(becomes(true));
        other.tell("button");
        EXPECT_TRUE(becomes(false));
        other.tell("text, but tell of buttons");
        EXPECT_TRUE(becomes(true));
        for (int time = 0; time < 3; ++time)
            other.tell("text, but tell of buttons");
        const Clock::Duration start = clock.elapsed();
        waitUntil([&] { return focus->isIn(process) == false || clock.elapsed() - start > 300ms; });
        EXPECT_EQ(focus->isIn(process), true);
    }
    EXPECT_TRUE(becomes(false)) << "it has ended";
}

TEST_F(TextFocusTest, KnowsWhereNobodyTellsWhetherThereIsAText) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    for (const char *place : {"drawing", "button", "drawing", "text"}) {
        other.tell(place);
        const bool isDrawn = place == std::string("drawing"), isText = place == std::string("text");
        EXPECT_TRUE(waitUntil([&] {
            return focus->isInDrawing(other.processId()) == isDrawn && focus->isIn(other.processId()) == isText;
        })) << place;
    }
}

TEST_F(TextFocusTest, AsksAProgramThatTellsOnlyWhatHasLostTheFocus) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    for (const bool isText : {false, true}) { // by then it has answered
        other.tell(isText ? "text" : "button");
        ASSERT_TRUE(waitUntil([&] { return focus->isIn(other.processId()) == isText; }));
    }
    other.tell("another text, but tell only what was left");
    const Clock::Duration start = clock.elapsed();
    waitUntil([&] { return focus->isIn(other.processId()) == false || clock.elapsed() - start > 1s; });
    EXPECT_EQ(focus->isIn(other.processId()), true);
}

TEST_F(TextFocusTest, AsksNothingOfAProgramThatMayCrashOfIt) {
    listen();
    const QTemporaryDir folder;
    const QString office = folder.filePath("soffice.bin");
    ASSERT_TRUE(QFile::copy(OtherProgram::file(), office));
    const OtherProgram other("office", office);
    ASSERT_TRUE(other.comesToTheFront());
    focus->ask(other.processId());
    EXPECT_FALSE(std::async([&] { return focus->knows(other.processId()); }).get());
    const Clock::Duration start = clock.elapsed();
    waitUntil([&] { return focus->isIn(other.processId()) == true || clock.elapsed() - start > 1s; });
    EXPECT_EQ(focus->isIn(other.processId()), false);
}

TEST_F(TextFocusTest, KnowsATerminalWithinAnotherProgram) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    EXPECT_EQ(focus->isInTerminal(other.processId()), false);
    other.tell("terminal");
    EXPECT_TRUE(waitUntil([&] { return focus->isInTerminal(other.processId()) == true; }));
    other.tell("button");
    EXPECT_TRUE(waitUntil([&] { return !focus->isInTerminal(other.processId()); }));
}

TEST_F(TextFocusTest, KnowsATerminalThatSaysLateWhatItIs) {
    TestClock clock;
    const auto focus = TextFocus::create(clock, main);
    OtherProgram other("other");
    ASSERT_TRUE(other.comesToTheFront());
    focus->ask(other.processId());
    const auto becomes = [&](std::optional<bool> isTerminal) {
        return waitUntil([&] { return focus->isInTerminal(other.processId()) == isTerminal; });
    };
    ASSERT_TRUE(waitUntil([&] {
        clock.advance(1s);
        return focus->isIn(other.processId()) == true;
    }));
    clock.advance(10s); // it isn't asked any more because it came to the front
    for (const bool isClicked : {false, true}) {
        other.tell("button");
        ASSERT_TRUE(becomes(std::nullopt));
        other.tell("take the terminal for a text");
        other.tell("terminal");
        ASSERT_TRUE(becomes(false));
        if (isClicked)
            clock.advance(10s);
        other.tell("know the terminal");
        other.text(); // it has heard that
        isClicked ? focus->ask(other.processId()) : clock.advance(1s);
        EXPECT_TRUE(becomes(true)) << isClicked;
    }
}

// The field on the bus, for as long as this exists. It answers on this thread, so another one has to ask.
struct FieldOnBus {
    explicit FieldOnBus(FieldOfPage &field) {
        EXPECT_TRUE(page.registerObject("/field", &field,
                                        QDBusConnection::ExportAllSlots | QDBusConnection::ExportAllProperties |
                                            QDBusConnection::ExportAdaptors));
    }
    ~FieldOnBus() { QDBusConnection::disconnectFromBus("page"); }

    auto says(auto question) const {
        const AccessibleElement element{QDBusConnection::sessionBus(), page.baseService(), "/field"};
        auto answer = std::async(std::launch::async, [&] { return (element.*question)(); });
        EXPECT_TRUE(waitUntil([&] { return answer.wait_for(0s) == std::future_status::ready; }));
        return answer.get();
    }

    QDBusConnection page = QDBusConnection::connectToBus(QDBusConnection::SessionBus, "page");
};

TEST_F(TextFocusTest, KnowsATerminalInAPage) {
    qDBusRegisterMetaType<QMap<QString, QString>>();
    FieldOfPage field;
    const FieldOnBus onBus(field);
    for (const auto &[kind, isTerminal] : {std::pair("xterm-helper-textarea", true), {"note", false}}) {
        field.kind = kind;
        EXPECT_EQ(onBus.says(&AccessibleElement::isTerminal), isTerminal);
    }
}

TEST_F(TextFocusTest, KnowsTheWindowOfAPageThatAnotherProcessDraws) {
    qDBusRegisterMetaType<Reference>();
    const auto &bus = *QDBusConnection::sessionBus().interface(); // stands for the browser
    FieldOfPage field;
    field.parent = {bus.service(), QDBusObjectPath("/window")};
    EXPECT_EQ(FieldOnBus(field).says(&AccessibleElement::windowProcessId), bus.servicePid(bus.service()).value());
}

TEST_F(TextFocusTest, TakesNoGroupInAPageForADrawing) {
    FieldOfPage group;
    group.role = 39;
    EXPECT_FALSE(FieldOnBus(group).says(&AccessibleElement::isDrawn));
}

TEST_F(TextFocusTest, TellsTheCellsOfATableApart) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    const auto becomes = [&](bool isInTable, const std::function<bool(const QString &)> &isIt) {
        return waitUntil(
            [&] { return focus->isInTable(other.processId()) == isInTable && isIt(focus->cellIn(other.processId())); });
    };
    QString first;
    other.tell("cell 1");
    EXPECT_TRUE(becomes(true, [&](const QString &cell) { return !(first = cell).isEmpty(); }));
    other.tell("cell 2");
    EXPECT_TRUE(becomes(true, [&](const QString &cell) { return cell != first; }));
    other.tell("cell 1");
    EXPECT_TRUE(becomes(true, [&](const QString &cell) { return cell == first; }));
    other.tell("text"); // as when one begins to write in it
    EXPECT_TRUE(becomes(false, [&](const QString &cell) { return cell == first; }));
}

TEST_F(TextFocusTest, KnowsATerminalWhereNothingIsSelected) {
    FieldOfPage field;
    TextOfField text(&field);
    const FieldOnBus onBus(field);
    constexpr uint terminal = 60, entry = 79; // one in a page never knows
    for (const auto &[role, selections, isBare] :
         {std::tuple(terminal, 0, true), {terminal, 1, false}, {entry, 0, false}}) {
        field.role = role;
        text.selections = selections;
        EXPECT_EQ(onBus.says(&AccessibleElement::isBareTerminal), isBare);
    }
}

TEST_F(TextFocusTest, AsksForNothingBehindTheEndOfAText) {
    FieldOfPage field;
    const TextOfField text(&field);
    const auto caret = FieldOnBus(field).says(&AccessibleElement::findCaret);
    EXPECT_TRUE(caret && caret->offset == text.size);
}

TEST_F(TextFocusTest, LeavesASelectionWithoutEndingWithinAWord) {
    FieldOfPage field;
    TextOfField text(&field);
    text.selections = 1;
    const FieldOnBus onBus(field);
    constexpr uint entry = 79, paragraph = 73; // of a word processor
    constexpr quint16 left = KeyCodes::Left, right = KeyCodes::Right;
    for (const auto &[role, caret, keys] :
         {std::tuple(entry, 5, QList{right}), {paragraph, 5, {right, left}}, {paragraph, 8, {left, right}}}) {
        field.role = role;
        text.caret = caret;
        EXPECT_EQ(onBus.says(&AccessibleElement::keysToLeaveSelection), keys);
    }
}

TEST_F(TextFocusTest, KnowsWhetherAnythingIsSelectedInAnotherProgram) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    const auto hasSelection = [&] {
        return std::async(std::launch::async, [&] { return !focus->keysToLeaveSelection(other.processId()).isEmpty(); })
            .get();
    };
    QProcess::execute("xdotool", {"type", "mine"});
    ASSERT_TRUE(waitUntil([&] { return other.text() == "mine"; }));
    EXPECT_FALSE(hasSelection());
    QProcess::execute("xdotool", {"key", "ctrl+a"});
    EXPECT_TRUE(waitUntil(hasSelection));
}

TEST_F(TextFocusTest, TellsWhatHasBeenWrittenSince) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    other.tell(R"(correct "..." to "…")");
    other.tell(R"(correct "-- b" to "– b")");
    const auto ask = [](const auto &question) { return std::async(std::launch::async, question).get(); };
    const struct {
        const char *before, *keys, *written;
        bool isAlone;
    } cases[] = {
        {"", "one", "one", true},
        {"my own ", "words... and", "words… and", false},
        {"my own -- ", "but (", "but (", false},
        {"my own ", "words", "words", false},
    };
    TextFocus::Place place;
    for (const auto &[before, keys, written, isAlone] : cases) {
        QProcess::execute("xdotool", {"key", "ctrl+a", "BackSpace"});
        QProcess::execute("xdotool", {"type", before});
        ASSERT_TRUE(waitUntil([&] { return other.text() == before; }));
        place = ask([&] { return focus->notePlace(other.processId()); });
        ASSERT_TRUE(place);
        EXPECT_EQ(ask(place)->text, "");
        QProcess::execute("xdotool", {"type", keys});
        EXPECT_TRUE(waitUntil([&] { return ask(place)->text == written; })) << other.text().toStdString();
        EXPECT_EQ(ask(place)->isAlone, isAlone);
    }
    QProcess::execute("xdotool", {"key", "ctrl+a"}); // and so gives way
    EXPECT_TRUE(waitUntil([&] {
        place = ask([&] { return focus->notePlace(other.processId()); });
        return place && ask(place)->isAlone;
    }));
    QProcess::execute("xdotool", {"type", "new"});
    EXPECT_TRUE(waitUntil([&] { return ask(place)->text == "new"; }));
}

// The program ends while its reader asks: it must not ask the thread that waits for it.
TEST_F(TextFocusTest, KnowsOfOurOwnTextFieldsWithoutAsking) {
    struct TextField : QRasterWindow {
        bool event(QEvent *event) override {
            if (event->type() != QEvent::InputMethodQuery)
                return QRasterWindow::event(event);
            static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, true);
            return true;
        }
    };
    listen();
    EXPECT_EQ(focus->isIn(getpid()), false);
    TextField field;
    field.show();
    EXPECT_TRUE(waitUntil([&] { return focus->isIn(getpid()) == true; }));
    field.hide();
    EXPECT_TRUE(waitUntil([&] { return focus->isIn(getpid()) == false; }));
}

TEST_F(TextFocusTest, AsksAProgramThatHadItsFocusBeforeWeListened) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    focus.reset();

    focus = TextFocus::create(clock, main);
    focus->ask(other.processId());
    EXPECT_NE(focus->isIn(other.processId()), false) << "it has not answered yet";
    EXPECT_TRUE(waitUntil([&] { return focus->isIn(other.processId()) == true; }));
}

TEST_F(TextFocusTest, AsksAProgramAgainThatWasTooBusyToAnswer) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    other.setStopped(true);

    focus.reset();

    TestClock time;
    const auto later = TextFocus::create(time, main);
    later->ask(other.processId());
    time.advance(2s);
    EXPECT_EQ(later->isIn(other.processId()), false);
    other.setStopped(false);
    time.advance(5s);
    EXPECT_EQ(later->isIn(other.processId()), true);
}

TEST_F(TextFocusTest, RemembersWhereAProgramWritesThatHangs) {
    listen();
    OtherProgram other("other");
    ASSERT_TRUE(isFoundWriting(other));
    clock.sleep(300ms); // a new window may lose the keyboard once more
    settle();
    ASSERT_TRUE(isFoundWriting(other));
    other.setStopped(true);
    focus->ask(other.processId());
    settle();
    EXPECT_EQ(focus->isIn(other.processId()), true);
    other.setStopped(false);
}

TEST_F(TextFocusTest, TriesAgainWhenTheBusWasSlowToStart) {
    QDBusConnectionInterface &session = *QDBusConnection::sessionBus().interface();
    session.startService("org.a11y.Bus");
    const pid_t launcher = pid_t(session.servicePid("org.a11y.Bus").value());
    ASSERT_GT(launcher, 0);
    kill(launcher, SIGSTOP);
    listen();
    kill(launcher, SIGCONT);

    EXPECT_TRUE(isFoundWriting(OtherProgram("other")));
}

#include "TextFocusTest.moc"
