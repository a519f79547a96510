#include "Input/ApplicationResolution.h"

#include "Base/Log.h"
#include "Base/Names.h"
#include "Base/Text.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>

namespace {

constexpr int exactScore = 2000;
constexpr int sameNameScore = 1000;

const QHash<QString, QStringList> applicationAliases = {
    {"android studio", {"android studio preview"}},
    {"visual studio code", {"code", "visual studio code - insiders"}},
    {"code", {"visual studio code", "visual studio code - insiders"}},
    {"chrome", {"google chrome", "google chrome canary"}},
    {"google chrome", {"chrome", "google chrome canary"}},
    {"edge", {"microsoft edge"}},
    {"microsoft edge", {"edge"}},
    {"photoshop", {"adobe photoshop"}},
    {"adobe photoshop", {"photoshop"}},
    {"notepad", {"textedit"}},
    {"wordpad", {"textedit"}},
    {"photo booth", {"camera", "cheese", "kamoso"}},
};

QSet<QString> wordsOf(const QString &name) {
    const QStringList words = stripChannelWords(name).split(u' ', Qt::SkipEmptyParts);
    return {words.begin(), words.end()};
}

int applicationMatchScore(const QStringList &candidates, const InstalledApplication &application) {
    const QString identifier = normalizeApplicationName(application.identifier);
    int best = 0;
    for (const QString &name : QStringList(application.name) + application.names.mid(0, 1)) {
        const QSet<QString> words = wordsOf(name);
        for (const QString &candidate : candidates) {
            if (isCalled(name, {candidate}) || identifier == candidate)
                return sameNameScore;
            const QSet<QString> wanted = wordsOf(candidate);
            if (const int found = int((words & wanted).size()))
                best = std::max(best, (found == wanted.size() ? 900 : 500) + 10 * found);
            if (areAlike(identifier, candidate))
                best = std::max(best, 600);
        }
    }
    return best;
}

std::optional<ResolvedApplicationMatch> findInstalledApplication(const QString &name,
                                                                 const QList<InstalledApplication> &installed) {
    const QStringList candidates = applicationNameCandidates(name);
    std::optional<ResolvedApplicationMatch> best;
    for (const InstalledApplication &application : installed) {
        if (!application.isInMenus)
            continue;
        if (application.name == name)
            return {{application, exactScore}};
        // The name may come from a computer in another language.
        const int score = application.names.contains(name, Qt::CaseInsensitive)
                              ? sameNameScore
                              : applicationMatchScore(candidates, application);
        const bool isBetter = !best || score > best->score ||
                              (score == best->score && application.name.size() < best->application.name.size());
        if (score > 0 && isBetter)
            best = {application, score};
    }
    for (const QString &candidate : candidates) {
        if (best)
            break;
        if (const auto counterpart = counterpartOf(candidate, installed))
            best = {*counterpart, sameNameScore};
    }
    return best;
}

} // namespace

QString normalizeApplicationName(const QString &name) {
    static const QRegularExpression end(R"(\.app$)"), other("[^a-z0-9 ]");
    return foldedName(name).remove(end).replace(other, " ").simplified();
}

QString stripChannelWords(const QString &name) {
    static const QRegularExpression words(R"(\b(preview|beta|canary|nightly|insiders?)\b)");
    return normalizeApplicationName(name).remove(words).simplified();
}

QStringList applicationNameCandidates(const QString &name) {
    const QString whole = normalizeApplicationName(name), stripped = stripChannelWords(name);
    QStringList candidates = {whole, stripped};
    for (const QString &alias : applicationAliases.value(whole, applicationAliases.value(stripped)))
        candidates += normalizeApplicationName(alias);
    candidates.removeDuplicates();
    candidates.removeAll(QString());
    return candidates;
}

bool isCalled(const QString &applicationName, const QStringList &candidates) {
    return candidates.contains(normalizeApplicationName(applicationName)) ||
           candidates.contains(stripChannelWords(applicationName));
}

std::optional<ResolvedApplicationMatch> resolveApplication(const QString &name,
                                                           const QList<InstalledApplication> &installed) {
    const auto match = findInstalledApplication(name, installed);
    const bool isChrome = isCalled(name, {"chrome", "google chrome"});
    if (match || !isChrome)
        return match;
    logLine("⚠️ Chrome not installed — falling back to Safari");
    return findInstalledApplication("Safari", installed);
}
