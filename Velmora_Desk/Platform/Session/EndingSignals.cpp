/*
 * Brings several ways of ending together in one callback. A signal only adds to an eventfd, whose
 * notifier then calls `quit` from the event loop; an event filter calls it for Qt's quit event.
 * SuddenEnd stands apart: it hooks into `exit`, and is disarmed when it is destroyed.
 */
#include "Platform/Session/EndingSignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <cstdlib>
#include <sys/eventfd.h>
#include <unistd.h>
#include <utility>

namespace {

int arrivals;
std::function<void()> *wordsAtExit = nullptr;

void notify(int) {
    // A signal handler may only make async-signal-safe calls: `write` is one, `quit` need not be.
    const quint64 one = 1;
    [[maybe_unused]] const auto written = write(arrivals, &one, sizeof one);
}

// Catches the request to quit, which Qt would answer by closing the windows and leaving the event loop.
class QuitFilter : public QObject {
public:
    explicit QuitFilter(std::function<void()> quit) : QObject(qApp), quit(std::move(quit)) {
        qApp->installEventFilter(this);
    }

    bool eventFilter(QObject *, QEvent *event) override {
        if (event->type() != QEvent::Quit)
            return false;
        quit();
        return true;
    }

private:
    const std::function<void()> quit;
};

} // namespace

void onEndingRequests(std::function<void()> quit) {
    new QuitFilter(quit);

    arrivals = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    const auto notifier = new QSocketNotifier(arrivals, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [quit] {
        eventfd_t count;
        // Reading sets the counter back to zero, or the notifier would fire again at once. Two
        // signals before this make one call.
        eventfd_read(arrivals, &count);
        quit();
    });

    struct sigaction action = {};
    action.sa_handler = notify;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        sigaction(signal, &action, nullptr);
}

SuddenEnd::SuddenEnd(std::function<void()> lastWords) {
    wordsAtExit = new std::function(std::move(lastWords));
    std::atexit([] {
        if (!wordsAtExit)
            return;
        (*wordsAtExit)();
        std::_Exit(EXIT_FAILURE); // the other threads still run: nothing may be taken apart under them
    });
}

// An atexit function can't be withdrawn, so the null pointer tells it to do nothing.
SuddenEnd::~SuddenEnd() { delete std::exchange(wordsAtExit, nullptr); }
