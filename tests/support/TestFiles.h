#pragma once

#include <QDir>
#include <QTemporaryDir>

// A folder with the given files in it, gone with the object.
class TestFiles {
public:
    TestFiles(std::initializer_list<std::pair<QString, QByteArray>> files) {
        for (const auto &[name, content] : files)
            write(name, content);
    }

    QString path() const { return folder.path(); }

    void write(const QString &name, const QByteArray &content) const {
        QFile file(folder.filePath(name));
        QDir().mkpath(QFileInfo(file).path());
        file.open(QFile::WriteOnly);
        file.write(content);
    }

private:
    const QTemporaryDir folder;
};
