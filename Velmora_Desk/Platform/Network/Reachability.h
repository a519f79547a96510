#pragma once

#include <QSocketNotifier>

// Whether the computer has a way out of its own network. On the main thread.
class Reachability : public QObject {
    Q_OBJECT

public:
    Reachability();
    ~Reachability() override;

    bool isSatisfied() const;

Q_SIGNALS:
    void mayHaveChanged();

private:
    void drain();

    QSocketNotifier routes; // the system tells of changes here
};
