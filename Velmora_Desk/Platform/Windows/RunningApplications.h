#pragma once

#include "Base/Clock.h"
#include "Base/Listeners.h"

#include <QStringList>

#include <memory>
#include <optional>

// A program that has windows on the desktop.
struct RunningApplication {
    QString name;       // as people know it
    QString identifier; // of its desktop entry, such as "org.gnome.Calculator"; the class of its windows if it has none
    QStringList categories;        // of its desktop entry, such as "Calculator"
    qint64 processId = 0;          // 0 when it doesn't say
    bool hasVisibleWindow = false; // an ordinary one that is not minimized
    QList<quint32> windows;        // by their numbers; the one that was in front last is the last
    bool hasEntry = false;
    // The keyboard is in a dialog that needs no answer, and only a key leads past it. Tells only of the one in front.
    bool isInDialog = false;
    // The title of the dialog in which it is instead, when that needs an answer. Where the desktop tells.
    QString question;
    // Of the one in front, where the desktop has no numbers for windows: one that only tells its own apart.
    quint32 ownWindow = 0;

    // The entries of some don't say so.
    bool isCalculator() const { return categories.contains("Calculator") || identifier == "galculator"; }
    bool isFileManager() const {
        return categories.contains("FileManager") || identifier.startsWith("caja") || identifier == "nemo";
    }
    bool isBrowser() const { return categories.contains("WebBrowser"); }
    bool isTerminal() const { return categories.contains("TerminalEmulator"); }

    // How long it has used the processor in all, or its main thread has waited for a turn: who gets none on a busy
    // computer doesn't rest. None when that can't be told.
    std::optional<Clock::Duration> processorTime() const;
    // Whether it has hardly used it since then, in this time; none when that can't be told.
    std::optional<bool> hasRested(std::optional<Clock::Duration> workBefore, Clock::Duration time) const;

    friend bool operator==(const RunningApplication &, const RunningApplication &) = default;
};

// The programs that a person sees on the desktop. Usable from any thread. Reading never waits.
class RunningApplications {
public:
    // The real ones. Call it on the main thread.
    static std::unique_ptr<RunningApplications> create();

    virtual ~RunningApplications() = default;

    // In the order in which they opened their first window.
    virtual QList<RunningApplication> all() const = 0;
    // The one that has the keyboard.
    virtual std::optional<RunningApplication> frontmost() const = 0;

    // Brings the window to the front in which the person used it last, from wherever it is. The keyboard goes past a
    // dialog that doesn't need an answer.
    virtual void activate(const RunningApplication &application) = 0;
    // Brings back what was in front before a window of this program.
    virtual void activatePrevious() = 0;
    // Minimizes its windows.
    virtual void hide(const RunningApplication &application) = 0;
    // Asks it to close its windows. It may first ask the person what to save.
    virtual void quit(const RunningApplication &application) = 0;

    // Hear of it when anything above has changed.
    Listeners changes;
};
