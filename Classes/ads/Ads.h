#pragma once

#include <memory>
#include <string>

class AdsController;

/// The door to the ad network's SDK. What happens there is reported to the owner, on the engine thread.
class Ads
{
public:
    using Factory = std::unique_ptr<Ads> (*)(AdsController& owner);

    /// The platform names its SDK when the library is loaded.
    static void Install(Factory factory) { s_factory = factory; }
    /// Null in an app without one.
    static std::unique_ptr<Ads> Create(AdsController& owner) { return s_factory ? s_factory(owner) : nullptr; }

    virtual ~Ads() = default;

    virtual void SetUserId(const std::string& userId) = 0;
    virtual const std::string& GetUserId() const = 0;
    virtual bool IsPlacementAvailable(const std::string& placement) const = 0;
    /// Reports whether there is a video, and goes on asking until there is.
    virtual void PrepareAd() = 0;
    virtual void PlayAd(const std::string& placement) = 0;
    virtual bool IsOfferwallAvailable() const = 0;
    virtual void ShowOffers(const std::string& placement) = 0;

private:
    static Factory s_factory;
};
