#include "Models/Users.h"
#include "support/ExpectToSpeak.h"

TEST(Users, SpeakTheLinesOfTheDevice) {
    expectToSpeak<UserBTModel>(
        R"({"method":"create","dataType":"UserData","users":[{"id":1,"name":"Alice","isDefaultUser":true,"deviceList":[)"
        R"({"pcType":"mac","pcName":"Desk","connectivityType":"usb","deviceID":"D1","deviceName":"Velmora"}]},)"
        R"({"name":"Bob","isDefaultUser":false,"deviceList":[]}]})");
    expectToSpeak<CreateUserModel>(R"({"method":"create","dataType":"CreateUserData","isNewUserData":true})");
}
