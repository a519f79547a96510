#pragma once

#include "State/Published.h"
#include "ViewModels/ScreenServices.h"

// The root of the stack: greets a new person. Who has a profile goes on to the connection by itself.
class SetupScreen : public Screen {
    Q_OBJECT

    // Whether there is a profile isn't known yet.
    PUBLISHED(bool, showLoading, true)
    // Where the program can't store anything; empty when it can.
    PUBLISHED(QString, unwritableFolder)
    // The greeting makes way for the next screen.
    PUBLISHED(bool, isAnimating, false)

public:
    explicit SetupScreen(const ScreenServices &services) : services(services) {}

    void appear() override;

    Q_INVOKABLE void startSetup();

private:
    void loadUsersOnAppear();
    void rerouteToBluetoothScanIfIdle();

    const ScreenServices &services;
    Timer loading, departure;
};
