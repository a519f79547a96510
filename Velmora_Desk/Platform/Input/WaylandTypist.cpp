#include "Platform/Input/WaylandTypist.h"

#include "Base/Files.h"
#include "Base/Log.h"
#include "Platform/Input/LayoutInUse.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"

#include <QDir>

#include <linux/input-event-codes.h>
#include <signal.h>

namespace {

// The display counts the kernel's keys from here.
constexpr int firstKey = 8;

// The pointer gets its turn between so many characters.
constexpr qsizetype charactersInOneGo = 10;

constexpr auto longestWork = 5s;
// GNOME's programs draw the blinking caret of a text field for seconds. One whose field answers so promptly does
// nothing else, and who starts has to do so twice.
constexpr auto promptAnswer = 50ms;
constexpr int answersAtRest = 2;

// Who has touched something so lately goes on.
constexpr auto touchingTime = 1s;

} // namespace

// The desktop only tells for how long nobody has touched anything, our own keys included.
class WaylandTypist::WaylandDraft : public TypistsDraft {
public:
    WaylandDraft(X11Typist &typist, const IdleTime &idleTime) : TypistsDraft(typist), idleTime(idleTime) {}

    std::optional<bool> isPressed() override { return std::nullopt; }
    Clock::Duration restTime() override { return idleTime.get(); }
    // A pointer that was moving all the time goes on, and a film may count as touching.
    bool isUntouched() override { return restBefore < touchingTime || restTime() >= restBefore; }
    void type(const QString &) override {}

private:
    const IdleTime &idleTime;
    const Clock::Duration restBefore = restTime();
};

std::shared_ptr<Keyboard::Draft> WaylandTypist::beginDraft() {
    return std::make_shared<WaylandDraft>(*this, *keys.idleTime);
}

bool isCapsLockLit(const QString &lamps) {
    return std::ranges::any_of(QDir(lamps).entryList({"*::capslock"}), [&](const QString &lamp) {
        return contentOf(lamps + '/' + lamp + "/brightness").trimmed().toInt() != 0;
    });
}

WaylandKeys::WaylandKeys(RemoteDesktop &remote, const RunningApplications &running) : remote(remote), running(running) {
    QObject::connect(QGuiApplication::clipboard(), &QClipboard::selectionChanged, &whileAlive,
                     [this] { noteSelection(); });
}

quint32 WaylandKeys::frontTarget() const {
    const quint32 window = X11Keys::frontTarget();
    if (X11Keys::hasTarget(window))
        return window;
    const auto front = running.frontmost();
    return front ? ofWayland | quint32(front->processId) : 0;
}

std::optional<xkb_layout_index_t> WaylandKeys::layoutInUse() const {
    return isOfWayland(frontTarget()) ? ::layoutInUse() : std::nullopt;
}

bool WaylandKeys::hasTarget(quint32 target) const {
    return isOfWayland(target) ? kill(pid_t(target & ~ofWayland), 0) == 0 : X11Keys::hasTarget(target);
}

bool WaylandKeys::isOurs(quint32 target) const {
    return isOfWayland(target) ? pid_t(target & ~ofWayland) == getpid() : X11Keys::isOurs(target);
}

void WaylandKeys::sendKey(xcb_keycode_t code, bool down) { remote.setKey(code - firstKey, down); }

void WaylandKeys::sendButton(xcb_button_t button, bool down) {
    remote.setButton(button == 1 ? BTN_LEFT : button == 2 ? BTN_MIDDLE : BTN_RIGHT, down);
}

// Presses keys only for what all of the person's layouts write alike: GNOME doesn't tell which one is in use where each
// window has its own.
void WaylandTypist::type(const QString &text, Aim aim) {
    if (!isOnTarget(aim))
        return;
    awaitStep();
    const X11Layout layout(keys.x11, X11Layout::Common);
    QList<X11Layout::Key> taps;
    for (const uint character : QString(text).replace("\r\n", "\n").toUcs4()) {
        taps += layout.keys.value(character == '\n' ? XKB_KEY_Return : xkb_utf32_to_keysym(character));
        if (taps.constLast().code == 0)
            return typeByPasting(text, aim);
    }
    // The display knows it only while an X11 program is in front. The lamps follow late, and each piece of the text
    // turns them off and on.
    keys.isCapsLockOn = isCapsLockLit();
    for (; !taps.isEmpty() && isOnTarget(aim); taps.remove(0, std::min(charactersInOneGo, taps.size()))) {
        {
            const std::lock_guard lock(keys.mutex);
            tapAll(taps.mid(0, charactersInOneGo));
        }
        keys.awaitArrival();
    }
}

void WaylandTypist::typeByPasting(const QString &text, Aim aim) {
    keep();
    if (!kept)
        return logLine("⚠️ ", text.size(), " characters are not typed: what was copied could not be given back");
    isPassing = true;
    pasteNow(text, aim);
    isPassing = false;
    giveBackOnceFetched(clock.elapsed() + latestFetching);
}

QString WaylandTypist::selectedInFront() {
    const quint32 front = keys.frontTarget();
    if (!WaylandKeys::isOfWayland(front))
        return X11Typist::selectedInFront();
    if (front != keys.selecting)
        return {};
    return clipboard().readSelected();
}

void WaylandTypist::awaitEffect(const X11Receiver::Windows &before, Clock::Duration restTime) {
    if (!WaylandKeys::isOfWayland(keys.frontTarget()))
        return X11Typist::awaitEffect(before, restTime);
    const bool isStarting = before.all.isEmpty();
    awaitWork(restTime, isStarting ? answersAtRest : 1);
}

// A Wayland program can't be asked how far it is, but has done what it was given, or is through with its start, when it
// has hardly used the processor for so long, or has answered promptly so many times on end.
void WaylandTypist::awaitWork(Clock::Duration restTime, int answers) {
    int prompt = 0;
    const auto isDone = [&] {
        if (hasRested(restTime))
            return true;
        prompt = answersPromptly() ? prompt + 1 : 0;
        return prompt >= answers;
    };
    receiver().waitFor(isDone, longestWork);
}

// Takes so long. True also where nothing tells.
bool WaylandTypist::hasRested(Clock::Duration time) {
    const auto front = running.frontmost();
    const auto workBefore = front ? front->processorTime() : std::nullopt;
    receiver().pause(time);
    return !front || front->hasRested(workBefore, time).value_or(true);
}

bool WaylandTypist::answersPromptly() const {
    const auto front = running.frontmost();
    if (!front || focus.isIn(front->processId) != true)
        return false;
    const Clock::Duration asked = clock.elapsed();
    focus.isBareTerminal(front->processId); // any question would do
    return clock.elapsed() - asked < promptAnswer;
}
