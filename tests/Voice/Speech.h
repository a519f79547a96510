#pragma once

#include "Base/Files.h"
#include "Platform/Files/Places.h"

#include <QCoreApplication>
#include <QDir>

// What the tests say to the program, and a small model that understands it: see speech/make_model.py.
namespace Speech {

// What the device sends before and after the sound.
inline const QByteArray startMarker = R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":true}})";
inline const QByteArray stopMarker = R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":false}})";

// A file in the folder speech/.
inline QString file(const QString &name) {
    return QCoreApplication::applicationDirPath() + "/../../tests/Voice/speech/" + name;
}

inline QString model() { return file("ggml-test.bin"); }

// A phrase as the device sends its sound: "hello" is "hello world", "report" is "send the report today".
inline QByteArray phrase(const QString &name) { return contentOf(file(name + ".wav")).sliced(44); }

inline QByteArray silence(double seconds) { return QByteArray(qsizetype(seconds * 16'000) * 2, 0); }

// Installs the model under these names, as if they had come with the program that keeps its data there, and nothing
// else.
inline void install(const QStringList &names, const QString &data = Places::dataFolder()) {
    QDir folder(data);
    folder.mkpath(".");
    for (const QString &old : folder.entryList({"ggml-*"}))
        folder.remove(old);
    for (const QString &name : names)
        QFile::link(model(), folder.filePath(name));
}

} // namespace Speech
