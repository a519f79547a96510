#pragma once

#include <QPointF>
#include <QString>

// What a screen reader says that something is, by its number on the bus.
enum class Role : uint { Switch = 7, Text = 29, Layer = 30, ListItem = 32, Slider = 51 };

// Which control, or which text, a scenario means: its name as a screen reader says it, and what it is, unless that is a
// button, a field or the like. Where a control and a plain text have the same name, the control is meant. Two controls
// of one name are an error unless the scenario says which:
//
//     "Save"
//     Switch("Speech to Text").checked()
//     Slider("Sensitivity").at(0.9, 0.5)
//     ListItem("Applications")
//     Control("Delete").in("Delete this profile?")
//     Control("Safari").nth(1)
struct Control {
    Control(const char *name) : name(name) {}
    Control(const QString &name) : name(name) {}

    // Whatever has a name that holds this.
    static Control containing(const QString &part) { return Control(part).with(&Control::isPart, true); }

    // Somewhere inside what has this name.
    Control in(const QString &name) const { return with(&Control::container, name); }
    // Counted from 0, as one reads: by rows, and from the left.
    Control nth(int number) const { return with(&Control::index, number); }
    // Where the pointer goes, in parts of its width and height; beyond 0 and 1 that is beside it.
    Control at(qreal x, qreal y) const { return with(&Control::place, QPointF(x, y)); }

    // Finds the control only in this state. Without it, disabled controls are left out, and so is everything below a
    // dialog.
    Control checked(bool is = true) const { return with(&Control::isChecked, is); }
    Control focused() const { return with(&Control::mustHaveFocus, true); }
    Control disabled() const { return with(&Control::isEnabled, false); }

    QString name;
    std::optional<Role> role;
    bool isPart = false;
    QString container;
    std::optional<int> index;
    QPointF place{0.5, 0.5};
    std::optional<bool> isChecked;
    bool mustHaveFocus = false;
    bool isEnabled = true;

protected:
    Control(const QString &name, Role role) : name(name), role(role) {}

private:
    Control with(auto member, const auto &value) const {
        Control changed = *this;
        changed.*member = value;
        return changed;
    }
};

struct Switch : Control {
    explicit Switch(const QString &name) : Control(name, Role::Switch) {}
};

struct Slider : Control {
    explicit Slider(const QString &name) : Control(name, Role::Slider) {}
};

struct ListItem : Control {
    explicit ListItem(const QString &name) : Control(name, Role::ListItem) {}
};
