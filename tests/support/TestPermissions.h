/*
 * Answers from one switch, `granted`, so input control and automation are allowed or denied
 * together, and the person is never asked.
 */
#pragma once

#include "Platform/Session/Permissions.h"

// What a test says may be done.
struct TestPermissions : Permissions {
    bool granted = true;

    bool canControlInput() override { return granted; }
    Automation canAutomate() override { return {granted ? Automation::Granted : Automation::Denied}; }
    bool isWayland() override { return false; }
    Question questionForInput() override { return Question::Never; }
    void askForInput() override {}
};
