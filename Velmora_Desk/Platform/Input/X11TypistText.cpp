#include "Platform/Input/X11Typist.h"

#include "Base/KeyCodes.h"
#include "Base/Log.h"
#include "Platform/Windows/RunningApplications.h"
#include "Platform/Windows/TextFocus.h"
#include "Platform/Windows/X11Selection.h"

namespace {

// So many characters are typed before the program in front has to catch up, and the pointer's buttons get their turn.
constexpr qsizetype charactersInOneGo = 200;
// A program that doesn't tell how far it has read counts as having read its keys after this time.
constexpr auto blindReadingTime = 1s;
constexpr auto tidyUpDelay = 5s;
// An input method gives a shortcut back to the program, which then looks for its letter.
constexpr auto shortcutsLetterTime = 500ms;
constexpr int mostOffers = 3;
// So long may a program be busy with a shortcut for the clipboard: nobody sees it in a Wayland session, and nothing may
// be selected. No key waits so long that a person would notice.
constexpr auto clipboardTime = 500ms, clipboardTimeForKeys = 150ms;
// A program that is busy for longer reads the keys late.
constexpr auto longestClipboardTime = 5s;
// Who has just used a shortcut still holds its modifiers for so long, if not for a reason of their own.
constexpr auto shortcutsHoldTime = 1s;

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
    tidyUp.cancel();
    const bool isRelayed = thread->receiver.hasInputMethod();
    if (isRelayed)
        thread->receiver.awaitInputMethod();
    QList<uint> rest = QString(text).replace("\r\n", "\n").toUcs4();
    while (!rest.isEmpty() && isOnTarget(aim)) {
        const QList<xkb_keysym_t> symbols = symbolsOf(rest.mid(0, isRelayed ? 1 : charactersInOneGo));
        const QList<X11Layout::Key> keys = keyMap.keysFor(symbols);
        tapAll(keys);
        rest.remove(0, keys.size());
        if (isRelayed)
            thread->receiver.awaitInputMethod();
        if (keys.size() == symbols.size()) {
            if (!rest.isEmpty())
                thread->receiver.awaitReading();
        } else if (keysInFront().pasting != ClipboardKeys::FromSelection) {
            awaitFilledKeys();
        } else { // such a terminal never tells how far it has read
            pasteAsSelection(QString::fromUcs4(reinterpret_cast<const char32_t *>(rest.constData()), rest.size()), aim);
            break;
        }
    }
    tidyUpKeyboard();
}

void X11Typist::tidyUpKeyboard() {
    if (!keyMap.hasFilledKeys())
        return;
    Clock::Duration delay = keyMap.hasAddedLetters() ? shortcutsLetterTime : tidyUpDelay;
    if (keyMap.hidesShortcuts())
        delay = thread->receiver.awaitReading() ? Clock::Duration(0) : blindReadingTime;
    tidyUp = later(delay, [this] {
        thread->receiver.awaitReading();
        keyMap.clear();
        x11.flush();
    });
}

Timer X11Typist::later(Clock::Duration delay, Queue::Job job) {
    return clock.after(delay, thread->queue, [this, job = std::move(job)] {
        const std::lock_guard lock(mutex);
        post(job);
    });
}

// Presses the keys alone, whatever modifiers are held or locked.
void X11Typist::tapAll(const QList<X11Layout::Key> &keys) {
    const X11Layout layout(x11);
    const xcb_keycode_t shift = layout.keys.value(XKB_KEY_Shift_L).code;
    const xcb_keycode_t capsLock = isCapsLocked() ? layout.keys.value(XKB_KEY_Caps_Lock).code : 0;
    if (isDraftLate())
        return;
    {
        const std::lock_guard lock(mutex);
        const ModifierKeys before = pressed;
        press({});
        tap(capsLock);
        xkb_layout_index_t used = layout.lockedLayout;
        const auto use = [&](xkb_layout_index_t wanted) {
            if (std::exchange(used, wanted) != wanted)
                keyMap.useLayout(wanted);
        };
        for (const X11Layout::Key &key : keys) {
            use(key.layout.value_or(layout.lockedLayout));
            setKey(key.withShift ? shift : 0, true);
            tap(key.code);
            setKey(key.withShift ? shift : 0, false);
        }
        use(layout.lockedLayout);
        tap(capsLock);
        press(before);
    }
    awaitArrival();
}

// Which window is meant is known before the wait: the person may be just going to another by Alt and Tab.
bool X11Typist::beginText(Aim &aim) {
    if (!isOnTarget(aim))
        return false;
    awaitClipboardShortcut();
    if (aim.reach == Reach::otherPrograms && !draft)
        freeModifiers();
    return true;
}

// With the person's Control, a text would be shortcuts.
void X11Typist::freeModifiers() {
    const auto areFree = [this] {
        const std::lock_guard lock(mutex);
        return modifiersOfOthers().isEmpty();
    };
    if (thread->receiver.waitFor(areFree, shortcutsHoldTime))
        return;
    const std::lock_guard lock(mutex);
    for (const xcb_keycode_t key : modifiersOfOthers())
        setKey(key, false);
}

void X11Typist::awaitFilledKeys() {
    if (!thread->receiver.awaitReading())
        thread->receiver.pause(blindReadingTime);
    // It reads the whole keyboard anew at each filling. If it fell behind, it would hold the pointer at the next click.
    thread->receiver.awaitWindowManager();
    keyMap.markAsRead();
}

void X11Typist::pasteNow(const QString &text, Aim aim) {
    isFetched = isPasting = isFromSelection = false;
    if (!beginText(aim))
        return;
    // The person may copy something in the same moment. Who keeps what is copied may take our place, with the same
    // text.
    int offers = 0;
    do {
        offer(text);
        thread->clipboard.awaitListeners();
    } while (++offers < mostOffers && !clipboard().isOffering() && readSelection(QClipboard::Clipboard) != text);
    const auto pasting = keysInFront().pasting;
    if (pasting == ClipboardKeys::FromSelection)
        pasteAsSelection(text, aim);
    else if (pasting == ClipboardKeys::Usual && !canWriteV())
        pasteWith(KeyCodes::Insert, Modifier::Shift, aim);
    else
        pasteWith(*KeyCodes::of('V'),
                  Modifiers(Modifier::Command).setFlag(Modifier::Shift, pasting == ClipboardKeys::AlsoWithShift), aim);
}

// Undoes, cuts, copies or pastes as is usual in the program that is in front when the turn of this has come.
void X11Typist::pressAsUsualThere(quint16 keyCode, Aim aim) {
    if (!isOnTarget(aim))
        return;
    const auto [copying, pasting] = keysInFront();
    const auto use = clipboardUseOf(Modifier::Command, keyCode);
    const bool isPasting = use == ClipboardUse::Pasting;
    if (!isPasting && copying == ClipboardKeys::OfSelection) { // what stands there can't be changed
        if (use)
            copySelection();
        return;
    }
    if (isPasting && pasting == ClipboardKeys::FromSelection)
        return pasteAsSelection(readSelection(QClipboard::Clipboard), aim);
    if (use)
        noteClipboardShortcut(*use);
    if (keyCode == KeyCodes::of('C') && copying == ClipboardKeys::WithInsert)
        return tapKey(KeyCodes::Insert, Modifier::Command);
    const std::lock_guard lock(mutex);
    pressKey(
        keyCode,
        Modifiers(Modifier::Command).setFlag(Modifier::Shift, isPasting && pasting == ClipboardKeys::AlsoWithShift));
    x11.flush();
}

// Needs what the typist needs, right before the keys.
void X11Typist::noteClipboardShortcut(ClipboardUse use) {
    const auto forget = [this] {
        const std::lock_guard lock(mutex);
        inTurn([this] {
            if (clipboardShortcut && !clipboardShortcut->end.isActive())
                clipboardShortcut.reset();
        });
    };
    clipboardShortcut.reset(
        new ClipboardShortcut{use, clock.elapsed(), clock.after(longestClipboardTime, main, forget)});
}

// What comes next would change the clipboard, or the text, before the program has done its part.
void X11Typist::awaitClipboardShortcut(bool isForKey) {
    if (!clipboardShortcut)
        return;
    auto &[use, since, end, traffic] = *clipboardShortcut;
    const Clock::Duration longest = isForKey ? clipboardTimeForKeys : clipboardTime;
    if (thread->clipboard.awaitUse(use, traffic, since + longest - clock.elapsed()))
        clipboardShortcut.reset();
}

void X11Typist::copySelection() {
    const auto front = running.frontmost();
    const bool isBare = front && focus.isBareTerminal(front->processId);
    if (const QString text = isBare ? QString() : selectedInFront(); !text.isEmpty())
        offer(text);
    else
        logLine("⚠️ No text is selected in this terminal");
}

// Another program's selection stays there when something else comes to the front.
QString X11Typist::selectedInFront() {
    const auto owner = x11.answer(xcb_get_selection_owner_reply, xcb_get_selection_owner(x11, XCB_ATOM_PRIMARY));
    const bool isOfFront = owner && x11.processOf(owner->owner) == x11.processOf(frontWindow());
    return isOfFront ? readSelection(QClipboard::Selection) : QString();
}

// By which programs know the shortcut. Who has only a Russian layout, for example, can't in a Wayland session.
bool X11Typist::canWriteV() const {
    if (canFillKeys())
        return true;
    const X11Layout layout(x11);
    return layout.keys.contains(XKB_KEY_v) || layout.otherKeys.contains(XKB_KEY_v);
}

void X11Typist::pasteAsSelection(const QString &text, Aim aim) {
    isFromSelection = true;
    thread->clipboard.offer(text, QClipboard::Selection);
    thread->clipboard.awaitListeners();
    pasteWith(KeyCodes::Insert, Modifier::Shift, aim);
}

void X11Typist::pasteWith(quint16 keyCode, Modifiers modifiers, Aim aim) {
    if (isDraftLate())
        return;
    if (!isOnTarget(aim)) // offering the text took a while
        return;
    isPasting = true;
    tapKey(keyCode, modifiers);
    awaitArrival();
    isFetched = awaitFetching() || !clipboard().isOffering(); // nobody copies between the keys and their effect
    if (!isFetched)
        logLine("⚠️ The program in front has not taken the text");
}

void X11Typist::tapKey(quint16 keyCode, Modifiers modifiers) {
    const std::lock_guard lock(mutex);
    const ModifierKeys before = pressed;
    pressKey(keyCode, modifiers);
    letGoOf(keyCode);
    press(before);
}

void X11Typist::letGoOf(quint16 keyCode) {
    releaseKey(keyCode);
    if (keyMap.hasAddedLetters())
        post([this] { tidyUpKeyboard(); });
}
