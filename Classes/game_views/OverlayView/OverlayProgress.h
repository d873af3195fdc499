#pragma once

#include "common/ccb/CCBElement.h"

#include <optional>

class GameBuilding;
class ProgressBarScale9;

/// What floats over a building at work: a bar with the time left, what is being made, and the offer to speed it up by a
/// video.
class OverlayProgress final : public CCBNode
{
public:
    struct Job
    {
        int64_t end = 0;      // server time; 0: there is no job
        int64_t duration = 0; // seconds; 0: not known
        std::string icon = {};
        std::optional<int> count = {};
    };
    using JobOf = Job (*)(const GameBuilding&);

    OverlayProgress();
    ~OverlayProgress() override;

    static bool CanShowAd(const GameBuilding& building);
    /// Shows the building's job from now on, once a second. It must leave the map before the building does.
    void SetBuilding(const GameBuilding& building, JobOf jobOf);

private:
    void OnLoaded() override;
    void Show(const Job& job);
    void SetIcon(const std::string& icon);
    void AdChanged();

    CCB_BUTTON(OnAd);
    CCB_MEMBER(engine::ControlButton, m_adButton);
    CCB_MEMBER(engine::Node, m_nodeProgress);
    CCB_MEMBER(engine::NineSlice, m_spriteProgress);
    CCB_MEMBER(engine::Sprite, m_spriteElement);
    CCB_MEMBER(engine::Label, m_label);
    CCB_MEMBER(engine::Sprite, m_spriteFrame);
    CCB_MEMBER(engine::Node, m_nodeForIcon);
    CCB_MEMBER(engine::Label, m_labelCount);

    const GameBuilding* m_building = nullptr;
    std::unique_ptr<ProgressBarScale9> m_bar;
    std::string m_icon;
};
