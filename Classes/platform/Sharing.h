#pragma once

#include <memory>
#include <string>

/// The device's ways to pass a text on to other apps. As it stands here there are none.
class Sharing
{
public:
    virtual ~Sharing() = default;
    static Sharing& Instance() { return *Installed(); }
    /// At library load.
    static void Install(std::unique_ptr<Sharing> sharing) { Installed() = std::move(sharing); }

    virtual bool CanOpenWhatsappWithText(const std::string&) { return false; }
    virtual void OpenWhatsappWithText(const std::string&) {}
    /// Opens the system's share sheet.
    virtual void Share(const std::string& /*title*/, const std::string& /*subject*/, const std::string& /*message*/) {}

private:
    static std::unique_ptr<Sharing>& Installed();
};
