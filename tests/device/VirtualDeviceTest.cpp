#include "device/AnsweringDevice.h"

#include <gtest/gtest.h>
#include <libusb.h>

#include <QJsonDocument>
#include <QTemporaryDir>

#include <atomic>

namespace {

// A program on the computer's side of the cable, as plain libusb calls.
class VirtualDeviceTest : public testing::Test {
protected:
    VirtualDeviceTest() { libusb_init(&usb); }
    ~VirtualDeviceTest() override {
        close();
        libusb_exit(usb);
    }

    // Opens the device of that product, once it has come on the bus.
    void open(uint16_t product) {
        for (int tries = 0; !handle && tries < 1000; ++tries) {
            handle = libusb_open_device_with_vid_pid(usb, product == 0x2D00 ? 0x18D1 : 0x2207, product);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        ASSERT_TRUE(handle);
    }

    void close() { libusb_close(std::exchange(handle, nullptr)); }

    void openAccessory(UsbDevice &device) {
        device.plug();
        open(0x0013);
        EXPECT_EQ(libusb_control_transfer(handle, 0x40, 53, 0, 0, nullptr, 0, 1000), 0);
        close();
        open(0x2D00);
        ASSERT_EQ(libusb_claim_interface(handle, 0), 0);
    }

    int write(const QByteArray &bytes, int *written = nullptr, int timeout = 1000) {
        auto *data = reinterpret_cast<unsigned char *>(const_cast<char *>(bytes.data()));
        return libusb_bulk_transfer(handle, 0x01, data, bytes.size(), written, timeout);
    }

    QByteArray read(int timeout = 1000, int expectedError = 0) {
        QByteArray bytes(16384, 0);
        int count = 0;
        EXPECT_EQ(libusb_bulk_transfer(handle, 0x81, reinterpret_cast<unsigned char *>(bytes.data()), bytes.size(),
                                       &count, timeout),
                  expectedError);
        return bytes.first(count);
    }

    VirtualBus bus;
    VirtualDevice device{bus};
    libusb_context *usb = nullptr;
    libusb_device_handle *handle = nullptr;
};

} // namespace

TEST_F(VirtualDeviceTest, SwitchesIntoAccessoryModeWhenAsked) {
    device.plug();
    open(0x0013);
    const int address = libusb_get_device_address(libusb_get_device(handle));

    unsigned char version[2];
    EXPECT_EQ(libusb_control_transfer(handle, 0xC0, 51, 0, 0, version, 2, 1000), 2);
    EXPECT_EQ(version[0], 2);
    unsigned char text[] = "Velmora Desk";
    EXPECT_EQ(libusb_control_transfer(handle, 0x40, 52, 0, 2, text, sizeof text, 1000), int(sizeof text));
    EXPECT_EQ(device.accessoryTexts(), QList<QByteArray>({"", "", "Velmora Desk"}));
    EXPECT_EQ(libusb_control_transfer(handle, 0x40, 53, 0, 0, nullptr, 0, 1000), 0);
    EXPECT_EQ(libusb_control_transfer(handle, 0x40, 53, 0, 0, nullptr, 0, 1000), LIBUSB_ERROR_NO_DEVICE);
    close();

    open(0x2D00);
    EXPECT_NE(libusb_get_device_address(libusb_get_device(handle)), address);
    libusb_config_descriptor *configuration;
    ASSERT_EQ(libusb_get_active_config_descriptor(libusb_get_device(handle), &configuration), 0);
    const libusb_interface_descriptor &interface = configuration->interface[0].altsetting[0];
    EXPECT_EQ(interface.bInterfaceSubClass, 0xFF);
    EXPECT_EQ(interface.endpoint[0].bEndpointAddress, 0x81);
    libusb_free_config_descriptor(configuration);
}

TEST_F(VirtualDeviceTest, CarriesBytesBothWays) {
    openAccessory(device);
    EXPECT_EQ(write("first\nsecond\nth"), 0);
    EXPECT_EQ(write("ird\n"), 0);
    EXPECT_TRUE(device.expect("third"));
    EXPECT_TRUE(device.expect("first"));
    EXPECT_FALSE(device.expect("first", std::chrono::milliseconds(1)));
    EXPECT_EQ(device.takeWritten(), "first\nsecond\nthird\n");

    device.sendLine("one");
    device.sendLine("two");
    EXPECT_EQ(read(), "one\n");
    EXPECT_EQ(read(), "two\n");
}

TEST_F(VirtualDeviceTest, JoinsARunThatFillsItsPacketsWithTheNext) {
    openAccessory(device);
    device.send(QByteArray(1024, 'a'));
    EXPECT_EQ(read(10, LIBUSB_ERROR_TIMEOUT).size(), 1024);
    device.send(QByteArray(16384 + 512, 'b'));
    device.send("c");
    EXPECT_EQ(read().size(), 16384);
    EXPECT_EQ(read().size(), 513);
}

TEST_F(VirtualDeviceTest, FailsWhenTold) {
    openAccessory(device);
    int written;
    device.failWrite(UsbDevice::Fault::TimeOut, 3);
    EXPECT_EQ(write("abcdef", &written, 10), LIBUSB_ERROR_TIMEOUT);
    EXPECT_EQ(written, 3);
    device.failRead(UsbDevice::Fault::Stall);
    read(1000, LIBUSB_ERROR_PIPE);
    device.send("x");
    read(1000, LIBUSB_ERROR_PIPE);
    EXPECT_EQ(libusb_clear_halt(handle, 0x81), 0);
    EXPECT_EQ(read(), "x");
    device.failWrite(UsbDevice::Fault::Unplug, 1);
    EXPECT_EQ(write("def"), LIBUSB_ERROR_NO_DEVICE);
    EXPECT_EQ(device.takeWritten(), "abcd");
    EXPECT_EQ(write("def"), LIBUSB_ERROR_NO_DEVICE);
}

TEST_F(VirtualDeviceTest, TellsOfPlugging) {
    QList<std::pair<int, int>> changes; // event and product
    libusb_hotplug_register_callback(
        usb, LIBUSB_HOTPLUG_EVENT_DEVICE_ARRIVED | LIBUSB_HOTPLUG_EVENT_DEVICE_LEFT, 0, LIBUSB_HOTPLUG_MATCH_ANY,
        LIBUSB_HOTPLUG_MATCH_ANY, LIBUSB_HOTPLUG_MATCH_ANY,
        [](libusb_context *, libusb_device *device, libusb_hotplug_event event, void *changes) {
            libusb_device_descriptor descriptor;
            libusb_get_device_descriptor(device, &descriptor);
            static_cast<QList<std::pair<int, int>> *>(changes)->emplaceBack(event, descriptor.idProduct);
            return 0;
        },
        &changes, nullptr);
    openAccessory(device);
    device.unplug();
    while (changes.size() < 4)
        libusb_handle_events(usb);
    EXPECT_EQ(changes, (QList<std::pair<int, int>>{{1, 0x0013}, {2, 0x0013}, {1, 0x2D00}, {2, 0x2D00}}));
}

TEST_F(VirtualDeviceTest, ReadsAsynchronously) {
    openAccessory(device);
    struct Reader {
        QByteArray buffer = QByteArray(16384, 0), bytes;
        std::atomic<int> ended = -1;
    } reader;
    libusb_transfer *transfer = libusb_alloc_transfer(0);
    libusb_fill_bulk_transfer(
        transfer, handle, 0x81, reinterpret_cast<unsigned char *>(reader.buffer.data()), reader.buffer.size(),
        [](libusb_transfer *transfer) {
            auto *reader = static_cast<Reader *>(transfer->user_data);
            reader->bytes += reader->buffer.first(transfer->actual_length);
            if (transfer->status == LIBUSB_TRANSFER_COMPLETED)
                libusb_submit_transfer(transfer);
            else
                reader->ended = transfer->status;
        },
        &reader, 0);
    std::thread events([&] {
        while (reader.ended < 0)
            libusb_handle_events(usb);
    });
    EXPECT_EQ(libusb_submit_transfer(transfer), 0);
    QByteArray sent;
    for (int number = 0; number < 10'000; ++number) {
        const QByteArray line = QByteArray::number(number) + '\n';
        sent += line;
        device.send(line);
        if (number % 100 == 0) {
            EXPECT_EQ(write(line), 0);
        }
    }
    while (!bus.isAtRest())
        continue;
    EXPECT_EQ(libusb_cancel_transfer(transfer), 0);
    events.join();
    EXPECT_EQ(reader.ended, LIBUSB_TRANSFER_CANCELLED);
    EXPECT_EQ(reader.bytes, sent);
    EXPECT_EQ(device.takeWritten().count('\n'), 100);
    libusb_free_transfer(transfer);
}

namespace {

class AnsweringDeviceTest : public VirtualDeviceTest {
protected:
    void connect(AnsweringDevice &device) {
        openAccessory(device);
        write("MAC_APP_STARTED\n");
        EXPECT_EQ(read(), "AOA_HANDSHAKE_FROM_ANDROID:Ready\n");
        write("AOA_HANDSHAKE_FROM_MAC:Ready\n");
        EXPECT_EQ(readMessage()["deviceIdentity"], "D1");
    }

    QJsonValue readMessage() { return QJsonDocument::fromJson(read()).object(); }

    // What the device says of its data when the computer introduces itself: available, in step.
    std::pair<bool, bool> introduceComputer(bool knowsDevice) {
        write(R"({"dataType":"ConnectedData","connectedDetails":{"pcDetails":{"dataAvailable":)" +
              QByteArray(knowsDevice ? "true" : "false") + "}}}\n");
        return readDeviceData();
    }

    std::pair<bool, bool> readDeviceData() {
        const QJsonValue message = readMessage();
        EXPECT_EQ(message["dataType"], "DeviceData");
        return {message["dataAvailable"].toBool(), message["dataSyncDone"].toBool()};
    }

    const QByteArray users = R"({"dataType":"UserData","users":[{"id":1},{"id":2}]})";
    const QByteArray pictureHeader =
        R"({"dataType":"ImageFileData","imageFileData":{"userId":1,"imageLength":5,"imageType":"wallpaper","wallpaper":{"imageName":"sea"},"appIcon":{"appId":0}}})";
    const QByteArray pictureReceived = R"({"dataType":"ImageReceivedData"})";
};

} // namespace

TEST_F(AnsweringDeviceTest, ShakesHandsAgainAfterAFarewell) {
    AnsweringDevice device(bus);
    connect(device);
    write("HEARTBEAT_FROM_MAC\n");
    EXPECT_EQ(read(), "HEARTBEAT_FROM_ANDROID\n");
    write("{\"dataType\":\"HostClosingData\"}\n");
    write("HEARTBEAT_FROM_MAC\n");
    EXPECT_EQ(read(), "AOA_HANDSHAKE_FROM_ANDROID:Ready\n");
    write("HEARTBEAT_FROM_MAC\n");
    read(10, LIBUSB_ERROR_TIMEOUT);
}

TEST_F(AnsweringDeviceTest, GivesAllThatItHoldsToAComputerThatHasNothing) {
    AnsweringDevice device(bus);
    connect(device);
    EXPECT_EQ(introduceComputer(false), std::pair(false, false));
    write(users + '\n');
    write(pictureHeader + '\n');
    EXPECT_EQ(read(), "IMAGE_READY\n");
    write("\n\n{}\n");
    EXPECT_EQ(readMessage()["imageReceivedData"]["imageName"], "sea");
    EXPECT_EQ(introduceComputer(true), std::pair(true, true));

    EXPECT_EQ(introduceComputer(false), std::pair(true, false));
    EXPECT_EQ(readMessage()["dataType"], "UserData");
    EXPECT_EQ(readMessage()["imageFileData"], QJsonDocument::fromJson(pictureHeader)["imageFileData"]);
    write("HEARTBEAT_FROM_MAC\nIMAGE_READY\n");
    EXPECT_EQ(read(), "\n\n{}\n");
    EXPECT_EQ(read(), "HEARTBEAT_FROM_ANDROID\n");
    write(pictureReceived + '\n');
    EXPECT_EQ(readDeviceData(), std::pair(true, true));

    write("{\"dataType\":\"DeviceResetData\"}\n");
    EXPECT_TRUE(device.memory().isEmpty());
}

TEST_F(AnsweringDeviceTest, SendsItsPictureWhenBothSidesHaveBegunOne) {
    AnsweringDevice device(bus, "D1", {.messages = {users}, .pictures = {DeviceMemory::Picture{.bytes = "bytes"}}});
    connect(device);
    EXPECT_EQ(introduceComputer(false), std::pair(true, false));
    EXPECT_EQ(readMessage()["dataType"], "UserData");
    EXPECT_EQ(readMessage()["dataType"], "ImageFileData");
    write(pictureHeader + '\n');
    EXPECT_EQ(read(), "bytes");
    EXPECT_EQ(read(), "IMAGE_READY\n");
}

TEST_F(AnsweringDeviceTest, KeepsItsAnswersOutOfARecording) {
    AnsweringDevice device(bus);
    connect(device);
    device.sendLine(R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":true}})");
    write("HEARTBEAT_FROM_MAC\n");
    device.send("sound");
    device.sendLine(R"({"dataType":"AudioDataModel","audioDataModel":{"isAudioData":false}})");
    read();
    EXPECT_EQ(read(), "sound");
    read();
    EXPECT_EQ(read(), "HEARTBEAT_FROM_ANDROID\n");
}

TEST_F(AnsweringDeviceTest, CountsThePackageThatItIsSent) {
    AnsweringDevice device(bus);
    connect(device);
    write(
        "{\"dataType\":\"ApkFileData\",\"apkFileData\":{\"apkLength\":19}}\nHEARTBEAT_FROM_MAC\nHEARTBEAT_FROM_MAC\n");
    EXPECT_EQ(read(), "HEARTBEAT_FROM_ANDROID\n");
    read(10, LIBUSB_ERROR_TIMEOUT);
}

// What the device holds after it was sent this, each setting as its list.
TEST(DeviceMemory, KeepsTheLatestOfEveryUser) {
    const auto message = [](const char *text) { return QJsonDocument::fromJson(text).object(); };
    DeviceMemory memory;
    for (
        const char *text :
        {R"({"dataType":"DPIData","dpiData":[{"userId":1,"dpiValue":400}]})",
         R"({"dataType":"UserData","users":[{"id":1},{"id":2},{"id":3}]})",
         R"({"dataType":"DPIData","dpiData":[{"userId":1,"dpiValue":800}]})",
         R"({"dataType":"DPIData","dpiData":[{"userId":2,"dpiValue":800},{"userId":3,"dpiValue":800}]})",
         R"({"dataType":"DPIData","dpiData":[{"userId":1,"dpiValue":900}]})",
         R"({"dataType":"VolumeData","volumeData":[{"userId":1}]})",
         R"({"dataType":"AppShortcutEnableData","appShortcutEnableData":[{"userId":1,"appId":1},{"userId":1,"appId":2}]})",
         R"({"dataType":"AppShortcutEnableData","appShortcutEnableData":[{"userId":1,"appId":1,"isEnabled":true}]})",
         R"({"dataType":"UserData","users":[{"id":1},{"id":2}]})"})
        memory.store(message(text));
    memory.store({message(R"({"userId":2,"imageType":"wallpaper","wallpaper":{"imageName":"sea"}})"), "old"});
    memory.store({message(R"({"userId":2,"imageType":"wallpaper","wallpaper":{"imageName":"sea"}})"), "new"});
    memory.store({message(R"({"userId":2,"imageType":"wallpaper","wallpaper":{"imageName":"sky"}})"), "sky"});
    memory.store(message(
        R"({"dataType":"ImageAllFileData","imageAllFileData":[{"userId":2,"imageType":"wallpaper","wallpaper":{"imageName":"sea"}}]})"));

    const QTemporaryDir folder;
    ASSERT_TRUE(memory.save(folder.filePath("state")));
    DeviceMemory read;
    read.load(folder.filePath("state"));
    EXPECT_EQ(
        read.messages,
        QList<QByteArray>(
            {R"({"dataType":"UserData","users":[{"id":1},{"id":2}]})",
             R"({"dataType":"DPIData","dpiData":[{"dpiValue":800,"userId":2},{"dpiValue":900,"userId":1}]})",
             R"({"appShortcutEnableData":[{"appId":2,"userId":1},{"appId":1,"isEnabled":true,"userId":1}],"dataType":"AppShortcutEnableData"})"}));
    ASSERT_EQ(read.pictures.size(), 1);
    EXPECT_EQ(read.pictures.constFirst().bytes, "new");
}
