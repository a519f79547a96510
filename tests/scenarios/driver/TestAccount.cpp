/*
 * Plays the services around the program: a Node process for the sign-in, a local web server for
 * the calendar, and a keyring daemon. The constructor points the program's settings at them and
 * installs a browser that merely fetches the address it is given. The sign-in process prints the
 * tokens it hands out, and answer() lets a calendar request through only with one of these.
 */
#include "scenarios/driver/TestAccount.h"

#include "Platform/DBus.h"
#include "scenarios/Program.h"

namespace {

void end(QProcess &process) {
    process.terminate();
    process.waitForFinished();
}

} // namespace

TestAccount::TestAccount(Program &program) {
    server.start("node", {ACCOUNT_SERVER});
    EXPECT_TRUE(eventually([&] { return server.canReadLine(); })) << server.readAllStandardError().constData();
    // The first line printed is the port. It fills %1 only; each later arg() fills the %2 that is
    // left, with "authorize" or "token".
    const QString address = QString("http://127.0.0.1:%1/%2").arg(server.readLine().trimmed().toInt());
    program.setSettings({{"oauthClientId", "velmora"},
                         {"oauthAuthorizationAddress", address.arg("authorize")},
                         {"oauthTokenAddress", address.arg("token")},
                         {"calendarServiceAddress", service.address("/calendar/v3")},
                         {"connectivityProbeAddress", service.address("/generate_204")}});
    program.installApplication("Browser", R"x(node -e "fetch(process.argv[1])" %u)x", "x-scheme-handler/https");
    service.answer = [this](const WebServer::Request &request) { return answer(request); };
}

TestAccount::~TestAccount() {
    end(server);
    end(keyring);
}

void TestAccount::unlockSecretStore() { runSecretStore({"--unlock"}, "password"); }
void TestAccount::lockSecretStore() { runSecretStore({}, {}); }

QByteArray TestAccount::answer(const WebServer::Request &request) {
    // Comes before the check, as the probe needs no token.
    if (request.target == "/generate_204")
        return WebServer::page("", 204);
    // Takes in what has been printed up to now, without waiting, so that a token just given is
    // already known below.
    while (server.canReadLine() || server.waitForReadyRead(0))
        tokens += server.readLine().trimmed().split(' ');
    if (!tokens.contains(request.headers["authorization"].mid(qstrlen("Bearer "))))
        return WebServer::page("", 401);
    const auto [status, body] = calendar.answer(request.method, QUrl::fromEncoded(request.target), request.body);
    return WebServer::page(body, status);
}

void TestAccount::runSecretStore(const QStringList &options, const QByteArray &input) {
    // The old daemon must be gone before the new one can own the name on the bus. On the first
    // call there is none, and this does nothing.
    end(keyring);
    keyring.start("gnome-keyring-daemon", QStringList{"--foreground", "--components=secrets"} + options);
    keyring.write(input);
    // The daemon reads the password up to the end of its input.
    keyring.closeWriteChannel();
    // An owner alone isn't enough: its process must be the one just started, which --foreground
    // keeps as our child.
    EXPECT_TRUE(eventually([this] {
        const QString bus = "org.freedesktop.DBus";
        const QVariant owner = DBus::ask(QDBusConnection::sessionBus(), bus, "/", bus, "GetConnectionUnixProcessID",
                                         {"org.freedesktop.secrets"});
        return owner.isValid() && owner.toLongLong() == keyring.processId();
    }));
}
