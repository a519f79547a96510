#pragma once

#include <QList>
#include <QStringList>

#include <optional>

// An application, as its desktop entry describes it.
struct InstalledApplication {
    QString path;           // of the entry
    QString identifier;     // the entry's, such as "org.gnome.Calculator"; the same wherever the entry lies
    QString name;           // in the person's language
    QStringList names;      // in every language, first the one that the entry gives without a language
    QString iconName;       // a name of the icon theme, or a file
    QString windowClass;    // of its windows, where the entry says so
    QString command;        // the name of the program that it starts, such as "gnome-calculator"
    QStringList categories; // such as "Calculator"
    bool isInMenus = true;  // offered to the person to be started
    bool runsInTerminal = false;
    bool takesAddresses = false; // a web address can be handed to it
};

// Every application that the desktop knows: the person's own first, then those of the whole computer. Reads the entries
// afresh; usable from any thread.
QList<InstalledApplication> installedApplications();

// The application of this entry. None when the entry can't be used, or the program that it starts isn't there.
std::optional<InstalledApplication> readDesktopEntry(const QString &path);

QString entryIdentifier(const QString &path);

// The application whose windows have this class: by the class that its entry names, else by its identifier, else by its
// command. Of several, one that is in the menus.
std::optional<InstalledApplication> applicationOfClass(const QString &windowClass,
                                                       const QList<InstalledApplication> &installed);

// The same for a Java program, whose windows have the class of something inside it.
std::optional<InstalledApplication> applicationOfJavaProgram(qint64 processId,
                                                             const QList<InstalledApplication> &installed);

// The application that the person uses in place of one that comes with a Mac, such as "safari".
std::optional<InstalledApplication> counterpartOf(const QString &macApplication,
                                                  const QList<InstalledApplication> &installed);

// False while a folder that holds entries can't be read: then an application may be there without being in the list.
bool canReadInstalledApplications();
