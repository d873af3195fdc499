#pragma once

#include <map>
#include <memory>
#include <string>

/// Takes the app's events to the social network's analytics. As it stands here it only logs them.
class IFBEvents
{
public:
    using Parameters = std::map<std::string, std::string>;

    virtual ~IFBEvents() = default;
    static IFBEvents* Instance();
    /// At library load, before any event.
    static void Install(std::unique_ptr<IFBEvents> events);

    /// The player agrees to the processing of personal data.
    virtual void StartApp() {}
    virtual void SendEvent(const std::string& name, const Parameters& parameters);
    /// With a number that analytics add up.
    virtual void SendEvent(const std::string& name, double value, const Parameters& parameters);
    void Registration() { SendEvent("Registration", {}); }

    /// Before the store has counted this payment.
    virtual void PurchaseCompleted(const std::string&) {}
    virtual void PurchaseCanceled(const std::string&) {}
};
