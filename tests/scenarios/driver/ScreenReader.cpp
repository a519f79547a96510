/*
 * Walks the accessibility tree of the program's windows over D-Bus and flattens it into lists of
 * elements that can be matched with a Control. Between calls nothing is kept but the connection,
 * so a search looks the program up in the registry again and sees its present state. Requests go
 * out through ask() without waiting; the wait comes when an Answer is converted to a QVariant. A
 * failed call gives an invalid QVariant, which the helpers turn into an empty text, no states or a
 * null rectangle.
 */
#include "scenarios/driver/ScreenReader.h"

#include "Platform/DBus.h"

#include <QDBusArgument>
#include <QDBusMessage>

namespace {

const QString accessible = "org.a11y.atspi.Accessible";
const QString rootPath = "/org/a11y/atspi/accessible/root";
const QVariantList askForName = {accessible, "Name"};

// By their numbers on the bus.
enum State : quint64 {
    active = 1 << 1,
    checked = 1 << 4,
    focused = 1 << 12,
    selected = 1 << 23,
    showing = 1 << 25,
    readOnly = 1ll << 43
};

// The session bus only tells where the accessibility bus is. The random name gives each reader a
// connection of its own: Qt would hand out the existing one for a name already in use, and the
// destructor of one reader would then cut off another.
QDBusConnection connectToBus() {
    const QDBusMessage question =
        QDBusMessage::createMethodCall("org.a11y.Bus", "/org/a11y/bus", "org.a11y.Bus", "GetAddress");
    const QString address = QDBusConnection::sessionBus().call(question).arguments().value(0).toString();
    return QDBusConnection::connectToBus(address, QUuid::createUuid().toString());
}

QString textIn(const QVariant &answer) { return answer.value<QDBusVariant>().variant().toString(); }

// The states come as two 32-bit words, the low one first. {33554432, 2048} has bit 25 of the first
// and bit 11 of the second, which is 32 + 11 = 43: showing and readOnly. A missing word counts as
// 0.
quint64 statesIn(const QVariant &answer) {
    const auto halves = qdbus_cast<QList<uint>>(answer);
    return quint64(halves.value(1)) << 32 | halves.value(0);
}

bool fits(const ScreenReader::Element &element, const Control &control) {
    const auto isMeant = [&](const QString &name) {
        return control.isPart ? name.contains(control.name) : name == control.name;
    };
    // Without a role, an exact name doesn't match a switch, a slider or a list item; these must be
    // asked for by role. A partial name matches elements of whatever role.
    const bool isKind = control.role
                            ? element.role == *control.role
                            : control.isPart || (element.role != Role::Switch && element.role != Role::Slider &&
                                                 element.role != Role::ListItem);
    return isMeant(element.name) && isKind && element.isEnabled == control.isEnabled &&
           (control.container.isEmpty() || element.containers.contains(control.container));
}

} // namespace

ScreenReader::ScreenReader() : bus(connectToBus()) {}

ScreenReader::~ScreenReader() { QDBusConnection::disconnectFromBus(bus.name()); }

QList<ScreenReader::Element> ScreenReader::everything() const {
    QList<Element> all;
    // The windows themselves aren't listed, only what is in them. All share one list, so a modal
    // layer in a later window also disables what earlier windows have added.
    for (const Element &window : windows())
        collect(window, all);
    return all;
}

QList<ScreenReader::Element> ScreenReader::find(const Control &control) const {
    QList<Element> found = everything();
    found.removeIf([&](const Element &element) { return !fits(element, control); });
    // Asked only for what fits, since each area is a round trip that is waited for.
    for (Element &element : found)
        element.area = areaOf(element);
    // A label often has the same name as the control it belongs to. Texts count only if nothing
    // but texts was found.
    const auto isText = [](const Element &element) { return element.role == Role::Text; };
    if (!std::ranges::all_of(found, isText))
        found.removeIf(isText);
    // By the top edge, then the left one: (300, 10) comes before (20, 12), as two pixels already
    // make another row. Equal places keep the order of the tree.
    std::ranges::stable_sort(found, {}, [](const Element &each) { return std::pair(each.area.y(), each.area.x()); });
    // Picked before the state is looked at, so an index means the same control whether or not it
    // is checked or focused. An index past the end leaves nothing.
    if (control.index)
        found = found.mid(*control.index, 1);
    // If the control doesn't say whether it is checked, the element is compared with itself and
    // stays.
    found.removeIf([&](const Element &element) {
        return element.isChecked != control.isChecked.value_or(element.isChecked) ||
               (control.mustHaveFocus && !element.hasFocus);
    });
    return found;
}

QRect ScreenReader::areaOf(const Element &element) const {
    return qdbus_cast<QRect>(ask(element, "org.a11y.atspi.Component", "GetExtents", {0u}));
}

QString ScreenReader::textOf(const Element &element) const {
    if (element.role == Role::Slider)
        return textIn(ask(element, DBus::properties, "Get", {"org.a11y.atspi.Value", "CurrentValue"}));
    // From the first character to the end, which -1 stands for.
    return QVariant(ask(element, "org.a11y.atspi.Text", "GetText", {0, -1})).toString();
}

bool ScreenReader::hasWindow() const { return !windows().isEmpty(); }

bool ScreenReader::isInFront() const {
    return std::ranges::any_of(
        windows(), [this](const Element &window) { return statesIn(ask(window, accessible, "GetState")) & active; });
}

QString ScreenReader::program() const {
    for (const Element &application : childrenOf({"org.a11y.atspi.Registry", rootPath})) {
        if (textIn(ask(application, DBus::properties, "Get", askForName)) == "Velmora_Desk")
            return application.service;
    }
    return {};
}

// The caller passes the bus name, so that the time measured is that of one call and not of a
// search through the registry. Any error gives false, a time-out too.
bool ScreenReader::ping(const QString &program) const {
    return QVariant(ask({program, rootPath}, accessible, "GetRole")).isValid();
}

ScreenReader::Answer ScreenReader::ask(const Element &element, const QString &interface, const QString &method,
                                       const QVariantList &arguments) const {
    QDBusMessage question = QDBusMessage::createMethodCall(element.service, element.path, interface, method);
    question.setArguments(arguments);
    return {bus.asyncCall(question)};
}

ScreenReader::Answer::operator QVariant() const {
    // Waiting needs a call that isn't const; the copy refers to the same pending call, so
    // converting an Answer twice doesn't ask twice.
    QDBusPendingCall answer = call;
    answer.waitForFinished();
    return answer.isError() ? QVariant() : answer.reply().arguments().value(0);
}

QList<ScreenReader::Element> ScreenReader::childrenOf(const Element &element) const {
    QList<Element> children;
    const QVariant answer = ask(element, accessible, "GetChildren");
    if (!answer.isValid())
        return children;
    const auto list = answer.value<QDBusArgument>();
    // Each turn opens one (service, path) structure, and the loop's step closes it; only then does
    // atEnd() speak of the array again.
    for (list.beginArray(); !list.atEnd(); list.endStructure()) {
        QString service;
        QDBusObjectPath path;
        list.beginStructure();
        list >> service >> path;
        children += {service, path.path()};
    }
    list.endArray();
    return children;
}

QList<ScreenReader::Element> ScreenReader::windows() const {
    const QString service = program();
    return service.isEmpty() ? QList<Element>() : childrenOf({service, rootPath});
}

void ScreenReader::collect(const Element &parent, QList<Element> &all) const {
    struct Child {
        Element element;
        Answer states, role, name; // of all children at once: one after the other they take several times as long
    };
    std::vector<Child> children;
    // All requests for all children are sent before the first reply is awaited in the loop below.
    for (const Element &element : childrenOf(parent))
        children.push_back({element, ask(element, accessible, "GetState"), ask(element, accessible, "GetRole"),
                            ask(element, DBus::properties, "Get", askForName)});
    for (Child &child : children) {
        Element &element = child.element;
        const quint64 states = statesIn(child.states);
        // Leaves out the whole subtree, also when the element has gone meanwhile and so has no
        // states.
        if (!(states & showing))
            continue;
        element.role = Role(QVariant(child.role).toUInt());
        if (element.role == Role::Layer) { // a modal layer, above all that came before
            for (Element &below : all)
                below.isEnabled = false;
        }
        element.name = textIn(child.name);
        element.containers = parent.containers + QStringList(parent.name);
        // Being disabled is passed down to the children. Read-only is normal for a text, but makes
        // other elements count as disabled.
        element.isEnabled = parent.isEnabled && !(states & readOnly && element.role != Role::Text);
        element.isChecked = states & (checked | selected);
        element.hasFocus = states & focused;
        if (!element.name.isEmpty())
            all += element;
        // Unnamed elements aren't listed, but their children are. Parents come before their
        // children, which the layer's "before" relies on.
        collect(element, all);
    }
}
