#include "Updates/Offer/ManifestFetch.h"

#include "Platform/Network/Web.h"

#include <QBuffer>

namespace {

constexpr auto patience = 15s; // a person may be waiting in front of a window that takes no input

}

void ManifestFetch::fetch(const QString &address, Done done) {
    const auto end = [this, done](const QByteArray &body, const QString &error) {
        cancel();
        done(body, error);
    };
    deadline = clock.after(patience, main, [end] { end({}, "The request timed out."); });
    thread = std::jthread([address, end, &main = main](std::stop_token stop) {
        QBuffer buffer;
        buffer.open(QBuffer::WriteOnly);
        const Web::Answer answer = Web::get(QUrl(address, QUrl::StrictMode), buffer, stop);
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
