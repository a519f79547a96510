#include "device/AnsweringDevice.h"
#include "Program.h"
#include "scenarios/driver/ScreenReader.h"

#include <QRandomGenerator>

using namespace std::chrono_literals;

namespace {

int setting(const char *variable, int otherwise) {
    return qEnvironmentVariableIsSet(variable) ? qEnvironmentVariableIntValue(variable) : otherwise;
}

} // namespace

// Somebody who clicks, drags and types without a plan, while the device talks, sleeps and is unplugged. The program
// must neither end, nor hang, nor leave its window dead. A longer walk, or another one:
//
//     WALK_STEPS=2000 WALK_SEED=7 build/bin/ScenariosTests --gtest_filter='RandomWalk*'
class RandomWalkTest : public testing::Test {
protected:
    RandomWalkTest() {
        // Whatever a rapid task does on the way, it starts no program of this computer and stores nothing on it.
        program.environment.insert("PATH", "/nowhere");
        program.environment.insert("HOME", home.path());
        for (const char *name : {"Sketch", "Ledger", "Текстовый редактор"})
            program.installApplication(name, "/bin/true");
    }

    void step() {
        const int chance = random.bounded(100);
        if (chance < 60)
            program.clickAt(anyPlace());
        else if (chance < 75)
            program.dragAt(anyPlace(), anyPlace());
        else if (chance < 82)
            program.type(anyOf<QString>({"a", "Marie", "1.5", " ", "Żółć", "../x", "<b>", QString(60, 'W')}));
        else if (chance < 92)
            program.press(anyOf<QString>({"Tab Tab", "shift+Tab", "Tab space", "Return", "Escape", "Right", "Delete"}));
        else if (chance < 97)
            talk();
        else if (chance < 99)
            openWindowAnew();
        else
            leaveAndComeBack();
    }

    // The device tells once more something that it holds.
    void talk() {
        if (const auto messages = device.memory().messages; !messages.isEmpty())
            device.sendLine(anyOf(messages));
    }

    void openWindowAnew() {
        program.closeWindow();
        EXPECT_TRUE(program.says("Background mode ON (userClosedWindow)"));
        EXPECT_TRUE(program.startAgain());
    }

    void leaveAndComeBack() {
        const bool sleeps = random.bounded(2);
        const QByteArray report = R"({"method":"update","dataType":"SleepModeData","sleepMode":)";
        sleeps ? device.sendLine(report + "true}") : device.unplug();
        for (int count = random.bounded(4); count > 0; --count) {
            program.press("Tab");
            std::this_thread::sleep_for(sleeps ? 3s : 500ms);
        }
        sleeps ? device.sendLine(report + "false}") : device.plug();
    }

    // Somewhere on a control. A wait may leave none for a while, but not for good.
    QPoint anyPlace() {
        QList<ScreenReader::Element> controls;
        EXPECT_TRUE(eventually([&] {
            controls = reader.find(Control::containing(""));
            controls.removeIf([](const auto &control) { return control.role == Role::Text || control.area.isEmpty(); });
            return !controls.isEmpty();
        })) << "Nothing in the window can be used.";
        if (controls.isEmpty())
            return {};
        const ScreenReader::Element control = anyOf(controls);
        way += control.name;
        return control.area.topLeft() +
               QPoint(random.bounded(control.area.width()), random.bounded(control.area.height()));
    }

    // One step towards home, from wherever the walk has ended.
    bool isHome() {
        const auto first = [this](const char *name) { return reader.find(name).value(0).area; };
        if (first("Home Screen").isValid())
            return true;
        program.press("Escape");
        for (const char *name : {"Close", "Back", "SKIP", "Start"}) {
            if (const QRect area = first(name); area.isValid()) {
                program.clickAt(area.center());
                break;
            }
        }
        return false;
    }

    template <class T>
    T anyOf(const QList<T> &choices) {
        return choices[random.bounded(choices.size())];
    }

    QRandomGenerator random{quint32(setting("WALK_SEED", 1))};
    QStringList way;
    const QTemporaryDir home;
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
    const ScreenReader reader;
};

TEST_F(RandomWalkTest, TheProgramStaysUsable) {
    for (int steps = setting("WALK_STEPS", 100); steps > 0 && !HasFailure();) {
        program.startAtHome(device);
        for (int round = std::min(steps, 100); round > 0 && !HasFailure(); --round, --steps)
            step();
        EXPECT_TRUE(eventually([this] { return isHome(); }));
        EXPECT_TRUE(program.quit()) << "with status 0, whatever was shown";
    }
    EXPECT_FALSE(program.console().contains("Sanitizer"));
    std::printf("%lld places, the last ones: %s\n", way.size(), qUtf8Printable(way.mid(way.size() - 30).join(", ")));
}
