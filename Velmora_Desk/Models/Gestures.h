#pragma once

#include "Models/Record.h"

// What the gestures on the device's touch surface, its hyper key and its gyroscope do, for one user each.

struct TwoFingerGesture {
    bool twoFingerRightSwipe = false;
    bool twoFingerLeftSwipe = false;
    bool twoFingerDoubleTap = false;
    bool twoFingerTripleTap = false;
    RECORD(TwoFingerGesture, twoFingerRightSwipe, twoFingerLeftSwipe, twoFingerDoubleTap, twoFingerTripleTap)
};

struct ThreeFingerGesture {
    bool threeFingerDoubleTap = false;
    bool threeFingerTripleTap = false;
    RECORD(ThreeFingerGesture, threeFingerDoubleTap, threeFingerTripleTap)
};

struct TrackpadData {
    qint64 userId = 0;
    bool easyTrackpadAccess = false; // the switch above all others
    TwoFingerGesture twoFingerGesture;
    ThreeFingerGesture threeFingerGesture;
    RECORD(TrackpadData, userId, easyTrackpadAccess, twoFingerGesture, threeFingerGesture)
};

// "TrackpadData", in both directions.
struct TrackpadDataModel {
    QString method;
    QString dataType;
    QList<TrackpadData> trackpadData;
    RECORD(TrackpadDataModel, method, dataType, trackpadData)
};

struct TopLeftCornerSwipe {
    bool openMediaControl = false;
    bool copyOrPaste = false;
    RECORD(TopLeftCornerSwipe, openMediaControl, copyOrPaste)
};

struct TopRightCornerSwipe {
    bool applicationDrawer = false;
    RECORD(TopRightCornerSwipe, applicationDrawer)
};

struct BottomLeftCornerSwipe {
    bool takeSnapShot = false;
    bool snipShot = false;
    RECORD(BottomLeftCornerSwipe, takeSnapShot, snipShot)
};

struct BottomRightCornerSwipe {
    bool switchDevice = false;
    RECORD(BottomRightCornerSwipe, switchDevice)
};

struct CornerSwipeData {
    qint64 userId = 0;
    bool cornerSwipeGesture = false; // the switch above all others
    TopLeftCornerSwipe topLeftCornerSwipe;
    TopRightCornerSwipe topRightCornerSwipe;
    BottomLeftCornerSwipe bottomLeftCornerSwipe;
    BottomRightCornerSwipe bottomRightCornerSwipe;
    RECORD(CornerSwipeData, userId, cornerSwipeGesture, topLeftCornerSwipe, topRightCornerSwipe, bottomLeftCornerSwipe,
           bottomRightCornerSwipe)
};

// "CornerSwipeData", in both directions.
struct CornerSwipeDataModel {
    QString method;
    QString dataType;
    QList<CornerSwipeData> cornerSwipeData;
    RECORD(CornerSwipeDataModel, method, dataType, cornerSwipeData)
};

struct NavigationAndEditing {
    bool forwardorbackward = false; // older devices do not send it
    bool undoOrRedo = false;
    bool copyOrPaste = false;
    bool zoomInOrOut = false;
    bool saveOrSaveAs = false;
    bool switchApp = false;
    bool screenShotOrPaste = false;
    bool snipToolOrPaste = false;
    RECORD(NavigationAndEditing, OR_DEFAULT(forwardorbackward), undoOrRedo, copyOrPaste, zoomInOrOut, saveOrSaveAs,
           switchApp, screenShotOrPaste, snipToolOrPaste)
};

struct MediaControl {
    bool previousOrNextTrack = false;
    bool volumeDownOrUp = false;
    bool muteOrPlayPause = false;
    RECORD(MediaControl, previousOrNextTrack, volumeDownOrUp, muteOrPlayPause)
};

struct WindowsAndScreenManagement {
    bool leftOrRightSnap = false;
    bool minOrMaxAll = false;
    bool taskViewOrCloseApp = false;
    bool toggleFullScreenOrCenter = false;
    RECORD(WindowsAndScreenManagement, leftOrRightSnap, minOrMaxAll, taskViewOrCloseApp, toggleFullScreenOrCenter)
};

struct HyperKeyData {
    qint64 userId = 0;
    bool smartContext = false; // the switch above all others
    NavigationAndEditing navigationAndEditing;
    MediaControl mediaControl;
    WindowsAndScreenManagement windowsAndScreenManagement;
    RECORD(HyperKeyData, userId, smartContext, navigationAndEditing, mediaControl, windowsAndScreenManagement)
};

// "HyperKeyData", in both directions.
struct HyperKeyDataModel {
    QString method;
    QString dataType;
    QList<HyperKeyData> hyperKeyData;
    RECORD(HyperKeyDataModel, method, dataType, hyperKeyData)
};

struct Swipes {
    bool swipeLeft = false;
    bool swipeRight = false;
    bool swipeLeftDown = false;
    bool swipeRightDown = false;
    bool doubleTap = false;
    RECORD(Swipes, swipeLeft, swipeRight, swipeLeftDown, swipeRightDown, doubleTap)
};

struct NavigationBarData {
    qint64 userId = 0;
    bool useHomeBar = false; // the switch above all others
    Swipes swipes;
    RECORD(NavigationBarData, userId, useHomeBar, swipes)
};

// "NavigationBarData", from the device.
struct NavigationBarDataModel {
    QString method;
    QString dataType;
    QList<NavigationBarData> navigationBarData;
    RECORD(NavigationBarDataModel, method, dataType, navigationBarData)
};

struct GyroScopeSettings {
    bool fileNavigation = false;
    bool gameMode = false;
    qint64 sensitivityValue = 0;
    RECORD(GyroScopeSettings, fileNavigation, gameMode, sensitivityValue)
};

struct GyroscopeData {
    qint64 userId = 0;
    bool useGyroScope = false; // the switch above all others
    GyroScopeSettings gyroScopeSettings;
    RECORD(GyroscopeData, userId, useGyroScope, gyroScopeSettings)
};

// "GyroscopeData", in both directions.
struct GyroscopeDataModel {
    QString method;
    QString dataType;
    QList<GyroscopeData> gyroscopeData;
    RECORD(GyroscopeDataModel, method, dataType, gyroscopeData)
};
