#pragma once

#include <map>
#include <memory>
#include <string>

/// Sends the app's events to the social network's analytics. The platform installs the real one; this class only logs
/// them.
class IFBEvents
{
public:
    using Parameters = std::map<std::string, std::string>;

    virtual ~IFBEvents() = default;
    static IFBEvents* Instance();
    /// Replaces the instance. Call it at library load, before any event.
    static void Install(std::unique_ptr<IFBEvents> events);

    /// Called when the player agrees to the processing of personal data.
    virtual void StartApp() {}
    virtual void SendEvent(const std::string& name, const Parameters& parameters);
    /// Sends an event with a number that analytics add up.
    virtual void SendEvent(const std::string& name, double value, const Parameters& parameters);
    void Registration() { SendEvent("Registration", {}); }

    /// Tells of a payment. Call it before the store has counted that payment.
    virtual void PurchaseCompleted(const std::string&) {}
    virtual void PurchaseCanceled(const std::string&) {}
};
