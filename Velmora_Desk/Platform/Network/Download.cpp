#include "Platform/Network/Download.h"

#include "Base/Text.h"
#include "Platform/Network/Web.h"

#include <QSaveFile>

namespace Web {

Download download(const QUrl &url, const QString &path, std::stop_token stop,
                  const std::function<void(double fraction)> &progress) {
    QSaveFile file(path);
    if (!file.open(QSaveFile::WriteOnly))
        return {file.errorString()};
    const Answer answer = get(url, file, stop, progress);
    if (!answer.error.isEmpty())
        return {answer.error};
    if (answer.status < 200 || answer.status > 299)
        return {"the server answered " + QString::number(answer.status), answer.status};
    if (file.pos() == 0)
        return {"the server sent nothing"};
    if (!file.commit())
        return {file.errorString()};
    return {};
}

QString fileNameOf(const QUrl &url, const QString &fallback) {
    const QString name = QUrl::fromPercentEncoding(url.fileName(QUrl::FullyEncoded).toUtf8());
    return isPlainFileName(name) ? name : fallback;
}

} // namespace Web
