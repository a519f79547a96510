/*
 * Shows a window whose widgets can be made to behave like those of various awkward programs, and
 * reports what text has arrived in them. Lines from standard input are looked up in `orders` or
 * matched by their first word; most move the focus, set a switch that `TextField` looks at on its
 * next keys, or send signals on a bus. The "say" orders write a field's text to standard output.
 * All of it runs in one thread, so a sleep in one place holds up everything else, including
 * answers to other programs.
 */
#include "Platform/Windows/X11Selection.h"

#include <QAccessible>
#include <QAccessibleWidget>
#include <QApplication>
#include <QClipboard>
#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusVariant>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMimeData>
#include <QProcess>
#include <QPushButton>
#include <QShortcut>
#include <QSocketNotifier>
#include <QThread>
#include <QTimer>
#include <QVBoxLayout>

#include <csignal>
#include <iostream>

// A text field whose switches are tried from top to bottom, and the first that takes the key ends
// the handling. For a paste, `isLate` therefore goes before `fetchesAgain`, and that before
// `fetch`; relaying comes last. `dawdles` only delays, and the key then goes on to the rest.
struct TextField : QLineEdit {
    void keyPressEvent(QKeyEvent *event) override {
        const bool isModifier = event->text().isEmpty();
        // The gap is measured from the key before, even if that one was dropped: of keys at 1000,
        // 1100 and 1200 ms only the first is taken. Keys without text neither count nor are
        // dropped.
        if (dropsHastyKeys && !isModifier && event->timestamp() - std::exchange(lastKey, event->timestamp()) < 150)
            return;
        // The exchange clears the switch, so a single key is held up.
        if (std::exchange(dawdles, false))
            QThread::msleep(1500);
        if (isLate && event->matches(QKeySequence::Paste))
            return QTimer::singleShot(20, this, &QLineEdit::paste);
        if (isLate && event->matches(QKeySequence::Cut))
            return QTimer::singleShot(20, this, &QLineEdit::cut);
        if (fetchesAgain && event->matches(QKeySequence::Paste))
            return fetchAgain(4);
        if (fetch && event->matches(QKeySequence::Paste))
            return insert(fetch());
        if (!isRelayed)
            return QLineEdit::keyPressEvent(event);
        // Each key is put in front, and each queued call takes from the front. If "a" and "b" both
        // come before the first call runs, the list is "b", "a" and the field gets "ba".
        relayed.prepend(event->text());
        QMetaObject::invokeMethod(
            this, [this] { insert(relayed.takeFirst()); }, Qt::QueuedConnection);
    }
    // As browsers do, which answer all questions meanwhile.
    void fetchAgain(int times) {
        // Started with 4, it reads the clipboard five times over about 400 ms and inserts only
        // what the last reading gave. Between the readings the event loop runs.
        const QString text = QApplication::clipboard()->text();
        if (times == 0)
            return insert(text);
        QTimer::singleShot(100, this, [=, this] { fetchAgain(times - 1); });
    }
    bool fetchesAgain = false;
    bool dropsHastyKeys = false;
    quint64 lastKey = 0;
    bool dawdles = false;           // over the next key
    bool isLate = false;            // with the clipboard, and acts on other keys meanwhile, as GTK's fields do
    std::function<QString()> fetch; // what is pasted, if not as usual
    // An input method gets the keys, and the last one comes back first.
    bool isRelayed = false;
    QStringList relayed;
};

struct Terminal : QWidget {
    Terminal() { setFocusPolicy(Qt::StrongFocus); }
    QAccessible::Role role = QAccessible::Terminal;
};

struct AccessibleTerminal : QAccessibleWidget {
    using QAccessibleWidget::QAccessibleWidget;
    // Looked up anew at each question, so an order that changes the widget's role takes effect
    // without a new interface.
    QAccessible::Role role() const override { return static_cast<Terminal *>(widget())->role; }
    QAccessible::State state() const override {
        QAccessible::State state = QAccessibleWidget::state();
        state.editable = role() == QAccessible::Table;
        return state;
    }
};

QAccessibleInterface *describeTerminal(const QString &, QObject *object) {
    const auto terminal = dynamic_cast<Terminal *>(object);
    // With null for other objects, Qt goes on to describe them in its usual way.
    return terminal ? new AccessibleTerminal(terminal) : nullptr;
}

QString fetchByAnotherProcess() {
    QProcess process;
    process.start("xclip", {"-out", "-selection", "clipboard"});
    // This blocks the event loop, so the window handles no events until xclip is done.
    process.waitForFinished();
    return process.readAll();
}

// Stops the program that is asked for it.
struct TextNeverHandedOver : QMimeData {
    QStringList formats() const override { return {"text/plain"}; }
    // The format is promised at once, but the text is made only when someone asks for it. At that
    // moment the whole process stops, and whoever asked is left waiting.
    QVariant retrieveData(const QString &, QMetaType) const override { return raise(SIGSTOP); }
};

// Another program for the tests: a window with a text field and a button. It is named by its first argument, does what
// each line of its input says, and ends with its input; with a second argument, when its window is closed. If that is
// "late", the text field takes nothing for a while.
int main(int argc, char **argv) {
    std::ios::sync_with_stdio(false); // else the second of two orders that come together is overlooked
    QApplication application(argc, argv);
    application.setApplicationName(argv[1]);

    QWidget window;
    TextField text;
    QPushButton button("Button");
    QAccessible::installFactory(describeTerminal);
    Terminal terminal;
    QFrame frame; // it says that it has the focus, too
    frame.setFixedHeight(1);
    frame.setFocusProxy(&text);
    QWidget drawing;
    QVBoxLayout layout(&window);
    layout.addWidget(&frame);
    layout.addWidget(&text);
    layout.addWidget(&button);
    layout.addWidget(&terminal);
    layout.addWidget(&drawing);
    if (argc > 2 && argv[2] == std::string("late")) {
        text.setEnabled(false);
        QTimer::singleShot(1500, [&] {
            text.setEnabled(true);
            text.setFocus();
        });
    }
    window.show();

    // As some mail programs do: it asks another process of theirs first, and shows the window when it is filled.
    QLineEdit letter;
    letter.setWindowFlag(Qt::Dialog);
    QShortcut newLetter(QKeySequence::New, &window, [&] {
        QTimer::singleShot(60, [&] {
            // This creates the native window already, 200 ms before it is shown.
            letter.winId();
            QTimer::singleShot(200, &letter, &QWidget::show);
        });
    });
    // As GTK's dialogs do, which show first that their button is pressed.
    QObject::connect(&letter, &QLineEdit::returnPressed, [&] { QTimer::singleShot(500, &letter, &QWidget::close); });

    // The desktop shows the dialogs of others.
    QShortcut chooseFile(QKeySequence::Open, &window, [] {
        auto question =
            QDBusMessage::createMethodCall("org.freedesktop.portal.Desktop", "/org/freedesktop/portal/desktop",
                                           "org.freedesktop.portal.FileChooser", "OpenFile");
        question.setArguments({"", "", QVariantMap{{"handle_token", "dialog"}}});
        // Sent without waiting for a reply, so the window goes on handling keys while the dialog
        // is open.
        QDBusConnection::sessionBus().send(question);
    });

    const auto tellBus = [](const QString &event, const QString &detail, int number) {
        // This constructor only looks up a connection by its name and opens none, so one called
        // "a11y" must exist already.
        QDBusConnection("a11y").send(QDBusMessage::createSignal("/place", "org.a11y.atspi.Event.Object", event)
                                     << detail << number << 0 << QVariant::fromValue(QDBusVariant(0)));
    };

    // Once all keys are there that the display has already sent.
    const auto say = [&](const QLineEdit &field) {
        application.sync();
        // `std::endl` also flushes; without that the line could stay in the buffer while a test
        // waits for it.
        std::cout << field.text().toStdString() << std::endl;
    };
    const QHash<QString, std::function<void()>> orders = {
        {"text", [&] { text.setFocus(); }},
        {"terminal", [&] { terminal.setFocus(); }},
        {"take the terminal for a text", [&] { terminal.role = QAccessible::EditableText; }},
        {"know the terminal", [&] { terminal.role = QAccessible::Terminal; }},
        {"say text", [&] { say(text); }},
        {"say letter", [&] { say(letter); }},
        {"dawdle", [&] { text.dawdles = true; }},
        {"start",
         [&] {
             text.setEnabled(false);
             // Imitates a busy start: of every 150 ms the program sleeps 140, so events get
             // through only in short gaps. After 1500 ms the field is enabled and takes the focus.
             for (int step = 0; step < 10; ++step)
                 QTimer::singleShot(150 * step, [] { QThread::msleep(140); });
             QTimer::singleShot(1500, [&] {
                 text.setEnabled(true);
                 text.setFocus();
             });
         }},
        {"cut and paste late", [&] { text.isLate = true; }},
        {"relay", [&] { text.isRelayed = true; }},
        {"button", [&] { button.setFocus(); }},
        {"drawing", [&] { drawing.setFocus(); }},
        {"text, but tell of buttons",
         [&] {
             text.setFocus();
             for (int count = 0; count < 3; ++count) {
                 // These buttons are never given the focus; only the event claims it, while the
                 // text field keeps it.
                 QAccessibleEvent event(new QPushButton(&window), QAccessible::Focus);
                 QAccessible::updateAccessibility(&event);
             }
         }},
        {"another text, but tell only what was left",
         [&] {
             // While the empty handler is in place, the move of the focus to the new field goes
             // untold. The former handler must be back before later orders; the signal below then
             // tells only of a focus that was lost.
             const auto tell = QAccessible::installUpdateHandler([](QAccessibleEvent *) {});
             const auto other = new QLineEdit;
             layout.addWidget(other);
             other->setFocus();
             QAccessible::installUpdateHandler(tell);
             tellBus("StateChanged", "focused", 0);
         }},
        {"minimize", [&] { window.showMinimized(); }},
        {"activate", [&] { window.showNormal(), window.activateWindow(); }},
        {"drop hasty keys", [&] { text.dropsHastyKeys = true; }},
        {"fetch again and again", [&] { text.fetchesAgain = true; }},
        {"fetch by another connection", [&] { text.fetch = [] { return readSelection(QClipboard::Clipboard); }; }},
        {"fetch by another process", [&] { text.fetch = fetchByAnotherProcess; }},
        {"keep what is copied",
         [&] {
             // Fetches the text as soon as the clipboard changes, without waiting for a paste.
             QObject::connect(QApplication::clipboard(), &QClipboard::dataChanged,
                              [&] { window.setWindowTitle(QApplication::clipboard()->text()); });
         }},
        {"be the input method", [] { QDBusConnection::sessionBus().registerService("org.freedesktop.IBus"); }},
        {"copy and hang", [&] { QApplication::clipboard()->setMimeData(new TextNeverHandedOver); }},
        {"close", [&] { window.close(); }},
    };
    QSocketNotifier input(0, QSocketNotifier::Read);
    // Orders are heeded only when the name is the sole argument. Otherwise the input is left
    // unread, and its end doesn't quit the program.
    input.setEnabled(argc == 2);
    QObject::connect(&input, &QSocketNotifier::activated, [&] {
        do {
            std::string line;
            // The end of the input ends the program.
            if (!std::getline(std::cin, line))
                return application.quit();
            const QString order = QString::fromStdString(line);
            if (orders.contains(order))
                orders[order]();
            else if (order.startsWith("copy "))
                QApplication::clipboard()->setText(order.sliced(5));
            else if (order.startsWith("cell ")) {
                // "cell 5" tells of the descendant with index 5 and then turns the terminal into a
                // table, which `AccessibleTerminal` also reports as editable. An order that
                // changes the role back is needed to get a terminal again.
                tellBus("ActiveDescendantChanged", "", order.sliced(5).toInt());
                terminal.role = QAccessible::Table;
                terminal.setFocus();
            } else if (order.startsWith("correct "))
                QObject::connect(&text, &QLineEdit::textEdited, [&text, words = order.split('"')](QString now) {
                    if (now.contains(words[1]))
                        text.setText(now.replace(words[1], words[3]));
                });
        } while (std::cin.rdbuf()->in_avail() > 0);
    });
    return application.exec();
}
