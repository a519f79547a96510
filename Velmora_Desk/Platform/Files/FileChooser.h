#pragma once

#include <QObject>
#include <QUrl>

// The desktop's own dialog for choosing files, by way of its portal. Main thread only.
class FileChooser : public QObject {
    Q_OBJECT

public:
    FileChooser();

    // Returns at once. Does nothing while the dialog is open.
    Q_INVOKABLE void open(const QString &title, const QString &filterName, const QStringList &mimeTypes);

Q_SIGNALS:
    // Not when the person has cancelled.
    void chosen(const QList<QUrl> &files);
    // This desktop has no such dialog.
    void unavailable();

private:
    bool isOpen = false;
};
