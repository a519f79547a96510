#pragma once

#include "Models/Record.h"

// As it begins, nothing is playing.
struct MediaData {
    QString trackTitle = "No Track";
    QString trackArtist = "Unknown";
    QString trackAlbum = "Unknown";
    bool isPlaying = false;
    QString source = "None"; // the player
    bool isPrevious = false;
    bool isNext = false;
    QString trackDuration = "0.00";
    QString currentDuration = "0.00";
    RECORD(MediaData, trackTitle, trackArtist, trackAlbum, isPlaying, source, isPrevious, isNext, trackDuration,
           currentDuration)
    bool operator==(const MediaData &) const = default;
};

struct MusicPlayerMediaData {
    bool musicplayerState = false; // always as `mediaData.isPlaying`
    MediaData mediaData;
    RECORD(MusicPlayerMediaData, musicplayerState, mediaData)
};

// "MusicPlayerMediaData": what this computer plays. Only to the device.
struct MusicPlayerMediaModel {
    QString method;
    QString dataType;
    MusicPlayerMediaData musicPlayerMediaData;
    RECORD(MusicPlayerMediaModel, method, dataType, musicPlayerMediaData)
};
