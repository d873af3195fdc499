#pragma once

#include <memory>
#include <string>

/// Passes a text on to other apps of the device. The platform installs the real one; this class does nothing.
class Sharing
{
public:
    virtual ~Sharing() = default;
    static Sharing& Instance() { return *Installed(); }
    /// Replaces the instance. Call it at library load.
    static void Install(std::unique_ptr<Sharing> sharing) { Installed() = std::move(sharing); }

    virtual bool CanOpenWhatsappWithText(const std::string&) { return false; }
    virtual void OpenWhatsappWithText(const std::string&) {}
    /// Opens the system's share sheet.
    virtual void Share(const std::string& /*title*/, const std::string& /*subject*/, const std::string& /*message*/) {}

private:
    static std::unique_ptr<Sharing>& Installed();
};
