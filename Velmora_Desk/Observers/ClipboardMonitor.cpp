/*
 * Watches the clipboard and sends each new text to the device with its kind. A change leads to
 * checkPasteboard, which drops texts that come too early after ignoreClipboardFor, are empty or
 * repeat the last one, and has classifyClipboardText sort the rest. Both methods share lastText,
 * which is kept trimmed.
 */
#include "Observers/ClipboardMonitor.h"

#include "Base/Log.h"
#include "Models/Clipboard.h"

#include <QUrl>

namespace {

constexpr QStringView codeWords[] = {
    u"class ",     u"public ",  u"private ",    u"protected ", u"void ",   u"int ",    u"string ", u"bool ",
    u"function ",  u"const ",   u"let ",        u"var ",       u"import ", u"export ", u"return ", u"using ",
    u"namespace ", u"#include", u"console.log", u"System.",    u"async ",  u"await ",  u"if(",     u"if (",
    u"else",       u"switch",   u"for(",        u"for (",      u"while(",  u"while (", u"try",     u"catch",
    u"finally",    u"=>",       u"::",          u"null",       u"true",    u"false"};

bool isLink(const QString &text) {
    return (text.startsWith("http://") || text.startsWith("https://")) &&
           !QUrl(text, QUrl::StrictMode).host().isEmpty();
}

// Each code word counts 2 points once, however often it occurs; signs, line breaks, indentation
// and closing tags add more. "int main() { return 0; }" gets 4 for "int " and "return " and 3 for
// its five signs: 7, which is code. "const x = 5;" gets only 2, as two signs are too few.
int codeScore(const QString &text) {
    const auto holds = [&](QStringView part) { return text.contains(part); };
    const auto isSign = [](QChar character) { return QStringView(u"{};<>=()[]#").contains(character); };
    return 2 * int(std::count_if(std::begin(codeWords), std::end(codeWords), holds)) +
           (std::count_if(text.begin(), text.end(), isSign) >= 4 ? 3 : 0) + (text.count('\n') >= 2 ? 2 : 0) +
           (holds(u"    ") || holds(u"\t") ? 2 : 0) + (holds(u"</") || holds(u"/>") ? 3 : 0);
}

// Whole code points are tested, because a letter outside the basic plane takes up two QChars,
// neither of which is a letter by itself.
bool hasLetter(const QString &text) {
    const QList<uint> characters = text.toUcs4();
    return std::any_of(characters.begin(), characters.end(), [](uint character) { return QChar::isLetter(character); });
}

} // namespace

ClipboardMonitor::ClipboardMonitor(DataCentralManager &hub, Clock &clock, Queue &main, Clipboard &clipboard)
    : hub(hub), clock(clock), main(main), clipboard(clipboard) {}

void ClipboardMonitor::start() {
    logLine("📋 ClipboardMonitor started, initial changeCount: ", clipboard.changeCount());
    changes = clipboard.changes.add(main, [this] { checkPasteboard(); });
}

void ClipboardMonitor::stop() { changes.cancel(); }

void ClipboardMonitor::ignoreClipboardFor(Clock::Duration duration, const QString &text) {
    ignoreClipboardUntil = clock.elapsed() + duration;
    // Trimmed like the text in checkPasteboard, or the two would differ by outer spaces and the
    // text would be sent back.
    lastText = text.trimmed();
}

void ClipboardMonitor::checkPasteboard() {
    // A change in this time is dropped for good, not put off, and lastText stays as it was.
    if (clock.elapsed() < ignoreClipboardUntil)
        return;
    const QString text = clipboard.text().trimmed();
    if (text.isEmpty() || text == lastText)
        return;
    lastText = text;
    const QString type = classifyClipboardText(text);
    logLine("📋 Text detected, type: ", type);
    logLine("📋 Sending Clipboard text JSON");
    hub.send(ClipboardDataRequest{.method = "create", .dataType = "clipBoard", .content = text, .contentType = type});
}

// The first match wins, so a link full of code signs is still a link. Digits and signs alone, such
// as "123 456", are "others".
QString classifyClipboardText(const QString &text) {
    if (isLink(text))
        return "link";
    if (codeScore(text) >= 5)
        return "code";
    return hasLetter(text) ? "text" : "others";
}
