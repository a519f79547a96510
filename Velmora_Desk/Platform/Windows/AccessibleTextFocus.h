#pragma once

#include "Platform/BackgroundReading.h"
#include "Platform/Windows/AccessibleElement.h"
#include "Platform/Windows/TextFocus.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QHash>
#include <QSet>

// What programs tell on the accessibility bus about the element that has their focus. This one is never asked: it could
// wait for its own answer.
class AccessibleTextFocus : public QObject, public TextFocus {
    Q_OBJECT

public:
    AccessibleTextFocus(Clock &clock, Queue &main);

    void ask(qint64 processId) override;
    std::optional<bool> isIn(qint64 processId) const override;
    std::optional<bool> isInTerminal(qint64 processId) const override;
    bool isInDrawing(qint64 processId) const override;
    bool isInTable(qint64 processId) const override;
    QString cellIn(qint64 processId) const override;
    bool knows(qint64 processId) override;
    QList<quint16> keysToLeaveSelection(qint64 processId) override;
    bool isBareTerminal(qint64 processId) const override;
    Place notePlace(qint64 processId) override;

private:
    struct TextField : AccessibleElement {
        bool isTerminal, isTable;
    };
    // By process, the elements that have the focus and take text.
    struct TextFields : QHash<qint64, std::optional<TextField>> {
        QHash<QString, qint64> drawing; // the processes of programs that draw what has theirs
    };

    Q_SLOT void focusChanged(const QDBusMessage &event);
    Q_SLOT void cellChanged(const QDBusMessage &event);
    Q_SLOT void ownerChanged(const QString &program, const QString &before, const QString &now);
    Q_SLOT void programsChanged();
    void askAgain(qsizetype attempt);
    void askLater(qsizetype attempt);

    TextFields read();
    std::optional<TextField> textFieldOf(const QString &program) const;
    void connectToBus();
    void search(qint64 processId);
    void findFocusIn(const AccessibleElement &program);
    void setFocused(const QString &program, const QString &path);

    Clock &clock;
    Queue &main;
    qint64 askedProcess = 0;
    std::atomic<qint64> undecidedProcess = 0;
    std::atomic<bool> isInOurs = false;
    Timer nextQuestion, decision, secondLook;

    mutable std::mutex mutex;
    QHash<QString, QString> cells; // the last one in each program's tables; with it

    // Only for the reading. Programs are known by the names that the bus gives them.
    QDBusConnection bus{QString()};
    AccessibleEvents requested{{}};
    bool areProgramsNew = false;
    QHash<QString, QStringList> focused; // the paths of each program's elements that had it last, the newest first
    QSet<QString> changed;               // the programs that are still to be looked at
    TextFields fields;
    qint64 soughtProcess = 0;

    BackgroundReading<TextFields> writing;
};
