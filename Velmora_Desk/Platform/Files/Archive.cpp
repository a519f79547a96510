#include "Platform/Files/Archive.h"

#include <QDir>

#include <archive.h>
#include <archive_entry.h>
#include <dlfcn.h>
#include <unistd.h>

namespace {

// libarchive brings half a dozen other libraries with it, and is needed a few times a year: it is loaded then.
void *library() {
    static void *const handle = dlopen("libarchive.so.13", RTLD_NOW);
    return handle;
}
#define LIB(function) reinterpret_cast<decltype(&function)>(dlsym(library(), #function))

// Of a zip archive, only the directory at its end tells whether it is whole: it is read by that, never as a stream.

constexpr qsizetype pieceSize = 1 << 18;

struct Failure {
    QString reason;
};

bool isFinderData(const QString &name) {
    return name.split('/').contains("__MACOSX") || name.section('/', -1).startsWith("._");
}

class Unpacker {
public:
    Unpacker(const QString &folder, std::stop_token stop) : folder(QDir(folder).canonicalPath()), stop(stop) {}
    ~Unpacker() { LIB(archive_read_free)(reader); }

    void unpack(const QString &path) {
        if (folder.isEmpty())
            throw Failure{"there is no folder to unpack into"};
        for (const auto support : {LIB(archive_read_support_format_zip_seekable), LIB(archive_read_support_format_tar),
                                   LIB(archive_read_support_filter_gzip), LIB(archive_read_support_filter_xz)})
            support(reader);
        if (LIB(archive_read_open_filename)(reader, QFile::encodeName(path), pieceSize) != ARCHIVE_OK)
            throw readFailure();
        archive_entry *entry;
        for (int result; (result = LIB(archive_read_next_header)(reader, &entry)) != ARCHIVE_EOF;) {
            if (result != ARCHIVE_OK && result != ARCHIVE_WARN)
                throw readFailure();
            unpack(entry);
        }
        makeLinks();
    }

private:
    Failure readFailure() const {
        const char *reason = LIB(archive_error_string)(reader);
        return {reason ? reason : "the archive is damaged"};
    }

    QString placeOf(const QString &name) const {
        if (name.isEmpty() || name.startsWith('/') || name.split('/').contains(".."))
            throw Failure{name + " leads out of the archive"};
        return folder + '/' + name;
    }

    void unpack(archive_entry *entry) {
        const QString name = QFile::decodeName(LIB(archive_entry_pathname)(entry));
        if (isFinderData(name))
            return;
        const QString path = placeOf(name);
        const auto type = LIB(archive_entry_filetype)(entry);
        if (!QDir().mkpath(type == AE_IFDIR ? path : QFileInfo(path).path()))
            throw Failure{"no folder can be made for " + name};

        if (const char *original = LIB(archive_entry_hardlink)(entry)) {
            if (link(QFile::encodeName(placeOf(QFile::decodeName(original))), QFile::encodeName(path)) != 0)
                throw Failure{name + ": " + qt_error_string()};
        } else if (type == AE_IFLNK) {
            links.emplaceBack(name, QFile::decodeName(LIB(archive_entry_symlink)(entry)));
        } else if (type == AE_IFREG) {
            writeFile(path, LIB(archive_entry_perm)(entry) & S_IXUSR);
        } else if (type != AE_IFDIR) {
            throw Failure{name + " is neither a file nor a folder"};
        }
    }

    void writeFile(const QString &path, bool isProgram) {
        QFile file(path);
        if (!file.open(QFile::WriteOnly | QFile::Unbuffered, QFile::Permissions(isProgram ? 0x7755 : 0x6644)))
            throw Failure{file.errorString()};
        const auto read = LIB(archive_read_data);
        while (const la_ssize_t length = read(reader, piece.data(), pieceSize)) {
            if (length < 0)
                throw readFailure();
            if (file.write(piece.constData(), length) != length)
                throw Failure{qt_error_string()};
            if (stop.stop_requested())
                throw Failure{"stopped"};
        }
    }

    // Links are made last, so that no file is ever written through one.
    void makeLinks() {
        for (const auto &[name, target] : links)
            if (!QFile::link(target, placeOf(name)))
                throw Failure{"the link " + name + " can't be made"};
        for (const auto &[name, target] : links)
            if (!QString(QFileInfo(placeOf(name)).canonicalFilePath() + '/').startsWith(folder + '/'))
                throw Failure{name + " leads out of the archive"};
    }

    const QString folder;
    const std::stop_token stop;
    archive *const reader = LIB(archive_read_new)();
    QByteArray piece{pieceSize, Qt::Uninitialized};
    QList<std::pair<QString, QString>> links; // name, target
};

} // namespace

bool isInArchive(const QString &name, const QString &archive) {
    if (!library())
        return false;
    const std::unique_ptr<::archive, decltype(&archive_read_free)> reader(LIB(archive_read_new)(),
                                                                          LIB(archive_read_free));
    LIB(archive_read_support_format_zip_seekable)(reader.get());
    archive_entry *entry;
    if (LIB(archive_read_open_filename)(reader.get(), QFile::encodeName(archive), pieceSize) == ARCHIVE_OK)
        while (LIB(archive_read_next_header)(reader.get(), &entry) == ARCHIVE_OK)
            if (name == QFile::decodeName(LIB(archive_entry_pathname)(entry)))
                return true;
    return false;
}

QString unpackArchive(const QString &archive, const QString &folder, std::stop_token stop) {
    if (!library())
        return "libarchive is not installed";
    try {
        Unpacker(folder, stop).unpack(archive);
        return {};
    } catch (const Failure &failure) {
        return failure.reason;
    }
}
