/*
 * Replaces this process by the with-desktop script, which gets the whole command line, unless
 * INSIDE_DESKTOP is set.
 */
#include "support/OwnDesktop.h"

#include <unistd.h>

void enterOwnDesktop(char **arguments) {
    if (qEnvironmentVariableIsSet("INSIDE_DESKTOP"))
        return;
    char script[] = WITH_DESKTOP;
    std::vector<char *> command = {script};
    // Copies the closing null too, which execv needs.
    do
        command.push_back(*arguments);
    while (*arguments++);
    execv(script, command.data());
    qFatal("%s can't be started.", script);
}
