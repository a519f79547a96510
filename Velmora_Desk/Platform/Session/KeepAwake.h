#pragma once

#include <QVariant>

#include <memory>

// While it lives, the computer does not go to sleep; where the login manager refuses that, nothing happens. Making it
// may take some seconds: not on the main thread.
class KeepAwake {
public:
    // `ending`: the person can't shut the computer down either, nor send it to sleep by closing its lid, and is warned
    // when logging out.
    enum Against { sleep, ending };

    // `reason` is shown to whoever wonders why.
    explicit KeepAwake(const QString &reason, Against against = sleep);

private:
    QVariant lock;               // a file of the login manager, which notices when it is closed
    std::shared_ptr<void> login; // the desktop's request to stay logged in
};
