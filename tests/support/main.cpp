#include <gtest/gtest.h>

#include <QGuiApplication>
#include <QTemporaryDir>

namespace {

// Whatever QML complains of, and whatever is critical, fails the test that is running.
void failOnWarnings(QtMsgType type, const QMessageLogContext &context, const QString &message) {
    const bool isFromQml = message.contains(".qml") || QByteArray(context.category).startsWith("qt.qml");
    if (type == QtCriticalMsg || (type == QtWarningMsg && isFromQml))
        ADD_FAILURE() << message.toStdString();
    else
        std::fprintf(stderr, "%s\n", qUtf8Printable(message));
}

} // namespace

// Every test program: its data and settings folders are fresh, and gone when it ends.
int main(int argc, char **argv) {
    testing::InitGoogleTest(&argc, argv);
    const QTemporaryDir folder;
    qputenv("XDG_DATA_HOME", (folder.path() + "/data").toUtf8());
    qputenv("XDG_CONFIG_HOME", (folder.path() + "/config").toUtf8());
    // Never on the developer's own desktop, whose pointer would have a hand in the test.
    if (!qEnvironmentVariableIsSet("INSIDE_DESKTOP"))
        qputenv("QT_QPA_PLATFORM", "offscreen");
    QGuiApplication application(argc, argv);
    qInstallMessageHandler(failOnWarnings);
    return RUN_ALL_TESTS();
}
