#pragma once

#include "common/RSX/RSXPlayer.h"

namespace RSX
{
class AnimationCache;
struct CachedAnimation;
struct Clip;
struct Particle;

/// Plays the clips of a model. The clip's origin lies at the node's position.
class Object : public Player
{
public:
    /// The node comes even when the model can't be loaded; then it shows nothing.
    static Object* create();
    static Object* create(const std::string& modelName);
    /// Doesn't share the model with later objects.
    static Object* createNonCached(const std::string& modelName);

    Object();
    explicit Object(std::shared_ptr<AnimationCache> model);
    ~Object() override;

    // Model
    bool ChangeModel(const std::string& modelName);
    void ChangeModel(std::shared_ptr<AnimationCache> model);
    std::string GetModelName() const;
    const std::shared_ptr<AnimationCache>& GetModelPtr() const { return m_model; }
    bool IsReady() const;
    bool HasAnimation(const std::string& clipName) const;

    /// Takes a model that may still be read in the background, and reports once it is there. What is played until then
    /// starts at that moment. A model that is ready is reported at once.
    SignalConnection LoadAsync(const std::string& modelName, const std::function<void(Object*)>& callback);
    SignalConnection SubscribeObjectReady(const std::function<void(Object*)>& callback);

    // Playing
    /// The first frame shows at once. A clip that isn't there ends at once.
    virtual void PlayAnimation(const std::string& clipName, PlayMode mode);
    void StopAnimation();
    void ShowFrameAtIndex(int index) override;
    /// The name of the clip that was played last.
    std::string GetAnimationName() const;
    /// In seconds; 0 when there is no such clip.
    float GetClipLength(const std::string& clipName) const;

    // Points of the current clip, in its own space.
    engine::Vec2 GetAimOffset() const;
    engine::Vec2 GetFireOffset() const;
    engine::Rect GetHpBarRect() const;
    void UpdateContentSize();

    void SetShaderComponent(const std::shared_ptr<ShaderComponentBase>& component) override;

    void visit(engine::Renderer& renderer, const engine::Mat4& parentTransform, uint32_t parentFlags) override;
    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

private:
    int GetFrameCount() const override;
    void StartRequested();
    void BuildFrame();
    engine::Sprite* GetSprite(const Particle& particle);
    engine::RefPtr<engine::Node> GetMarker(const std::string& name, int markerId);

    std::shared_ptr<AnimationCache> m_model;
    std::shared_ptr<CachedAnimation> m_animation;
    std::string m_requestedClip;
    Signal<Object*> m_readySignal;
};
} // namespace RSX
