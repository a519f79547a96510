#include <benchmark/benchmark.h>

#include <QCoreApplication>

int main(int argc, char **argv) {
    benchmark::Initialize(&argc, argv);
    const QCoreApplication application(argc, argv);
    benchmark::RunSpecifiedBenchmarks();
}
