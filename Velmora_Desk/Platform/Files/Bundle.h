#pragma once

#include <QString>

// The program as it is installed: one folder that runs from wherever it lies.
//
//     Velmora_Desk.app/Velmora_Desk    the program
//     Velmora_Desk.app/version         such as "1.0.0"
//     Velmora_Desk.app/Resources/      what is installed along with it: the chip vendors' tools, speech models
namespace Bundle {

// The one that this program was started from; empty when it runs from elsewhere.
QString running();

QString programIn(const QString &bundle);
// Empty when it has none.
QString versionOf(const QString &bundle);

// Lets a new version and the installed one, of one file system, change places once all of `fresh` is on the disk, so
// that neither is ever half there. The former one then lies where `fresh` did, and is known to the new one until that
// has shown that it runs: see FirstRun. Returns what went wrong, if anything.
QString install(const QString &fresh, const QString &installed);
// Empty when there is none.
QString formerOf(const QString &bundle);
// The two change places again. False when there is none, as after the first time.
bool restoreFormer(const QString &bundle);
void removeFormer(const QString &bundle);

} // namespace Bundle
