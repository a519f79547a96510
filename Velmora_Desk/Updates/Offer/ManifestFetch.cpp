#include "Updates/Offer/ManifestFetch.h"

#include "Platform/Network/Web.h"

#include <QBuffer>

namespace {

constexpr auto patience = 15s; // a person may be waiting in front of a window that takes no input
constexpr qint64 longestManifest = 4 << 20;

class ManifestBuffer : public QBuffer {
protected:
    qint64 writeData(const char *data, qint64 length) override {
        if (pos() + length <= longestManifest)
            return QBuffer::writeData(data, length);
        errno = EFBIG;
        return -1;
    }
};

} // namespace

void ManifestFetch::fetch(const QString &address, Done done) {
    const auto end = [this, done](const QByteArray &body, const QString &error) {
        cancel();
        done(body, error);
    };
    deadline = clock.after(patience, main, [end] { end({}, "The request timed out."); });
    thread = std::jthread([address, end, &main = main](std::stop_token stop) {
        ManifestBuffer buffer;
        buffer.open(QBuffer::WriteOnly);
        Web::Answer answer = Web::get(QUrl(address, QUrl::StrictMode), buffer, stop);
        if (answer.error.isEmpty() && (answer.status < 200 || answer.status > 299))
            answer.error = "the server answered " + QString::number(answer.status);
        main.post([=, body = buffer.data()] {
            if (!stop.stop_requested())
                end(body, answer.error);
        });
    });
}

void ManifestFetch::cancel() {
    deadline.cancel();
    thread = {};
}
