#pragma once

#include <QObject>

#include <memory>

// The one road to the program's end, whoever asks for it: the person, a signal, the desktop, a new copy. What must not
// be cut short holds the end up. Main thread only.
//
//     writing = quitting.hold("The device is being updated. Velmora Desk quits when that is done.");
class Quitting : public QObject {
    Q_OBJECT

public:
    // The program doesn't end while this is kept.
    using Hold = std::shared_ptr<void>;

    // The person is told `reason` when the end has to wait.
    [[nodiscard]] Hold hold(const QString &reason);

    void request();

Q_SIGNALS:
    void postponed(const QString &reason);
    // Asked for, and nothing holds it up any more.
    void due();

private:
    void release(const QString &reason);

    QStringList reasons; // one for each hold
    bool requested = false;
};
