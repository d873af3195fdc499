#pragma once

#include "game_views/ObjectView/RSXUnderlayView.h"

class HeroBar;

/// The ring under a hero, with a bar that shows how far his skill is. It shrinks away when he dies.
class HeroRune final : public RSXUnderlayView
{
public:
    static HeroRune* Create(const GameObject& object) { return MakeView<HeroRune>(object); }
    explicit HeroRune(const GameObject& object);
    ~HeroRune() override;

    void UpdateState(const GameObject& object) override;
    void SkillCounter(float seconds, int value, bool flash) override;
    void SetProgress(int percent) { SetState(float(percent) / 100); }
    void SetState(float fraction);
    /// 0 to 24 from empty to full, 25 to 48 while it flashes; -1 before the first.
    int GetBarState() const;

    void update(float elapsed) override;

private:
    engine::RefPtr<HeroBar> m_bar; // null when its model is amiss
    ScopedConnection m_markerConnection;
    int m_duration = 0;      // milliseconds that filling takes, after the flash
    int64_t m_startTime = 0; // milliseconds; of the flash, then of the filling
    bool m_flash = false;
    bool m_counting = true;
};
