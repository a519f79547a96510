#pragma once

#include "Base/Queue.h"
#include "Persistence/OtherApplicationDBManager.h"
#include "Platform/Programs/InstalledApplications.h"
#include "State/AppConstants.h"

// Finds out which applications this computer has, and gives those outside the catalogue their ids.
class ApplicationLists {
public:
    // The search runs on `worker`; its result gets to `constants` on `main`.
    ApplicationLists(AppConstants &constants, OtherApplicationDBManager &others, Queue &worker, Queue &main)
        : constants(constants), others(others), worker(worker), main(main) {}

    // Reads the three lists of `constants` anew, and then calls `completion`, if given, on the main thread.
    void refresh(std::function<void()> completion = {});

private:
    struct Lists {
        QList<ApplicationData> known, installed;
        Rows<ApplicationData> other;
    };

    Lists read();
    void keepOthersInStep(const QList<ApplicationData> &known, const QList<InstalledApplication> &rest);

    AppConstants &constants;
    OtherApplicationDBManager &others;
    Queue &worker;
    Queue &main;
};
