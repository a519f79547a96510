#include "Platform/Network/Reachability.h"

#include "Base/Files.h"

#include <QSocketNotifier>

#include <linux/rtnetlink.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

// Whether any line of the kernel's table of routes fits.
bool anyRoute(const char *table, bool (*fits)(const QList<QByteArray> &fields)) {
    const QList<QByteArray> lines = contentOf(table).split('\n');
    return std::any_of(lines.begin(), lines.end(),
                       [&](const auto &line) { return fits(line.simplified().split(' ')); });
}

class RoutingTables : public Reachability {
public:
    RoutingTables()
        : routes(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE), QSocketNotifier::Read) {
        sockaddr_nl address = {};
        address.nl_family = AF_NETLINK;
        address.nl_groups = RTMGRP_IPV4_ROUTE | RTMGRP_IPV6_ROUTE;
        bind(int(routes.socket()), reinterpret_cast<sockaddr *>(&address), sizeof address);
        connect(&routes, &QSocketNotifier::activated, this, &RoutingTables::drain);
    }

    ~RoutingTables() override {
        routes.setEnabled(false);
        close(int(routes.socket()));
    }

    // The way out is the default route.
    bool isSatisfied() const override {
        return anyRoute(
                   "/proc/net/route",
                   [](const auto &fields) { return fields.value(1) == "00000000" && fields.value(7) == "00000000"; }) ||
               anyRoute("/proc/net/ipv6_route", [](const auto &fields) {
                   return fields.value(0) == QByteArray(32, '0') && fields.value(1) == "00" &&
                          fields.constLast() != "lo";
               });
    }

private:
    void drain() {
        char messages[8192];
        while (recv(int(routes.socket()), messages, sizeof messages, 0) > 0) {
        }
        Q_EMIT mayHaveChanged();
    }

    QSocketNotifier routes; // the system tells of changes here
};

} // namespace

std::unique_ptr<Reachability> Reachability::create() { return std::make_unique<RoutingTables>(); }
