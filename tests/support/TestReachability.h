#pragma once

#include "Platform/Network/Reachability.h"

// A computer that is online until the test says otherwise.
class TestReachability : public Reachability {
public:
    bool isSatisfied() const override { return isOnline; }

    void setOnline(bool online) {
        isOnline = online;
        Q_EMIT mayHaveChanged();
    }

private:
    bool isOnline = true;
};
