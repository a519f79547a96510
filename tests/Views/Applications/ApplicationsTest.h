#pragma once

#include "support/TestFiles.h"
#include "Views/Applications/ApplicationView.h"
#include "Views/ScreenTest.h"

#include <QDir>
#include <QJsonDocument>

// The applications screen of a first profile, on a computer that has Opera and two applications outside the catalogue.
class ApplicationsTest : public ScreenTest {
protected:
    static constexpr qint64 safari = 2, word = 3;

    void SetUp() override {
        qputenv("XDG_DATA_DIRS", folder.filePath("none").toUtf8());
        for (const char *name : {"Opera", "Ink Pad", "Zebra"})
            writeFile(entryOf(name), QByteArray("[Desktop Entry]\nType=Application\nExec=true\nName=") + name + '\n');
        startAtHome();
        open();
        device.takeWritten();
    }
    void TearDown() override { qputenv("XDG_DATA_DIRS", dataFolders); }

    void open() { view = &openMenu<ApplicationView>("Applications"); }
    void select(qint64 appId) {
        view->selectApp(appId);
        takeSent();
    }

    QString entryOf(QString name) const {
        return folder.filePath("data/applications/x-" + name.remove(' ') + ".desktop");
    }
    qint64 userId() const { return *constants.currentUserId(); }
    qint64 idOf(const QString &name) const {
        const QList<ApplicationData> all = constants.defaultApp + constants.allSystemInstalledApp;
        return std::ranges::find(all, name, &ApplicationData::name)->id;
    }
    std::optional<ApplicationDB> row(qint64 appId) {
        const auto rows = tables.applications.fetchApplications(userId());
        const auto found = std::ranges::find(rows->applications, appId, &ApplicationDB::applicationId);
        return found == rows->applications.end() ? std::nullopt : std::optional(*found);
    }
    // Such as "INSERT ON Shortcuts".
    void refuse(const QByteArray &what) {
        db.run("DROP TRIGGER IF EXISTS refuse;");
        ASSERT_TRUE(db.run("CREATE TRIGGER refuse BEFORE " + what + " BEGIN SELECT RAISE(ABORT, 'refused'); END;"));
    }

    // The `dataType` of each message since the last call; their text is left in `written`.
    QString takeSent() {
        settle();
        written = device.takeWritten();
        QStringList types;
        for (const QByteArray &line : written.split('\n'))
            if (const QJsonValue type = QJsonDocument::fromJson(line)["dataType"]; type.isString())
                types += type.toString();
        return types.join(' ');
    }
    static QString each(const char *field, const EntryList &list) {
        QStringList values;
        for (const QVariantMap &entry : list.all())
            values += entry[field].toString();
        return values.join(',');
    }

    const QByteArray dataFolders = qgetenv("XDG_DATA_DIRS");
    ApplicationView *view = nullptr;
    QByteArray written;
};
