#pragma once

#include <QVariant>

// While it lives, the computer does not go to sleep; where the login manager refuses that, nothing happens. Making it
// may take a second: not on the main thread.
class KeepAwake {
public:
    // `reason` is shown to whoever wonders why.
    explicit KeepAwake(const QString &reason);

private:
    QVariant lock; // a file of the login manager, which notices when it is closed
};
