#pragma once

#include "Base/SerialQueue.h"
#include "State/Preferences.h"

#include <QString>

#include <stop_token>

// Brings the larger speech models, which are not installed with the program. Main thread only, but for the static ones.
class VoiceModelDownloadService {
public:
    struct Result {
        QString path;
        QString error; // empty when the model is there
    };

    // `manifestURL` tells where each model is to be had; without one, the list that comes with the program.
    VoiceModelDownloadService(const QString &manifestURL, Preferences &preferences, Queue &main)
        : manifestURL(manifestURL), preferences(preferences), main(main) {}
    ~VoiceModelDownloadService();

    QString manifestAddress() const { return manifestURL; }

    static QString modelsDirectory();
    // Where the model for an accuracy ("Standard" or "Accurate") lies once it is there; empty for one that comes with
    // the program.
    static QString modelFile(const QString &modelType);

    // One at a time: the last one is broken off. `progress` hears of each part that comes, with the fraction done: 0
    // where the length isn't known, 1 when all has come. Both are called on the main thread.
    void downloadVoiceModel(const QString &modelType, std::function<void(double)> progress,
                            std::function<void(const Result &)> done);
    // Nobody hears of the running download any more.
    void cancel() { ending.request_stop(); }

private:
    Result download(const QString &modelType, const std::function<void(double)> &progress,
                    const std::stop_token &stop) const;

    const QString manifestURL;
    Preferences &preferences;
    Queue &main;
    std::stop_source ending; // of the running download
    SerialQueue queue{"model download"};
};
