#pragma once

#include <QList>
#include <QString>

#include <memory>
#include <optional>

struct hid_device_;

// Human interface devices, spoken to in their own reports. A report begins with its id. All of it waits for the device:
// not on the main thread.
namespace Hid {

// Of the longest report of each kind, with its id; 0 where there is none.
struct ReportLengths {
    int input = 0, output = 0, feature = 0;
    bool operator==(const ReportLengths &) const = default;
};
ReportLengths reportLengthsIn(const QByteArray &descriptor);

struct Interface {
    QString path;
    QString port; // where its device is attached: one that restarts comes back there, whatever it is then
    quint16 vendor, product;
    quint16 usagePage; // the first that it names
    bool isOnBluetooth;
    ReportLengths lengths;
};

// Those of all devices that are attached.
QList<Interface> interfaces();

// An interface that is open.
class Device {
public:
    // None when it can't be opened; `error` then says why.
    static std::optional<Device> open(const Interface &interface, QString &error);

    bool sendOutputReport(const QByteArray &report);
    bool sendFeatureReport(const QByteArray &report);
    // Filled up with zeros to `length`.
    std::optional<QByteArray> featureReport(quint8 id, int length);
    // The latest of the input reports that have come since the last call; empty when there is none.
    QByteArray takeInputReport();

    // Why the last call has failed.
    QString error() const;

    Interface interface;

private:
    Device(const Interface &interface, hid_device_ *handle);

    std::shared_ptr<hid_device_> handle;
};

} // namespace Hid
