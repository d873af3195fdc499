#pragma once

#include "ads/Ad.h"
#include "common/utils/MasterSLocator.h"
#include "game_logic/treasures/ChestManager.h"

/// Stands in the door of the ruby chest's videos: there always is one. Make it before the game.
struct RubyAds final : IRubyChestAds
{
    RubyAds() { Sl::Lend<IRubyChestAds>(this); }
    ~RubyAds() override { Sl::Lend<IRubyChestAds>(nullptr); }
    bool IsRubyAdAvailable() const override { return true; }
    Ad::State GetState() const override { return state; }
    void PlayRubyAd(GameBuilding*) override
    {
        ++played;
        if (!declines)
            state = Ad::State::Starting;
    }
    Connectable<Ad::Event, Ad::State>& GetStateSignal() override { return events; }

    Ad::State state = Ad::State::Ready;
    bool declines = false;
    int played = 0;
    Signal<Ad::Event, Ad::State> events;
};
