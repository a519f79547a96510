#pragma once

#include "Models/Record.h"

// The newest release of one component, as it is published.
struct UpdateProduct {
    QString name;
    QString platform; // which component
    QString version;
    QList<QString> whatsNew;
    QString lastModified; // free text
    QString downloadUrl;
    std::optional<QString> imageUrl;
    std::optional<QString> sha256; // of what lies at `downloadUrl`, in hex
    RECORD(UpdateProduct, name, platform, version, whatsNew, lastModified, downloadUrl, imageUrl, sha256)
    bool operator==(const UpdateProduct &) const = default;
};

struct UpdateManifest {
    QList<UpdateProduct> products;
    RECORD(UpdateManifest, products)
};

// "MTKFirmwareData" and "SOCFirmwareData": the device is to restart into its chip's loader. Only to the device.
struct FirmwareRebootModel {
    QString method = "update";
    QString dataType;
    QString version;
    bool updateStarted = true;
    RECORD(FirmwareRebootModel, method, dataType, version, KEY("UpdateStarted", updateStarted))
};
