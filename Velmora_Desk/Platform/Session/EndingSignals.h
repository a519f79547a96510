#pragma once

// From now on SIGTERM, SIGINT and SIGHUP end the program as Quit does. Call it once, on the main thread, when the
// application object exists.
void quitOnEndingSignals();
