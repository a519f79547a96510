#pragma once

#include "Platform/Windows/RunningApplications.h"

// Applications without a desktop.
struct TestRunningApplications : RunningApplications {
    QList<RunningApplication> applications;
    std::atomic<qsizetype> front = -1;
    qsizetype previous = -1;
    bool areAllKnown = true; // else only the one in front, as in a Wayland session

    QList<RunningApplication> all() const override { return areAllKnown ? applications : QList<RunningApplication>(); }
    std::optional<RunningApplication> frontmost() const override {
        whenAsked();
        return front < 0 ? std::nullopt : std::optional(applications[front]);
    }

    void activate(const RunningApplication &application) override {
        asked += "activate " + application.name;
        if (letsActivate)
            front = applications.indexOf(application);
    }
    void activatePrevious() override {
        asked += "activate previous";
        front = previous;
    }
    void hide(const RunningApplication &application) override { asked += "hide " + application.name; }
    void quit(const RunningApplication &application) override { asked += "quit " + application.name; }
    QStringList asked;
    bool letsActivate = true;
    std::function<void()> whenAsked = [] {}; // which one is in front

    // These run now, and the one at `newFront` is in front; none with -1.
    void set(const QList<RunningApplication> &running, qsizetype newFront) {
        applications = running;
        front = newFront;
        changes.notify();
    }
};
