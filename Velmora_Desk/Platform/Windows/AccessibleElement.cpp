#include "Platform/Windows/AccessibleElement.h"

#include "Base/Files.h"
#include "Base/KeyCodes.h"
#include "Platform/DBus.h"
#include "Platform/Programs/ProcessGroup.h"

#include <QDBusError>
#include <QDBusVariant>

namespace {

const QString accessible = "org.a11y.atspi.Accessible";
const QString text = "org.a11y.atspi.Text";
const QString hypertext = "org.a11y.atspi.Hypertext";
const QString dbus = "org.freedesktop.DBus";
const QString registry = "org.a11y.atspi.Registry";

// By their numbers on the bus: combo box, password text, terminal, text, entry.
constexpr uint terminal = 60;
constexpr uint textRoles[] = {11, 40, terminal, 61, 79};

// The class of the text field behind a terminal that is made like a page, as in browsers and VS Code.
constexpr auto terminalOfPages = "xterm-helper-textarea";

constexpr uint dialog = 16, frame = 23, panel = 39, table = 55, tableCell = 56, paragraph = 73, webPage = 95;

// Filler, frame, panel, root pane, window.
constexpr uint containerRoles[] = {20, frame, panel, 46, 69};

// Canvas, drawing area, filler, frame.
constexpr uint drawnRoles[] = {6, 18, 20, frame};

// Among the first 32.
enum State : uint {
    Active = 1 << 1,
    Editable = 1 << 7,
    Focused = 1 << 12,
    Modal = 1 << 16,
    Showing = 1 << 25,
    Visible = 1 << 30,
    Endless = 1u << 31
};

constexpr int mostAncestors = 5, mostNested = 20;
constexpr int mostSearched = 2000, mostInEndless = 200;

// How the bus names an element: its program and its path.
using Reference = std::pair<QString, QDBusObjectPath>;

QVariant ask(const AccessibleElement &element, const QString &method, const QString &interface = accessible,
             const QVariantList &arguments = {}) {
    return DBus::ask(element.bus, element.program, element.path, interface, method, arguments);
}

// One that has ended has another error.
bool isBusy(const QDBusMessage &answer) { return answer.errorName() == QDBusError::errorString(QDBusError::NoReply); }

// None when the program doesn't answer.
std::optional<uint> statesOf(const AccessibleElement &element) {
    const QVariant states = ask(element, "GetState");
    return states.isValid() ? std::optional(DBus::valueOf<QList<uint>>(states).value(0)) : std::nullopt;
}

QVariant propertyOf(const AccessibleElement &element, const QString &name, const QString &interface = accessible) {
    return ask(element, "Get", DBus::properties, {interface, name}).value<QDBusVariant>().variant();
}

std::optional<AccessibleElement> referred(const AccessibleElement &by, const QVariant &reference) {
    const auto [program, path] = DBus::valueOf<Reference>(reference);
    return program.isEmpty() ? std::nullopt : std::optional(AccessibleElement{by.bus, program, path.path()});
}

std::optional<AccessibleElement> parentOf(const AccessibleElement &element) {
    return referred(element, propertyOf(element, "Parent"));
}

// Asks for nothing behind the end: a program may crash of that.
QString textOf(const AccessibleElement &element, int begin, int end) {
    end = std::min(end, propertyOf(element, "CharacterCount", text).toInt());
    return end > begin ? ask(element, "GetText", text, {begin, end}).toString() : QString();
}

// A text may hold others, such as its paragraphs, each in the place of one character.
std::optional<AccessibleElement> textWithin(const AccessibleElement &element, int offset) {
    if (textOf(element, offset, offset + 1) != QChar::ObjectReplacementCharacter)
        return std::nullopt;
    const QVariant index = ask(element, "GetLinkIndex", hypertext, {offset});
    const auto link = referred(element, ask(element, "GetLink", hypertext, {index.toInt()}));
    return link ? referred(*link, ask(*link, "GetObject", "org.a11y.atspi.Hyperlink", {0})) : std::nullopt;
}

QMap<QString, QString> attributesOf(const AccessibleElement &element) {
    return DBus::valueOf<QMap<QString, QString>>(ask(element, "GetAttributes"));
}

QList<AccessibleElement> childrenOf(const AccessibleElement &element) {
    qDBusRegisterMetaType<Reference>();
    QList<AccessibleElement> children;
    for (const auto &[program, path] : DBus::valueOf<QList<Reference>>(ask(element, "GetChildren")))
        children += {element.bus, program, path.path()};
    return children;
}

bool isWritten(const AccessibleElement &element, uint states) {
    return states & Editable || std::ranges::count(textRoles, ask(element, "GetRole").toUInt()) > 0;
}

} // namespace

QDBusConnection AccessibleElement::connectToBus(const QString &name) {
    // Programs only speak on the bus while somebody is known to listen.
    const auto session = QDBusConnection::sessionBus();
    DBus::ask(session, "org.a11y.Bus", "/org/a11y/bus", DBus::properties, "Set",
              {"org.a11y.Status", "IsEnabled", QVariant::fromValue(QDBusVariant(true))});
    const QString address =
        DBus::ask(session, "org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress").toString();

    QDBusConnection::disconnectFromBus(name); // else a try that has failed would be handed out again
    return QDBusConnection::connectToBus(address, name);
}

QList<AccessibleElement> AccessibleElement::programs(const QDBusConnection &bus) {
    return childrenOf({bus, registry, root});
}

qint64 AccessibleElement::processId() const {
    return DBus::ask(bus, dbus, "/", dbus, "GetConnectionUnixProcessID", {program}).toLongLong();
}

qint64 AccessibleElement::windowProcessId() const {
    std::optional<AccessibleElement> element = *this;
    if (!statesOf({bus, program, root})) { // it is no program of its own to the bus
        for (int level = 0; element && element->program == program && level < mostSearched; ++level)
            element = parentOf(*element);
    }
    return element ? element->processId() : processId();
}

// LibreOffice with KDE's look. When it is asked about a paragraph that has just gone, or a sheet that isn't shown any
// more, it ends, and the person's work with it. And with Qt 5, a program that is asked for any event first tells the
// bus of each key, and then gives it to itself once more: this one has acted on it by then.
bool AccessibleElement::suffersFromQuestions() const {
    const qint64 process = processId();
    return programOf(process).startsWith("soffice.bin") &&
           contentOf(QString("/proc/%1/maps").arg(process)).contains("/libQt");
}

QString AccessibleElement::name() const { return propertyOf(*this, "Name").toString(); }

bool AccessibleElement::isHanging() const {
    return isBusy(DBus::call(bus, DBus::methodCall(program, root, accessible, "GetState", {}), 1000));
}

bool AccessibleElement::isNoWindow() const {
    const QDBusMessage answer = DBus::call(bus, DBus::methodCall(program, path, accessible, "GetRole", {}), 1000);
    if (answer.type() == QDBusMessage::ErrorMessage)
        return !isBusy(answer) && statesOf({bus, program, root});
    const uint role = answer.arguments().value(0).toUInt();
    return role == paragraph || role == tableCell;
}

bool AccessibleElement::hasFocus() const { return !path.isEmpty() && statesOf(*this).value_or(0) & Focused; }

bool AccessibleElement::isDialog(bool isModal) const {
    if (ask(*this, "GetRole").toUInt() != dialog)
        return false;
    const std::optional<uint> states = statesOf(*this);
    if (!states || bool(*states & Modal) != isModal)
        return false;
    return std::ranges::any_of(childrenOf({bus, program, root}), [](const auto &window) {
        return ask(window, "GetRole").toUInt() == frame && statesOf(window).value_or(0) & Showing;
    });
}

bool AccessibleElement::isStartPicture() const { return attributesOf(*this).value("window-type") == "splashscreen"; }

bool AccessibleElement::isContainer() const {
    return std::ranges::count(containerRoles, ask(*this, "GetRole").toUInt()) > 0;
}

bool AccessibleElement::isDrawn() const {
    const uint role = ask(*this, "GetRole").toUInt();
    if (role != panel && role != webPage)
        return std::ranges::count(drawnRoles, role) > 0;
    // A page tells what is in it. But WebKitGTK doesn't tell whether one writes in the whole of it, such as a letter.
    const QMap<QString, QString> attributes = attributesOf(*this);
    return attributes.value("toolkit") == "WebKitGTK" || (role == panel && !attributes.contains("tag"));
}

bool AccessibleElement::takesText() const {
    std::optional<AccessibleElement> element = *this;
    for (int level = 0; element && level <= mostAncestors; ++level, element = parentOf(*element)) {
        const std::optional<uint> states = statesOf(*element);
        if (!states)
            return false;
        if (isWritten(*element, *states))
            return true;
    }
    return false;
}

bool AccessibleElement::isTable() const { return ask(*this, "GetRole").toUInt() == table; }

bool AccessibleElement::isTerminal() const {
    return ask(*this, "GetRole").toUInt() == terminal || attributesOf(*this).value("class").contains(terminalOfPages);
}

bool AccessibleElement::isBareTerminal() const {
    const QVariant selections = ask(*this, "GetNSelections", text);
    return selections.isValid() && selections.toInt() == 0 && ask(*this, "GetRole").toUInt() == terminal;
}

bool AccessibleElement::wouldReplace() const { return ask(*this, "GetNSelections", text).toInt() > 0 && !isTerminal(); }

// In LibreOffice, where each paragraph has the focus by itself, an arrow key goes on from the caret.
QList<quint16> AccessibleElement::keysToLeaveSelection() const {
    if (!wouldReplace())
        return {};
    if (ask(*this, "GetRole").toUInt() != paragraph)
        return {KeyCodes::Right};
    const bool isAtBegin =
        propertyOf(*this, "CaretOffset", text).toInt() == ask(*this, "GetSelection", text, {0}).toInt();
    return isAtBegin ? QList<quint16>{KeyCodes::Right, KeyCodes::Left}
                     : QList<quint16>{KeyCodes::Left, KeyCodes::Right};
}

std::optional<AccessibleElement::Caret> AccessibleElement::findCaret() const {
    std::optional<Caret> caret;
    std::optional<AccessibleElement> element = *this;
    for (int level = 0; element && level < mostNested; ++level) {
        const QVariant offset = propertyOf(*element, "CaretOffset", text);
        if (!offset.isValid() || offset.toInt() < 0)
            break;
        caret = {*element, offset.toInt()};
        element = textWithin(*element, caret->offset);
    }
    if (caret && caret->paragraph.wouldReplace())
        caret->offset = std::min(caret->offset, ask(caret->paragraph, "GetSelection", text, {0}).toInt());
    return caret;
}

// At the end of a line, pages show only blanks that don't break.
bool AccessibleElement::mayLoseBlankAt(int offset) const {
    if (offset == 0 || textOf(*this, offset - 1, offset) != " " ||
        !textOf(*this, offset, offset + 1).trimmed().isEmpty())
        return false;
    const QString tag = attributesOf(*this).value("tag");
    return !tag.isEmpty() && tag != "textarea" && tag != "input";
}

std::optional<QString> AccessibleElement::textBetween(int begin, int end) const {
    if (end <= begin)
        return QString();
    const QVariant found = ask(*this, "GetText", text, {begin, end});
    if (!found.isValid())
        return std::nullopt;
    // Browsers show the last blank of a paragraph as one that doesn't break, and Firefox puts a mark behind each emoji.
    return found.toString().replace(QChar::Nbsp, ' ').remove(QChar::ByteOrderMark);
}

bool AccessibleElement::isWithin(const AccessibleElement &other) const {
    auto element = parentOf(*this);
    for (int level = 0; element && element->path != other.path && level < mostAncestors; ++level)
        element = parentOf(*element);
    return element && element->path == other.path;
}

std::optional<AccessibleElement> AccessibleElement::findActiveWindow() const {
    for (const AccessibleElement &window : childrenOf(*this)) {
        if (statesOf(window).value_or(0) & Active)
            return window;
    }
    return std::nullopt;
}

std::optional<AccessibleElement> AccessibleElement::findFocused() const {
    // Chromium shows what is in its windows only to those who have asked for these.
    if (!ask(*this, "GetAttributes").isValid() && !statesOf(*this))
        return std::nullopt;
    ask(*this, "GetRelationSet");

    // What is around the focus, or only passes the keyboard on, may say that it has it too: what takes text counts.
    // One window after the other, the newest first: there it most often is, and not all programs tell which is active.
    std::optional<AccessibleElement> found;
    QList<AccessibleElement> windows = childrenOf(*this), open;
    for (int count = 0; count < mostSearched && !(open.isEmpty() && windows.isEmpty()); ++count) {
        const AccessibleElement element = open.isEmpty() ? windows.takeLast() : open.takeFirst();
        const std::optional<uint> states = statesOf(element);
        if (!states)
            break;
        if (*states & Focused) {
            found = element;
            if (isWritten(element, *states))
                break;
        }
        // A document lists the paragraphs on the screen, but a sheet all its cells.
        if (*states & (Showing | Visible) &&
            (!(*states & Endless) || propertyOf(element, "ChildCount").toInt() <= mostInEndless))
            open += childrenOf(element);
    }
    return found;
}

void AccessibleEvents::request(const QDBusConnection &bus) {
    const auto tell = [&](const QString &method, const QVariantList &arguments) {
        DBus::ask(bus, registry, "/org/a11y/atspi/registry", registry, method, arguments);
    };
    const QString all;
    QStringList bearing;
    const QList<AccessibleElement> programs = AccessibleElement::programs(bus);
    for (const AccessibleElement &program : programs) {
        if (!program.suffersFromQuestions())
            bearing += program.program;
    }
    const QStringList wanted = bearing.size() == programs.size() ? QStringList(all) : bearing;
    if (!asked.isEmpty() && asked.contains(all) != wanted.contains(all)) {
        for (const QString &event : events)
            tell("DeregisterEvent", {event});
        asked.clear();
    }
    for (const QString &program : wanted) {
        for (const QString &event : asked.contains(program) ? QStringList() : events)
            tell("RegisterEvent", {event, QStringList(), program});
    }
    asked = wanted;
}
