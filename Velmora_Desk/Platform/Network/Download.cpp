#include "Platform/Network/Download.h"

#include "Base/Files.h"
#include "Base/Text.h"
#include "Platform/Network/Web.h"

#include <QCryptographicHash>
#include <QSaveFile>

namespace Web {
namespace {

// A file that sums up its checksum while it is written.
class SummedFile : public QSaveFile {
public:
    using QSaveFile::QSaveFile;

    QByteArray sha256() const { return sum.result().toHex(); }

protected:
    qint64 writeData(const char *data, qint64 length) override {
        const qint64 written = QSaveFile::writeData(data, length);
        sum.addData(QByteArrayView(data, std::max<qint64>(written, 0)));
        return written;
    }

private:
    QCryptographicHash sum{QCryptographicHash::Sha256};
};

} // namespace

Download download(const QUrl &url, const QString &path, std::stop_token stop,
                  const std::function<void(double fraction)> &progress, const QString &sha256) {
    SummedFile file(path);
    if (!file.open(QSaveFile::WriteOnly))
        return {file.errorString()};
    const Answer answer = get(url, file, stop, progress);
    if (!answer.error.isEmpty())
        return {answer.error};
    if (answer.status < 200 || answer.status > 299)
        return {"the server answered " + QString::number(answer.status), answer.status};
    if (file.pos() == 0)
        return {"the server sent nothing"};
    progress(1); // the disk may take longer
    if (!sha256.isEmpty() && sha256.trimmed().compare(file.sha256(), Qt::CaseInsensitive) != 0)
        return {"what the server sent has another checksum than the list gives"};
    return {putInPlace(file)};
}

QString fileNameOf(const QUrl &url, const QString &fallback) {
    const QString name = QUrl::fromPercentEncoding(url.fileName(QUrl::FullyEncoded).toUtf8());
    return isPlainFileName(name) ? name : fallback;
}

} // namespace Web
