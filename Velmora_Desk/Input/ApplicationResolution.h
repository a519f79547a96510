#pragma once

#include "Platform/Programs/InstalledApplications.h"

// People and devices name applications loosely: "chrome", "Visual Studio Code.app", "Notepad", "Android Studio
// Preview".

// A name reduced to small letters, digits and single blanks. Nothing is left of a name in another script.
QString normalizeApplicationName(const QString &name);

// The same without words such as "beta", which tell versions of one application apart.
QString stripChannelWords(const QString &name);

// The reduced names that a name may mean.
QStringList applicationNameCandidates(const QString &name);

// Whether an application of this name is meant by one of these reduced names.
bool isCalled(const QString &applicationName, const QStringList &candidates);

struct ResolvedApplicationMatch {
    InstalledApplication application;
    int score = 0; // 1000 for the same reduced name, 2000 for the very same name
};

// The installed application that a name fits best; who asks for Chrome and has none gets the browser that they have.
std::optional<ResolvedApplicationMatch> resolveApplication(const QString &name,
                                                           const QList<InstalledApplication> &installed);
