#pragma once

#include "Calendar/TestCalendar.h"
#include "support/WebServer.h"

#include <QProcess>

class Program;

// An account with a calendar, a browser whose person agrees to everything, and the desktop's real secret store. The
// program is set up for them.
class TestAccount {
public:
    explicit TestAccount(Program &program);
    ~TestAccount();

    // The first time, this makes the store.
    void unlockSecretStore();
    // Locks the store, with nobody there to give its password.
    void lockSecretStore();

    WebServer service;
    TestCalendar calendar;
    QByteArrayList tokens; // all that were given before the calendar was last asked

private:
    QByteArray answer(const WebServer::Request &request);
    void runSecretStore(const QStringList &options, const QByteArray &input);

    QProcess server, keyring;
};
