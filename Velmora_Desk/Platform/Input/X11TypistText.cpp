#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Windows/Compositor.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"
#include "Platform/Windows/X11Selection.h"

namespace {

// So many characters are typed before the program in front has to catch up, and the pointer's buttons get their turn.
constexpr qsizetype charactersInOneGo = 200;
// A program that doesn't tell how far it has read counts as having read its keys after this time. An input method may
// also have given them back by then.
constexpr auto blindReadingTime = 1s;
constexpr int mostOffers = 3;
// How long a program may take to ask for a pasted text: if it is known to have read the keys for pasting, and if not.
constexpr auto fetchingTime = 1s, blindFetchingTime = 3s;
// The same for a window that didn't ask for the last text: it may have had no text field then, but have one now.
constexpr auto unwillingFetchingTime = 200ms;
constexpr auto givingBackPause = 500ms;
// Programs put a text in its place a moment after they have got it for the last time.
constexpr Clock::Duration insertingTime = 50ms, longestInsertingTime = 5s;

QList<xkb_keysym_t> symbolsOf(const QList<uint> &characters) {
    QList<xkb_keysym_t> symbols;
    for (const uint character : characters)
        symbols += character == '\n' ? XKB_KEY_Return : xkb_utf32_to_keysym(character);
    return symbols;
}

} // namespace

void X11Typist::type(const QString &text, Aim aim) {
    if (!beginText(aim))
        return;
    freeModifiers(aim);
    tidyUp.cancel();
    const bool isRelayed = receiver().hasInputMethod();
    if (isRelayed)
        receiver().awaitActing();
    QList<uint> rest = QString(text).replace("\r\n", "\n").toUcs4();
    while (!rest.isEmpty() && isOnTarget(aim)) {
        const QList<xkb_keysym_t> symbols = symbolsOf(rest.mid(0, isRelayed ? 1 : charactersInOneGo));
        std::unique_lock lock(keys.mutex);
        const QList<X11Layout::Key> taps = keys.keyMap.keysFor(symbols, this); // fewer if too many have to be filled
        if (!isDraftLate())
            tapAll(taps);
        lock.unlock();
        rest.remove(0, taps.size());
        if (isRelayed)
            receiver().awaitActing();
        if (taps.size() == symbols.size()) {
            if (!rest.isEmpty())
                receiver().awaitReading();
        } else if (keysInFront().pasting != ClipboardKeys::FromSelection) {
            if (!awaitFilledKeys())
                break;
        } else { // such a terminal never tells how far it has read
            pasteAsSelection(QString::fromUcs4(reinterpret_cast<const char32_t *>(rest.constData()), rest.size()), aim);
            break;
        }
    }
    tidyUpKeyboard();
}

void X11Typist::tidyUpKeyboard() {
    std::unique_lock lock(keys.mutex);
    if (!keys.keyMap.hasFilledKeys())
        return;
    const bool hidesShortcuts = keys.keyMap.hidesShortcuts();
    lock.unlock();
    const bool canGoNow = hidesShortcuts && receiver().awaitReading();
    tidyUp = later(canGoNow ? Clock::Duration(0) : blindReadingTime, [this] {
        receiver().awaitReading();
        const std::lock_guard lock(keys.mutex);
        keys.keyMap.markAsRead(this);
        // While the keyboard changes, desktops miss the person's shortcuts: what is in nobody's way stays.
        if (keys.keyMap.isInTheWay() && keys.keyMap.isRead())
            keys.keyMap.clear();
    });
}

Timer X11Typist::later(Clock::Duration delay, Queue::Job job) {
    return clock.after(delay, thread->queue, [this, job = std::move(job)] {
        const std::lock_guard lock(keys.mutex);
        post(job);
    });
}

// Presses the keys alone, whatever modifiers are held or locked.
void X11Typist::tapAll(const QList<X11Layout::Key> &taps) {
    const X11Layout layout(keys.x11);
    const xcb_keycode_t shift = layout.keys.value(XKB_KEY_Shift_L).code;
    const xcb_keycode_t capsLock = keys.isCapsLocked() ? layout.keys.value(XKB_KEY_Caps_Lock).code : 0;
    const X11Keys::ModifierKeys before = keys.pressed;
    keys.press({});
    keys.tap(capsLock);
    xkb_layout_index_t used = layout.lockedLayout;
    const auto use = [&](xkb_layout_index_t wanted) {
        if (std::exchange(used, wanted) != wanted)
            keys.keyMap.useLayout(wanted);
    };
    for (const X11Layout::Key &key : taps) {
        use(key.layout.value_or(layout.lockedLayout));
        keys.setKey(key.withShift ? shift : 0, true);
        keys.tap(key.code);
        keys.setKey(key.withShift ? shift : 0, false);
    }
    use(layout.lockedLayout);
    keys.tap(capsLock);
    keys.press(before);
}

// Which window is meant is known before the wait: the person may be just going to another by Alt and Tab.
bool X11Typist::beginText(Aim &aim) {
    if (!isOnTarget(aim))
        return false;
    awaitStep();
    return true;
}

// False when the program hangs and is left: what it has still to read must not be changed.
bool X11Typist::awaitFilledKeys() {
    if (!receiver().awaitReading())
        receiver().pause(blindReadingTime);
    if (receiver().isLeft())
        return false;
    // It reads the whole keyboard anew at each filling. If it fell behind, it would hold the pointer at the next click.
    receiver().awaitWindowManager();
    const std::lock_guard lock(keys.mutex);
    keys.keyMap.markAsRead(this);
    return true;
}

void X11Typist::pasteNow(const QString &text, Aim aim) {
    pastedFrom = nullptr;
    givingBack.cancel();
    if (!beginText(aim))
        return;
    std::unique_lock turn(keys.pasting, std::defer_lock);
    receiver().waitFor([&] { return turn.try_lock(); }, blindFetchingTime); // for another's text
    pasted = text;
    offer(copiedText(text));
    // The person has just copied something.
    for (int offers = 1; offers < mostOffers && !*keys.isEnding && !isTextThere(); ++offers) {
        if (isPatient)
            keep();
        offer(copiedText(text));
    }
    ClipboardKeys there = keysInFront();
    // What somebody types while the keys are on their way to a Wayland program comes between them: with Control, an "a"
    // selects everything. GNOME's search, while empty, heeds only keys with a letter.
    if (draft && there.pasting == ClipboardKeys::Usual && !keys.canFillKeys() && !isOverviewOpen())
        there.pasting = ClipboardKeys::WithShiftAndInsert;
    if (there.pasting == ClipboardKeys::FromSelection)
        pasteAsSelection(text, aim);
    else
        pasteFrom(clipboard(), there, aim);
}

void X11Typist::offer(Copied copied) {
    if (isPassing)
        copied.insert(secrecyHint, "secret");
    clipboard().offer(copied);
    clipboard().awaitTelling(clock);
}

// Also when who keeps what is copied has taken our place.
bool X11Typist::isTextThere() const {
    return clipboard().isOffering() || readSelection(QClipboard::Clipboard) == pasted;
}

void X11Typist::keep() {
    if (!kept || !isTextThere())
        kept = clipboard().read();
}

void X11Typist::giveBack() {
    if (kept && isTextThere()) {
        kept->insert(givenBackHint, "1");
        kept->insert(ownHint, "1");
        clipboard().offer(*kept);
    }
    kept.reset();
}

// What the person has copied comes back behind that text, unless they have copied something else by then. A slow
// program fetches it late, and would get the other in its place. Where nobody takes it, the person soon pastes
// themselves, most often elsewhere.
void X11Typist::giveBackOnceFetched(Clock::Duration end) {
    const bool isElsewhere = unwilling.value_or(0) && keys.frontTarget() != unwilling;
    if (!pastedFrom || !isTextThere() || hasFetchedText() || isElsewhere || clock.elapsed() >= end)
        giveBack();
    else
        givingBack = later(givingBackPause, [=, this] { giveBackOnceFetched(end); });
}

void X11Typist::copySelection() {
    const auto front = running.frontmost();
    const bool isBare = front && focus.isBareTerminal(front->processId);
    const QString text = isBare ? QString() : selectedInFront();
    if (text.isEmpty())
        return logLine("⚠️ No text is selected in this terminal");
    offer({{"text/plain", text.toUtf8()}}); // it is the person who copies that
    kept.reset();                           // the next "Paste" means this
}

// Another program's selection stays there when something else comes to the front.
QString X11Typist::selectedInFront() {
    const X11Connection &x11 = keys.x11;
    const bool isOfFront = x11.processOf(x11.ownerOf(XCB_ATOM_PRIMARY)) == x11.processOf(keys.frontTarget());
    return isOfFront ? readSelection(QClipboard::Selection) : QString();
}

void X11Typist::pasteAsSelection(const QString &text, Aim aim) {
    thread->clipboard.offer(copiedText(text), QClipboard::Selection);
    thread->clipboard.awaitTelling(clock);
    pasteFrom(thread->clipboard, {.pasting = ClipboardKeys::FromSelection}, aim);
}

void X11Typist::pasteFrom(SharedClipboard &from, const ClipboardKeys &there, Aim aim) {
    if (const std::lock_guard lock(keys.mutex); isDraftLate())
        return;
    freeModifiers(aim);
    if (receiver().isLeft() || !isOnTarget(aim)) // offering the text took a while, or was given up
        return;
    pastedFrom = &from;
    const auto [keyCode, modifiers] = there.keyFor(*KeyCodes::of('V'));
    tapKey(keyCode, modifiers);
    const quint32 window = keys.frontTarget();
    const auto front = running.frontmost();
    const bool isWilling = window != unwilling || (front && focus.isIn(front->processId) == true);
    const auto usual = receiver().awaitActing() ? fetchingTime : blindFetchingTime;
    const bool isFetched = awaitPasting(from, isWilling ? usual : unwillingFetchingTime) || hasFetchedText();
    unwilling = isFetched || keys.frontTarget() != window ? std::nullopt : std::optional(window);
    if (!isFetched)
        logLine("⚠️ The program in front has not taken the text");
}

// Until the program in front has got what it pastes, and has put it in its place. False when it hasn't got it.
bool X11Typist::awaitPasting(SharedClipboard &from, Clock::Duration longest) {
    const quint32 window = keys.frontTarget();
    const Clock::Duration start = clock.elapsed();
    receiver().waitFor([&] { return from.isFetched() || keys.frontTarget() != window; }, longest);
    if (!from.isFetched())
        return false;
    // Who is busy takes longer for this, too.
    const Clock::Duration rest = std::max({insertingTime, pace, 2 * (clock.elapsed() - start)});
    const Clock::Duration end = start + (isPatient ? longestInsertingTime : longest);
    for (int fetches = 0; fetches != from.fetches() && clock.elapsed() < end;) {
        fetches = from.fetches();
        receiver().pause(std::min(rest, end - clock.elapsed()));
    }
    return true;
}
