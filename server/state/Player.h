#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "server/Json.h"

namespace server
{

/// Everything the server keeps of one player.
struct Player
{
    std::string id;
    std::string authKey;
    std::string password;
    std::map<std::string, std::string> device;
    std::string pushToken;  // of the device's notification service
    std::string pushSecret; // opens the push channel
    int64_t registered = 0;
    int64_t lastLogin = 0;

    std::string caption = "Village";
    std::string language;
    int64_t experience = 0;
    int64_t pvpScore = 0;
    int64_t protectedUntil = 0;
    int attackIndex = 0;
    int tutorProgress = 999;
    Json settings{rapidjson::kObjectType};

    std::map<int, int64_t> resources;

    template <class Self, class Visit>
    static void Fields(Self& self, Visit&& visit)
    {
        visit("id", self.id);
        visit("authKey", self.authKey);
        visit("password", self.password);
        visit("device", self.device);
        visit("pushToken", self.pushToken);
        visit("pushSecret", self.pushSecret);
        visit("registered", self.registered);
        visit("lastLogin", self.lastLogin);
        visit("caption", self.caption);
        visit("language", self.language);
        visit("experience", self.experience);
        visit("pvpScore", self.pvpScore);
        visit("protectedUntil", self.protectedUntil);
        visit("attackIndex", self.attackIndex);
        visit("tutorProgress", self.tutorProgress);
        visit("settings", self.settings);
        visit("resources", self.resources);
    }
};

} // namespace server
