#pragma once

#include "Platform/BackgroundReading.h"
#include "Platform/Windows/TextFocus.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QHash>
#include <QSet>

// What programs tell on the accessibility bus about the element that has their focus.
class AccessibleTextFocus : public QObject, public TextFocus {
    Q_OBJECT

public:
    AccessibleTextFocus(Clock &clock, Queue &main);
    ~AccessibleTextFocus() override;

    bool isIn(qint64 processId) const override { return writing.get().contains(processId); }

private:
    Q_SLOT void focusChanged(const QDBusMessage &event);
    Q_SLOT void ownerChanged(const QString &program, const QString &before, const QString &now);
    Q_SLOT void programsChanged();
    void lookAt(const QString &program, const QString &element);

    QSet<qint64> read();
    void connectToBus();
    bool takesText(QString program, QString element) const;

    Clock &clock;
    Queue &main;
    Timer secondLook;
    QHash<QString, QString> focused; // by program, as the bus names it

    std::mutex mutex;
    QHash<QString, QString> changed; // of these, what the reading has still to look at

    // Only for the reading.
    QDBusConnection bus{QString()};
    QHash<QString, qint64> processes; // of the programs whose focus takes text

    BackgroundReading<QSet<qint64>> writing;
};
