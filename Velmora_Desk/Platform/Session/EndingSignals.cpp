#include "Platform/Session/EndingSignals.h"

#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <sys/eventfd.h>
#include <unistd.h>

namespace {

int arrivals;

void notify(int) {
    const quint64 one = 1;
    [[maybe_unused]] const auto written = write(arrivals, &one, sizeof one);
}

} // namespace

void quitOnEndingSignals() {
    arrivals = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    const auto notifier = new QSocketNotifier(arrivals, QSocketNotifier::Read, qApp);
    QObject::connect(notifier, &QSocketNotifier::activated, qApp, [] { QCoreApplication::exit(); });

    struct sigaction action = {};
    action.sa_handler = notify;
    action.sa_flags = SA_RESTART;
    for (const int signal : {SIGTERM, SIGINT, SIGHUP})
        sigaction(signal, &action, nullptr);
}
