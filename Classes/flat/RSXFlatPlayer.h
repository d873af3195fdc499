#pragma once

#include "common/RSX/RSXPlayer.h"
#include "flat/RSXCachedFlatAnimation.h"
#include "flat/RSXQuadData.h"

#include <unordered_map>

namespace engine
{
class Texture;
}

namespace RSX
{
struct AnimationLink;
namespace Flat
{
struct Particle;
}

/// Plays the clips of a flat model with little work for each frame: it writes their pictures as quads of its own. All
/// pictures of a model lie on one texture. The model's origin lies at the node's position.
///
/// Its children are the nodes of markers and the players of sub-clips; others can't be added.
class FlatPlayer : public Player
{
public:
    // Null when the model or the clip can't be read. Nothing plays yet.
    static FlatPlayer* Create();
    static FlatPlayer* Create(const std::string& modelName);
    static FlatPlayer* Create(const std::string& modelName, const std::string& clipName);
    static FlatPlayer* Create(const AnimationLink& link);

    FlatPlayer();
    ~FlatPlayer() override;

    bool InitWithModel(const std::string& modelName);
    bool InitWithAnimation(const std::string& modelName, const std::string& clipName);
    bool InitWithAnimationLink(const AnimationLink& link);
    static bool IsFlatAnimationExist(const std::string& modelName, const std::string& clipName);

    // Playing. Start positions in frames.
    /// False when there is no such clip; then nothing is shown.
    bool PlayAnimation(const std::string& clipName, PlayMode mode, float start);
    void PlayCurrentAnimation(PlayMode mode, float start);
    void StopAnimation();
    void PauseAnimation() override;
    void ResumeAnimation() override;
    /// A factor; at 0 the clip stands still.
    void SetSpeed(float speed);
    void UpdatePlaySpeed();

    float GetCurrentTime() const { return m_time; }
    /// In seconds.
    float GetCurrentAnimDuration() const;
    /// False after a clip that ended by itself: its last frame stays.
    bool IsStopped() const { return m_state == Stopped && m_currentFrame == -1; }
    bool IsLooped() const { return m_looped; }
    const std::string& GetModelName() const { return m_animation.GetModelName(); }
    /// "" while stopped.
    std::string GetAnimationName() const;

    bool HasMarker(const std::string& name) const { return m_animation.HasMarker(name); }
    /// The clip that plays for a sub-clip of the model.
    virtual std::string GetSubclipName(uint16_t subClipId) const;
    // Where shots aim at the figure, where its own shots start, and where its health bar stands.
    engine::Vec2 GetAimOffset() const { return m_animation.GetAimOffset(); }
    engine::Vec2 GetFireOffset() const { return m_animation.GetFireOffset(); }
    engine::Vec2 GetHpBarPos() const { return m_animation.GetHpBarPos(); }

    /// Chooses which of its pictures each skinned clip shows.
    void SetSkin(uint16_t skin);
    void SetShaderComponent(const std::shared_ptr<ShaderComponentBase>& component) override;
    bool HasAlphaTexture() const;
    Drawing GetDrawing() const override { return HasAlphaTexture() ? Drawing::MaskedQuads : Drawing::Quads; }
    /// Draws with a texture and, if it has one, its mask. Programs get the mask as "maskTex".
    void ApplyRenderWithAlphaTexture(engine::Texture* texture);
    void setProgram(engine::Program* program) override;
    void setProgramState(engine::ProgramState* state) override;

    using Node::addChild;
    void addChild(engine::Node* child, int z, int tag) override;
    void visit(engine::Renderer& renderer, const engine::Mat4& parentTransform, uint32_t parentFlags) override;

protected:
    FlatPlayer* GetSubPlayer(uint16_t subClipId) const;
    const CachedFlatAnimation& GetAnimation() const { return m_animation; }

private:
    class Picture;
    struct Colors;

    int GetFrameCount() const override;
    void Clear();
    void SetDelay(float seconds);
    template <class Function>
    void ForSubPlayers(Function&& function);
    void UpdateContentSize();
    void TakeTexture();

    void BuildFrame();
    void AnnounceMarkers(size_t first);
    void AddParticle(const Flat::Particle& particle);
    void AddSpriteParticle(const Flat::Particle& particle, uint16_t frameId);
    void AddMarkerParticle(const Flat::Particle& particle);
    void AddSubClipParticle(const Flat::Particle& particle);
    const QuadData* GetQuadData(uint16_t frameId);
    Colors ParticleColors(const Flat::Particle& particle) const;
    void ApplyParticleTransform(engine::Node& node, const Flat::Particle& particle) const;
    engine::RefPtr<FlatPlayer> MakeSubPlayer(uint16_t subClipId);
    bool IsPlayedAbove(const std::string& clipName) const;

    CachedFlatAnimation m_animation;
    float m_speed = 1;
    uint16_t m_skin = 0;
    engine::RefPtr<engine::Texture> m_texture;
    std::vector<QuadData> m_frameQuads; // by the picture's number in its model
    engine::RefPtr<Picture> m_picture;
    std::unordered_map<uint16_t, engine::RefPtr<FlatPlayer>> m_subPlayers; // null for those that can't be made
};
} // namespace RSX
