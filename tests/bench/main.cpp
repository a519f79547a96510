/*
 * Enters a desktop of its own first, then runs the registered benchmarks, or returns 2 for unknown
 * arguments.
 */
#include "support/OwnDesktop.h"

#include <benchmark/benchmark.h>

#include <QCoreApplication>

int main(int argc, char **argv) {
    enterOwnDesktop(argv);
    benchmark::Initialize(&argc, argv);
    if (benchmark::ReportUnrecognizedArguments(argc, argv))
        return 2;
    const QCoreApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
