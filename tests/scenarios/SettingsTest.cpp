/*
 * Changes things in the window as a person would and checks that they arrive where they belong: at
 * the device, in the stored tables, in another program's text or at a web server. The server runs
 * in the test and plays both the model download and the mail service, its addresses being written
 * to the settings before the program starts. Most tests go to the home screen first, which on an
 * empty device makes the profile "Alice".
 */
#include "device/AnsweringDevice.h"
#include "Program.h"
#include "support/OtherProgram.h"
#include "support/WebServer.h"
#include "Voice/Speech.h"

#include <QFile>

// A person changes settings, keeps profiles, resets everything and writes to us.
class SettingsTest : public testing::Test {
protected:
    // Server, bus and device are declared before the program, so they are destroyed after it and
    // stay there as long as it runs.
    WebServer server;
    VirtualBus bus;
    AnsweringDevice device{bus};
    Program program;
};

TEST_F(SettingsTest, SwitchesReachTheDeviceAndOutlastARestart) {
    // `isOn` is the state after the click. "Speech to Text" has false, so it must be on at first
    // and is switched off.
    const struct {
        Control way;
        const char *name;
        bool isOn;
        const char *message;
    } switches[] = {
        {ListItem("Nav Swipe"), "User Preferred keys", true, R"("smartContext":true)"},
        {ListItem("Inputs"), "Speech to Text", false, R"("speechToText":false)"},
        {"Settings", "Keyboard Typing", false, R"("keyboardTypeing":false)"},
        {ListItem("Accessibility"), "Tritanopia", true, R"("tritanopia":true)"},
    };
    program.startAtHome(device);
    for (const auto &each : switches) {
        program.click(each.way);
        // Looks for the switch in the opposite state, so the click depends on the expected
        // default, too.
        program.click(Switch(each.name).checked(!each.isOn));
        EXPECT_TRUE(device.expect(each.message)) << each.name;
    }
    ASSERT_TRUE(program.quit());

    // The device has its profile by now, so this start asks for no name.
    program.startAtHome(device);
    for (const auto &each : switches) {
        program.click(each.way);
        EXPECT_TRUE(program.sees(Switch(each.name).checked(each.isOn)));
    }
    EXPECT_TRUE(program.quit());
}

TEST_F(SettingsTest, WhatAClickOpensIsSeen) {
    program.startAtHome(device);
    for (const Control &step : {Control(ListItem("Nav Swipe")), Control("Hyper Keys"), Control("Media Controls")})
        program.click(step);
    // Lies behind the three clicks before it, each of which opens the way to the next.
    program.click(Switch("Mute / Unmute"));
    EXPECT_TRUE(device.expect(R"("muteOrPlayPause":true)"));
    EXPECT_TRUE(program.quit());
}

TEST_F(SettingsTest, ProfilesAreMadeSwitchedRenamedAndDeleted) {
    // Ends by opening the profiles again, so the caller finds the list in front whichever page the
    // name has led to.
    const auto enterName = [&](const QString &name) {
        program.type("Your Name", name);
        program.press("Return");
        program.click("User Profile");
    };
    program.startAtHome(device);
    program.click("User Profile");
    program.click("New");
    enterName("Bob");
    EXPECT_TRUE(program.sees(ListItem("Bob").checked()));

    program.click(ListItem("Alice"));
    EXPECT_TRUE(program.sees("Home Screen"));
    program.click("User Profile");
    program.click("Edit Bob");
    EXPECT_TRUE(program.reads("Your Name", "Bob"));
    enterName("Robert");
    // Alice was chosen just before, so Bob is renamed while he is not the current profile.
    EXPECT_TRUE(device.expect(R"("name":"Robert","isDefaultUser":false)"));

    program.click("Delete Alice");
    program.click("Delete");
    // The current profile is deleted, and the remaining one takes its place but keeps its id 2.
    EXPECT_TRUE(device.expect(R"("users":[{"id":2,"name":"Robert","isDefaultUser":true)"));

    program.click("Delete Robert");
    program.click("Delete");
    // Without any profile left the device is reset and a name is asked for. Ids start again, so
    // Carol gets 1.
    EXPECT_TRUE(device.expect("DeviceResetData"));
    enterName("Carol");
    EXPECT_TRUE(device.expect(R"("users":[{"id":1,"name":"Carol","isDefaultUser":true)"));
    EXPECT_TRUE(program.quit());
}

TEST_F(SettingsTest, AFactoryResetMakesBothAsNew) {
    program.startAtHome(device);
    for (const Control &step :
         {Control("Settings"), Control(ListItem("Reset")), Control("CONTINUE"), Control("RESET ALL")})
        program.click(step);
    // The whole message is compared, not just a part of it.
    EXPECT_TRUE(device.expect(R"({"method":"create","dataType":"DeviceResetData","deviceResetData":true})"));
    program.type("Your Name", "Bob");
    program.press("Return");
    EXPECT_TRUE(program.sees("Home Screen"));
    ASSERT_TRUE(program.quit());
    // Bob's profile alone could hide leftovers, so the old name is looked for in all tables.
    EXPECT_FALSE(program.tables().contains("Alice"));
}

TEST_F(SettingsTest, TheNextDictationUsesAModelThatWasDownloaded) {
    // "/small" gets the model itself, any other target the list, whose single entry points back to
    // "/small".
    server.answer = [&](const WebServer::Request &request) {
        const QByteArray manifest =
            R"({"Models":[{"ModelName":"Standard","ModelUrl":")" + server.address("/small").toUtf8() + R"("}]})";
        return WebServer::page(request.target == "/small" ? contentOf(Speech::model()) : manifest);
    };
    program.setSettings({{"voiceModelManifestAddress", server.address("/models")}});
    program.installSpeech();
    program.startAtHome(device);
    for (const Control &step : {Control(ListItem("Inputs")), Control("Mic"), Control("Select Accuracy"),
                                Control(ListItem("Standard")), Control("Download")})
        program.click(step);
    EXPECT_TRUE(program.sees("Select Accuracy")) << "the dialog has closed";

    OtherProgram editor("editor");
    // Speech is sent only after the program has told the device that there is a place for text.
    EXPECT_TRUE(device.expect(R"("openKeyboard":true)"));
    device.send(Speech::startMarker + '\n');
    // "hello" names the recording; the words spoken in it are "hello world". Silence on both sides
    // sets the phrase off from the markers.
    device.send(Speech::silence(1) + Speech::phrase("hello") + Speech::silence(1) + Speech::stopMarker + '\n');
    EXPECT_TRUE(eventually([&] { return editor.text() == "hello world"; }));
    // The path lies in the program's data folder, so the downloaded model was used and not the one
    // installed beforehand.
    EXPECT_TRUE(program.says("Loaded final model: " + program.dataFolder().toUtf8() + "/whisper/ggml-small-q8_0.bin"));
    EXPECT_TRUE(program.quit());
}

TEST_F(SettingsTest, FeedbackArrives) {
    server.answer = [](const auto &) { return WebServer::page(""); };
    program.setSettings({{"mailServiceAddress", server.address("")},
                         {"mailServiceKey", "key"},
                         {"feedbackSender", "desk@velmora.example"},
                         {"feedbackRecipient", "us@velmora.example"}});
    program.startAtHome(device);
    program.click("Feedback");
    program.type("Enter your name", "Alice");
    program.type("Enter your email", "alice@mail.example");
    program.type(Control::containing("Share your thoughts"), "Well done");
    program.click("Send Feedback");
    // ASSERT, because `requests[0]` below must exist.
    ASSERT_TRUE(eventually([&] { return !server.requests.isEmpty(); }));
    // In a raw string `\n` is a backslash and an n, as JSON writes a line break. The quote at the
    // end shows that nothing follows the comment.
    EXPECT_TRUE(server.requests[0].body.contains(R"(Comment:\nWell done")"));
    EXPECT_TRUE(program.sees("Home Screen")) << "the dialog has closed";
    EXPECT_TRUE(program.quit());
}
