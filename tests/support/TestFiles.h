#pragma once

#include "Base/Files.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QStandardPaths>
#include <QTemporaryDir>

// Writes a file, with its folder, and returns its path. The test fails when that can't be done.
inline QString writeFile(const QString &path, const QByteArray &content) {
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    EXPECT_TRUE(file.open(QFile::WriteOnly) && file.write(content) == content.size()) << qPrintable(path);
    return path;
}

// Installs an application for the test's user: `lines` are those of its desktop entry.
inline QString installEntry(const QString &identifier, const QByteArray &lines) {
    return writeFile(QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation) + u'/' + identifier +
                         ".desktop",
                     "[Desktop Entry]\nType=Application\n" + lines + '\n');
}

// A folder with the given files in it, gone with the object.
class TestFiles {
public:
    TestFiles(std::initializer_list<std::pair<QString, QByteArray>> files) {
        for (const auto &[name, content] : files)
            write(name, content);
    }

    QString path() const { return folder.path(); }

    void write(const QString &name, const QByteArray &content) const { writeFile(folder.filePath(name), content); }

private:
    const QTemporaryDir folder;
};
