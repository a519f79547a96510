#include "Voice/VoiceModelDownloadService.h"

#include "Base/Log.h"
#include "Models/Resource.h"
#include "Platform/Files/Places.h"
#include "Platform/Network/Download.h"
#include "Platform/Network/Web.h"
#include "Voice/ModelTrial.h"

#include <QBuffer>
#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace {

constexpr auto name = "#####-----VoiceModelDownloadService----";

struct WhisperModelEntry {
    QString modelName;
    QString modelUrl;
};

// The value of the first key that is there.
QJsonValue valueOf(const QJsonObject &object, const char *key, const char *otherSpelling) {
    return object.contains(QLatin1StringView(key)) ? object[QLatin1StringView(key)]
                                                   : object[QLatin1StringView(otherSpelling)];
}

// The models in a manifest; none when it has no list of them.
std::optional<QList<WhisperModelEntry>> parseModels(const QByteArray &manifest) {
    const QJsonValue models = valueOf(QJsonDocument::fromJson(manifest).object(), "Models", "models");
    if (!models.isArray())
        return {};
    QList<WhisperModelEntry> entries;
    for (const QJsonValue &model : models.toArray()) {
        if (!model.isObject())
            return {};
        const QJsonValue modelName = valueOf(model.toObject(), "ModelName", "modelName"),
                         modelUrl = valueOf(model.toObject(), "ModelUrl", "modelUrl");
        if (modelName.isString() && modelUrl.isString())
            entries += {modelName.toString(), modelUrl.toString()};
    }
    return entries;
}

} // namespace

VoiceModelDownloadService::~VoiceModelDownloadService() {
    cancel();
    queue.dropPending();
}

QString VoiceModelDownloadService::modelsDirectory() {
    const QString path = Places::dataFolder() + "/whisper";
    QDir().mkpath(path);
    return path;
}

QString VoiceModelDownloadService::modelFile(const QString &modelType) {
    if (modelType == "Standard")
        return modelsDirectory() + "/ggml-small-q8_0.bin";
    if (modelType == "Accurate")
        return modelsDirectory() + "/ggml-medium-q8_0.bin";
    return {};
}

void VoiceModelDownloadService::downloadVoiceModel(const QString &modelType, std::function<void(double)> progress,
                                                   std::function<void(const Result &)> done) {
    cancel();
    ending = std::stop_source();
    queue.post([=, this, stop = ending.get_token()] {
        const auto tell = [&](const std::function<void()> &news) {
            main.post([=] {
                if (!stop.stop_requested())
                    news();
            });
        };
        const Result result = download(
            modelType, [&](double fraction) { tell([=] { progress(fraction); }); }, stop);
        tell([=] { done(result); });
    });
}

VoiceModelDownloadService::Result VoiceModelDownloadService::download(const QString &modelType,
                                                                      const std::function<void(double)> &progress,
                                                                      const std::stop_token &stop) const {
    const QString path = modelFile(modelType);
    if (path.isEmpty())
        return {.error = "no model is to be had for " + modelType};

    QBuffer manifest;
    manifest.open(QBuffer::WriteOnly);
    if (manifestURL.isEmpty())
        manifest.write(readResource("voiceModels").value_or(QByteArray()));
    else if (const Web::Answer answer = Web::get(QUrl(manifestURL, QUrl::StrictMode), manifest, stop);
             !answer.error.isEmpty())
        return {.error = "the list of models: " + answer.error};
    const auto models = parseModels(manifest.data());
    if (!models)
        return {.error = "the list of models can't be read"};
    const auto model = std::ranges::find_if(
        *models, [&](const auto &model) { return model.modelName.compare(modelType, Qt::CaseInsensitive) == 0; });
    if (model == models->end())
        return {.error = "the list of models has none for " + modelType};

    logLine(name, "Downloading ", modelType, " from: ", model->modelUrl);
    const QString part = path + ".part";
    const auto tidy = [] { // also what a sudden end has left of an earlier one
        QDir folder(modelsDirectory());
        for (const QString &left : folder.entryList({"*.part*"}))
            folder.remove(left);
    };
    tidy();
    const auto tidyAfter = qScopeGuard(tidy);
    const Web::Download result = Web::download(QUrl(model->modelUrl, QUrl::StrictMode), part, stop, progress);
    if (!result.error.isEmpty())
        return {.error = result.error};
    if (!ModelTrial::isPassed(part, preferences, stop))
        return {.error = "what the server sent is no speech model"};
    if (std::rename(QFile::encodeName(part), QFile::encodeName(path)) != 0)
        return {.error = qt_error_string()};
    logLine(name, "Saved to: ", path);
    return {.path = path};
}
