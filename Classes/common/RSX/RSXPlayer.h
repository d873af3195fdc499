#pragma once

#include "common/utils/Signals.h"
#include "common/utils/scene/ShaderUtils.h"
#include "engine/scene/Node.h"

#include <memory>
#include <string>
#include <vector>

namespace engine
{
struct BlendFunc;
class Sprite;
} // namespace engine

namespace RSX
{
class ShaderComponentBase;

/// A node that plays clips frame by frame. What a frame is, its subclasses say.
class Player : public engine::Node, public utils::shader::Player
{
public:
    enum PlayMode : int
    {
        Once,
        Looped,
        OnceThenRemove // then the node leaves its parent
    };

    enum State : int
    {
        Waiting, // for its model
        Stopped,
        Playing
    };

    Player();
    ~Player() override;
    Player(const Player&) = delete;
    Player& operator=(const Player&) = delete;

    State GetState() const { return m_state; }
    bool IsPlayingAnimation() const { return !m_paused && m_state == Playing; }
    bool IsPaused() const { return m_paused; }
    /// -1 before any frame was shown.
    int GetCurrentFrameIndex() const { return m_currentFrame; }

    /// Moves a playing clip to a frame. Behind the last one a looped clip starts anew, and another one ends.
    virtual void ShowFrameAtIndex(int index);
    void ShowFrameAtTime(float frames) { ShowFrameAtIndex(int(frames)); }
    virtual void PauseAnimation() { m_paused = true; }
    virtual void ResumeAnimation() { m_paused = false; }
    /// The node leaves its parent when the clip ends; at once when none plays.
    void RemoveOnFinish();

    void SetLooped(bool looped) { m_looped = looped; }
    /// Seconds for each frame; a thirtieth when new.
    void SetFrameDelay(float seconds) { m_frameDelay = seconds; }
    /// Off: every update shows the next frame, however long it took.
    void SetDtDepemdenceMode(bool dependent) { m_dtDependent = dependent; }
    /// Off: sprites that a frame doesn't need are released.
    void SetCacheUsage(bool keep) { m_keepsSprites = keep; }

    /// A clip that isn't looped has ended.
    Connectable<>& GetFinishAnimationSignal() { return m_finishSignal; }
    /// Fired while the player is drawn, when a marker comes (with the node that follows it) or goes (with null). Asking
    /// for the signal switches markers on.
    Connectable<std::string, engine::Node*>& GetMarkerSignal();
    void SetMarkerUsage(bool use) { m_markersOff = !use; }
    std::vector<engine::Node*> GetMarkerNodes(const std::string& name) const;
    /// Drops the markers that the current frame doesn't show.
    void RemoveUnusedMarkers();
    void RemoveAllMarkers();

    /// Applies a component to what is shown and to what comes later.
    virtual void SetShaderComponent(const std::shared_ptr<ShaderComponentBase>& component) = 0;
    void SetProgramPicker(const utils::shader::Picker& picker) override;

    void onEnter() override;
    void onExit() override;
    void update(float elapsed) override;

protected:
    /// Sprites of one picture, reused from frame to frame.
    class SpriteCache
    {
    public:
        /// The next sprite that the frame being built hasn't taken; null when it has taken all.
        engine::Sprite* GetSprite();
        /// Adds a sprite for the frame being built. Null, after a report, when there is no such picture.
        engine::Sprite* AddSprite(const std::string& frameName);
        /// Ends a frame; without `keep` the sprites it didn't take go.
        void HideUnusedSprites(bool keep);
        void ApplyShader(const std::shared_ptr<ShaderComponentBase>& component);
        size_t GetSize() const { return m_sprites.size(); }

    private:
        size_t m_usedCount = 0;
        std::vector<engine::RefPtr<engine::Sprite>> m_sprites;
    };

    /// A node that follows a marker. Without a parent its onEnter is called by hand, so that its children run.
    struct MarkerNode
    {
        MarkerNode(std::string markerName, int markerId, int frame);
        ~MarkerNode();
        MarkerNode(const MarkerNode&) = delete;

        engine::RefPtr<engine::Node> node;
        std::string name;
        int id;
        int lastFrame; // that showed it
    };
    /// Makes a node that follows a marker of the current frame.
    engine::Node* AddMarker(const std::string& name, int id);

    void ScheduleUpdate();
    void UnscheduleUpdate();
    /// How many frames the current clip has; 0 without one.
    virtual int GetFrameCount() const = 0;
    /// Sets the clock for a new clip, of which no frame shows yet.
    void Rewind(PlayMode mode, float start);
    /// Stops without firing the finish signal, and shows no frame.
    void Halt();
    /// Sets the area of the current clip around its origin, which comes to lie at the node's position.
    void SetArea(const engine::Rect& area);

    /// Sets how a sprite blends. Plain alpha becomes what its texture needs.
    static void UpdateSpriteBlending(engine::Sprite* sprite, const engine::BlendFunc& blend);
    void HideUnusedSprites();
    void HideAllSprites();
    void ClearSpriteCache();

    /// A colour changed: the frame must be built anew.
    void updateColor() override { m_dirty = true; }

    State m_state = Stopped;
    float m_frameDelay = 1.0f / 30.0f;
    bool m_dtDependent = true;
    bool m_keepsSprites = true;
    bool m_markersOff = true;
    bool m_dirty = false; // the current frame must be built before it is drawn
    bool m_looped = true;
    bool m_removeOnFinish = false;
    bool m_updateScheduled = false;
    bool m_paused = false;
    float m_time = 0; // in frames
    int m_currentFrame = -1;
    std::shared_ptr<ShaderComponentBase> m_shaderComponent;
    Signal<std::string, engine::Node*> m_markerSignal;
    Signal<> m_finishSignal;
    std::vector<std::unique_ptr<MarkerNode>> m_markers;   // in order of their coming
    std::vector<SpriteCache> m_spriteCache;               // by the picture's number in its model
    std::vector<engine::RefPtr<engine::Node>> m_drawList; // sprites and markers of the current frame
};
} // namespace RSX
