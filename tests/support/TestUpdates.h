#pragma once

#include "support/TestFiles.h"
#include "support/WebServer.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>

// What the maker publishes and what an installation brings along, for the tests of updates.
namespace TestUpdates {

// Whether the shell has run it to a good end.
inline bool shell(const QString &folder, const QString &script) {
    return QProcess::execute("sh", {"-ec", "cd \"$0\"; exec >/dev/null; " + script, folder}) == 0;
}

inline void installScript(const QString &path, const QByteArray &script) {
    QDir().mkpath(QFileInfo(path).path());
    QFile file(path);
    file.open(QFile::WriteOnly, QFile::Permissions(0x7700));
    file.write("#!/bin/sh\n" + script);
}

// Bytes of every value, in no short pattern.
inline QByteArray noise(qsizetype size) {
    QByteArray bytes;
    for (quint32 state = 1; bytes.size() < size; state = state * 1103515245 + 12345)
        bytes += char(state >> 16);
    return bytes;
}

inline QByteArray zipOf(std::initializer_list<std::pair<QString, QByteArray>> files) {
    const TestFiles folder(files);
    shell(folder.path(), "zip -qr .zip *");
    return contentOf(folder.path() + "/.zip");
}

// A package as the device takes it, and an image as a Rockchip does.
inline QByteArray packageOf(const QByteArray &content) { return zipOf({{"AndroidManifest.xml", ""}, {"x", content}}); }
constexpr auto rockchipImage = "RKFW and the rest";

// An answer that breaks off in the middle.
inline QByteArray cut(const QByteArray &content) { return WebServer::page(content).chopped(content.size() / 2); }

// This version of each of these, in the manifest "/manifest"; what is to be downloaded is asked for at "/PLATFORM", of
// a later one than 9.0 at "/PLATFORM-VERSION".
inline void publish(WebServer &server, const QStringList &platforms, const QString &version = "9.0") {
    const QString end = version == "9.0" ? QString() : '-' + version;
    QJsonArray products;
    for (const QString &platform : platforms)
        products += QJsonObject{{"name", "Spring"},
                                {"platform", platform},
                                {"version", version},
                                {"whatsNew", QJsonArray{"Smoother scrolling", "Wakes up faster"}},
                                {"lastModified", "14 March 2026"},
                                {"downloadUrl", server.address("/" + platform + end)}};
    server.answers["/manifest"] = WebServer::page(QJsonDocument(QJsonObject{{"products", products}}).toJson());
}

// The line with which the device says that all on it is of version 1.0, its firmware perhaps of another one.
inline QByteArray versionReport(const QByteArray &firmwareName = "RK", const QByteArray &firmwareVersion = "1.0") {
    return R"({"method":"update","dataType":"DeviceVersionData","deviceVersionData":[{"androidFirmwareVersion":")" +
           firmwareVersion + R"(","androidVersion":"1.0","mouseVersion":"1.0","userId":0,"androidFirmwareName":")" +
           firmwareName + R"("}]})";
}

// The vendors' tools. They note their arguments in `folder`/calls, and print in pieces. `writing` is run in the middle
// of the flash. The Rockchip one finds the devices that `folder`/loaders lists, the MediaTek one its own unless there
// is `folder`/no-loader.

constexpr auto rockchipLoader = "DevNo=1 Vid=0x2207,Pid=0x350a,LocationID=101 Mode=LOADER\n";

inline void installRockchipTool(const QString &folder, const QByteArray &writing = ":") {
    installScript(folder + "/upgrade_tool", "F='" + folder.toUtf8() + "'\n" + R"(echo "$*" >>"$F/calls"
case $1 in
ld) [ ! -e "$F/loaders" ] || cat "$F/loaders" ;;
uf) cp "$2" "$F/flashed"; )" + writing + R"(
    printf 'Download Image... (100%%)\rDownload Firm'; sleep 0.05; printf 'ware Success'; exit 3 ;;
esac)");
}

inline void installMediaTekTool(const QString &folder, const QByteArray &writing = ":") {
    installScript(folder + "/mtk/mtk", "F='" + folder.toUtf8() + "'\n" + R"(echo "$*" >>"$F/calls"
IFS=,
case "$1 $2 $5" in
*boot2 | da*) exit 1 ;;
*boot1) echo 'Wrote preloader' ;;
w*) echo 'Preloader - Waiting for device'
    while [ -e "$F/no-loader" ]; do sleep 0.05; done
    echo 'Port - Device detected :)'; cat $3 >"$F/flashed"; )" +
                                           writing + R"(
    for file in $3; do printf 'Progress: 50.0%%\r\033[3'; sleep 0.05; printf '2mWro'; sleep 0.05; echo "te $file"; done ;;
e*) for partition in $2; do echo 'Formatted sector 0'; done ;;
esac)");
}

} // namespace TestUpdates
