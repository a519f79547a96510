#pragma once

#include <QObject>

#include <memory>

// Whether the computer has a way out of its own network. On the main thread.
class Reachability : public QObject {
    Q_OBJECT

public:
    // The real one.
    static std::unique_ptr<Reachability> create();

    virtual bool isSatisfied() const = 0;

Q_SIGNALS:
    void mayHaveChanged();
};
