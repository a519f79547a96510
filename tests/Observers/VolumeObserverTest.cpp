#include "Observers/VolumeObserver.h"
#include "Models/Widgets.h"
#include "ObserverTest.h"
#include "support/TestSound.h"

class VolumeObserverTest : public ObserverTest {
protected:
    static QByteArray volume(int percent, bool muted) {
        return R"({"method":"create","dataType":"VolumeData","volumeData":[{"userId":7,"lapVolume":)" +
               QByteArray::number(percent) + R"(,"lapMuted":)" + (muted ? "true" : "false") + "}]}";
    }
    static QByteArray widget(bool muted) { return toLine(audioWidgetState(muted)); }

    void change(std::optional<float> level, bool muted) {
        output.level = level;
        output.muted = muted;
        output.changes.notify();
        settle();
    }

    TestSoundOutput output;
};

TEST_F(VolumeObserverTest, ReportsEachChangeOnce) {
    const VolumeObserver observer(hub, main, constants, output);
    EXPECT_EQ(take(), QList<QByteArray>({volume(50, false)}));

    const struct {
        std::optional<float> level;
        bool muted;
        QList<QByteArray> sent;
    } steps[] = {
        {0.504f, false, {}},
        {0.006f, false, {volume(1, false)}},
        {0.006f, true, {widget(true), volume(1, true)}},
        {0.006f, true, {}},
        {1.f, false, {widget(false), volume(100, false)}},
        {std::nullopt, true, {}}, // no sound output
        {1.f, false, {}},
    };
    for (const auto &[level, muted, sent] : steps) {
        change(level, muted);
        EXPECT_EQ(take(), sent) << level.value_or(-1);
    }
}

TEST_F(VolumeObserverTest, AnswersTheDeviceWithWhatIsTrueNow) {
    const VolumeObserver observer(hub, main, constants, output);
    take();
    output.muted = true; // and nobody has told yet
    hub.processReceivedMessage(R"({"dataType":"volume_check"})");
    settle();
    EXPECT_EQ(take(), QList<QByteArray>({volume(50, true), widget(true), volume(50, true)}));
    change(0.5f, true);
    EXPECT_EQ(take(), QList<QByteArray>());
}

TEST_F(VolumeObserverTest, SaysNothingWithoutAUser) {
    constants.setCurrentUser({});
    const VolumeObserver observer(hub, main, constants, output);
    change(0.7f, true);
    hub.processReceivedMessage(R"({"dataType":"volume_check"})");
    settle();
    EXPECT_EQ(take(), QList<QByteArray>());
}
