/*
 * Holds a device's settings as JSON lines and its pictures as headers with bytes, and reads and
 * writes both as one file. A settings message passes through store(), which looks for the line of
 * the same `dataType` and replaces it or merges the new entries into it. Lists of users and of
 * pictures also clear away what they no longer name, so the memory shrinks as well as grows.
 */
#include "device/DeviceMemory.h"

#include <QFile>
#include <QJsonArray>
#include <QJsonDocument>
#include <QSaveFile>
#include <QSet>

#include <algorithm>
#include <functional>
#include <map>

namespace {

// A message whose kind is not in this set leaves the settings as they are.
const QSet<QString> settings = {"UserData",       "ApplicationData",    "SystemAppData",
                                "MacrosData",     "UserAppMacroData",   "AppShortcutEnableData",
                                "TrackpadData",   "CornerSwipeData",    "GyroscopeData",
                                "HyperKeyData",   "DeviceSettingsData", "UnintentionalTouchBlockerData",
                                "DPIData",        "MouseClickData",     "KeyboardData",
                                "MicData",        "PersonalizeData",    "RapidData",
                                "MultiSwitchData"};

// Messages of these kinds always carry the whole list. The others carry everything about those users, or those of their
// applications, that they name.
const QSet<QString> wholeLists = {"UserData", "MacrosData", "UserAppMacroData", "MultiSwitchData"};

// Gives an empty object for a line that isn't a JSON object; forgetUsersBut() tells such lines by
// that.
QJsonObject parse(const QByteArray &line) { return QJsonDocument::fromJson(line).object(); }
// The compact form has no line breaks, so a message stays one line in the file.
QByteArray lineOf(const QJsonObject &message) { return QJsonDocument(message).toJson(QJsonDocument::Compact); }

using Entries = std::function<QJsonArray(const QString &key, const QJsonArray &entries)>;

// The message with its list changed.
QJsonObject withList(QJsonObject message, const Entries &changed) {
    // Only arrays directly under the message are changed; other members stay as they are.
    for (auto member = message.begin(); member != message.end(); ++member)
        if (member->isArray())
            *member = changed(member.key(), member->toArray());
    return message;
}

QJsonArray filter(const QJsonArray &entries, const std::function<bool(const QJsonValue &)> &isWanted) {
    QJsonArray wanted;
    std::copy_if(entries.begin(), entries.end(), std::back_inserter(wanted), isWanted);
    return wanted;
}

// Whether one of the entries has these values under these keys.
bool hold(const QJsonArray &entries, const std::map<QString, QJsonValue> &values) {
    // A key that is missing on both sides counts as equal, so an entry without an `appId` matches
    // another without one, but none that has one.
    return std::any_of(entries.begin(), entries.end(), [&](const QJsonValue &entry) {
        return std::all_of(values.begin(), values.end(),
                           [&](const auto &each) { return entry[each.first] == each.second; });
    });
}

// What the old message says of users and applications that the new one doesn't name, and then all of the new one.
QJsonObject merge(const QJsonObject &old, const QJsonObject &message) {
    // Built on the new message, so its plain members win. If the old list has user 1 with
    // applications a and b, and the new one names user 1 with a, the result is the old b followed
    // by the new a.
    return withList(message, [&](const QString &key, const QJsonArray &entries) {
        QJsonArray merged = filter(old[key].toArray(), [&](const QJsonValue &entry) {
            return !hold(entries, {{"userId", entry["userId"]}, {"appId", entry["appId"]}});
        });
        std::copy(entries.begin(), entries.end(), std::back_inserter(merged));
        return merged;
    });
}

// What tells a picture from others.
QJsonArray identityOf(const QJsonValue &header) {
    // Size and content play no part, so a new version of a picture counts as the same one. What a
    // header lacks, such as `appIcon` in a wallpaper's, gives equal places on both sides.
    return {header["userId"], header["imageType"], header["wallpaper"]["imageName"], header["appIcon"]["appId"]};
}

} // namespace

// Adds to what the memory already holds; it doesn't clear it first.
void DeviceMemory::load(const QString &path) {
    QFile file(path);
    if (!file.open(QFile::ReadOnly))
        return;
    for (const QByteArray &line : file.readAll().split('\n')) {
        const QJsonObject message = parse(line);
        const QByteArray picture = message["imageBytes"].toString().toLatin1();
        if (!picture.isEmpty())
            pictures += {message["imageFileData"].toObject(), QByteArray::fromBase64(picture)};
        else if (!line.isEmpty())
            messages += line;
    }
}

bool DeviceMemory::save(const QString &path) const {
    // The data goes to a temporary file that takes the place of the old one only in commit(). A
    // write that failed makes commit() fail too, so the single writes need no check and the old
    // file survives.
    QSaveFile file(path);
    if (!file.open(QFile::WriteOnly))
        return false;
    for (const QByteArray &message : messages)
        file.write(message + '\n');
    // Base64 has neither quotes nor backslashes, so it needs no escaping inside the JSON text.
    for (const auto &[header, bytes] : pictures) // as a text: Qt takes a second to write a few photos as JSON
        file.write(R"({"imageBytes":")" + bytes.toBase64() + R"(","imageFileData":)" + lineOf(header) + "}\n");
    return file.commit();
}

void DeviceMemory::store(const QJsonObject &message) {
    const QString dataType = message["dataType"].toString();
    // Comes before the check of the kinds, since a list of pictures is acted on but not kept.
    if (dataType == "ImageAllFileData")
        return forgetPicturesBut(message["imageAllFileData"].toArray());
    // DPIData sent to an empty memory is dropped; once UserData has been stored, or while
    // `isInStep` is set, the same message is kept.
    if (!settings.contains(dataType) || (isEmpty() && dataType != "UserData"))
        return;

    // Since a kind that is found is overwritten in place, storing adds no second line for it.
    const auto old = std::find_if(messages.begin(), messages.end(),
                                  [&](const QByteArray &line) { return parse(line)["dataType"] == dataType; });
    if (old == messages.end())
        messages += lineOf(message);
    else
        *old = lineOf(wholeLists.contains(dataType) ? message : merge(parse(*old), message));
    // The user list itself survives this: its entries carry `id` rather than `userId`, and entries
    // without a `userId` stay.
    if (dataType == "UserData")
        forgetUsersBut(message["users"].toArray());
}

// A picture sent again takes the place of the old one and moves to the end.
void DeviceMemory::store(const Picture &picture) {
    pictures.removeIf([&](const Picture &each) { return identityOf(each.header) == identityOf(picture.header); });
    pictures += picture;
}

// With users 1 and 3 in the list, entries and pictures of user 2 go.
void DeviceMemory::forgetUsersBut(const QJsonArray &users) {
    const auto isThere = [&](const QJsonValue &entry) {
        return entry["userId"].isUndefined() || hold(users, {{"id", entry["userId"]}});
    };
    // A line that can't be parsed is left untouched; rewriting it would turn it into an empty
    // object.
    for (QByteArray &line : messages)
        if (!parse(line).isEmpty())
            line = lineOf(withList(
                parse(line), [&](const QString &, const QJsonArray &entries) { return filter(entries, isThere); }));
    pictures.removeIf([&](const Picture &each) { return !isThere(each.header); });
}

// The program lists what its user still has.
void DeviceMemory::forgetPicturesBut(const QJsonArray &headers) {
    // Only users that the list names are affected. If it has just "sea" of user 1, then "sky" of
    // user 1 goes and the pictures of user 2 stay; an empty list removes nothing.
    pictures.removeIf([&](const Picture &each) {
        const auto isSame = [&](const QJsonValue &header) { return identityOf(header) == identityOf(each.header); };
        return hold(headers, {{"userId", each.header["userId"]}}) &&
               std::none_of(headers.begin(), headers.end(), isSame);
    });
}
