/*
 * Turns the particles of a clip's current frame into quads and child nodes, and draws them in the
 * order the clip gives. Choosing a model takes the texture from its first picture; starting a clip
 * makes a Picture with room for it and schedules updates. Drawing is lazy: visit() calls
 * BuildFrame() when m_dirty is set, which refills the Picture and reuses marker nodes and
 * sub-players from earlier frames. The Picture then hands runs of quads to the renderer and visits
 * the nodes between them. The model has to be set before the clip, and the clip before playing.
 */
#include "flat/RSXFlatPlayer.h"

#include "common/RSX/RSXModel.h"
#include "common/RSX/RSXShaderComponent.h"
#include "common/utils/Assert.h"
#include "common/utils/Logger.h"
#include "engine/files/Files.h"
#include "engine/render/Program.h"
#include "engine/render/Renderer.h"
#include "engine/render/SpriteFrame.h"
#include "engine/render/SpriteFrameCache.h"
#include "engine/render/Texture.h"
#include "flat/RSXFlatWriter.h"

#include <schemas/rsx_flat_generated.h>

#include <algorithm>
#include <limits>

using engine::BlendFunc;
using engine::Color3B;
using engine::Color4B;
using engine::ProgramState;
using engine::RefPtr;
using engine::Vec2;

namespace
{
constexpr float c_ticksASecond = 30;
constexpr float c_minSpeed = 0.00001f;
constexpr const char* c_maskUniform = "maskTex";

// Without a transform the particle keeps the default placing. The clip's origin is subtracted
// last, so that it falls on the node's position: tx 50 with an origin at x 20 gives 30.
engine::AffineTransform Placing(const RSX::Flat::Particle& particle, const RSX::Flat::Animation& animation)
{
    engine::AffineTransform placing;
    if (const RSX::Flat::AffineTransform* m = particle.affineTransform())
        placing = {m->a(), m->b(), m->c(), m->d(), m->tx(), m->ty()};
    if (const RSX::Flat::Vec2* origin = animation.origin())
    {
        placing.tx -= origin->x();
        placing.ty -= origin->y();
    }
    return placing;
}

// Multiplies two values where 255 stands for 1, and cuts off the fraction: Scaled(128, 200) is
// 100, Scaled(255, 200) stays 200.
uint8_t Scaled(int part, int by)
{
    return uint8_t(float(part) / 255 * float(by));
}

uint8_t Added(int own, int particle, int more)
{
    // The clamp comes before the cast because the sum can leave the range of a byte: 255, 100 and
    // 200 add up to 300 and give 255.
    return uint8_t(std::clamp(float(own) / 255 * float(particle) + float(more), 0.0f, 255.0f));
}

constexpr int c_maxPlayers = 256; // of one clip, with its sub-clips and theirs

const engine::Node& Outermost(const RSX::FlatPlayer& player)
{
    // Climbs while the direct parent is a flat player. A player that hangs on a marker's node has
    // another kind of parent, so it counts as the outermost of a tree of its own.
    const auto* above = dynamic_cast<const RSX::FlatPlayer*>(player.parent());
    return above ? Outermost(*above) : player;
}

int CountPlayers(const engine::Node& player)
{
    int count = 1;
    for (const auto& child : player.children())
        count += dynamic_cast<const RSX::FlatPlayer*>(child.get()) ? CountPlayers(*child) : 0;
    return count;
}
} // namespace

namespace RSX
{
/// What the current frame shows, in drawing order. The renderer reads it later in the frame, so it is replaced rather
/// than changed when the player turns to something else.
class FlatPlayer::Picture final : public engine::Ref
{
public:
    // The quads get their full size here and the vector never grows, since draw commands and
    // AddQuad() hand out pointers into it.
    explicit Picture(size_t maxQuads) : m_quads(maxQuads) {}

    void Clear()
    {
        m_entries.clear();
        m_quadCount = 0;
    }

    /// The next quad to write, drawn together with the one before if that has the same blending. Null when all are
    /// used.
    engine::Quad* AddQuad(const BlendFunc& blend)
    {
        if (m_quadCount == m_quads.size())
            return nullptr;
        // A node or a change of blending ends the run, which keeps the drawing order. Two sprites,
        // a marker and a sprite of the same blending give three entries: quads 0 and 1, the node,
        // quad 2.
        if (m_entries.empty() || m_entries.back().node || m_entries.back().blend != blend)
            m_entries.push_back({nullptr, blend, m_quadCount, 0, {}});
        ++m_entries.back().quadCount;
        return &m_quads[m_quadCount++];
    }

    void AddNode(engine::Node* node) { m_entries.push_back({node, {}, 0, 0, {}}); }

    void Draw(engine::Renderer& renderer, const engine::Texture* texture, ProgramState* state,
              const engine::Mat4& transform, uint32_t flags)
    {
        // By reference, because the renderer is given the address of the entry's own command; a
        // copy would be gone before it is read.
        for (Entry& entry : m_entries)
        {
            if (entry.node)
            {
                entry.node->visit(renderer, transform, flags);
                continue;
            }
            entry.command.init(0, texture->name(), state, entry.blend, &m_quads[entry.firstQuad], entry.quadCount,
                               transform, flags);
            renderer.add(&entry.command);
        }
    }

private:
    /// A node, or a run of quads.
    struct Entry
    {
        RefPtr<engine::Node> node;
        BlendFunc blend;
        size_t firstQuad;
        size_t quadCount;
        engine::QuadCommand command;
    };

    std::vector<Entry> m_entries;
    std::vector<engine::Quad> m_quads;
    size_t m_quadCount = 0;
};

// What a particle is drawn with, after the player's own displayed values have been worked in.
struct FlatPlayer::Colors
{
    uint8_t opacity;
    Color3B color;
    Color4B added;
};

FlatPlayer* FlatPlayer::Create()
{
    return engine::make<FlatPlayer>();
}

FlatPlayer* FlatPlayer::Create(const std::string& modelName)
{
    return engine::makeWith<FlatPlayer>([&](FlatPlayer& player) { return player.InitWithModel(modelName); });
}

FlatPlayer* FlatPlayer::Create(const std::string& modelName, const std::string& clipName)
{
    return engine::makeWith<FlatPlayer>(
        [&](FlatPlayer& player) { return player.InitWithAnimation(modelName, clipName); });
}

FlatPlayer* FlatPlayer::Create(const AnimationLink& link)
{
    return Create(link.model, link.clip);
}

FlatPlayer::FlatPlayer() = default;

FlatPlayer::~FlatPlayer()
{
    // Even a player that dies in the middle of a frame has to leave its picture to the autorelease
    // pool, which Clear() does.
    Clear();
}

bool FlatPlayer::IsFlatAnimationExist(const std::string& modelName, const std::string& clipName)
{
    if (modelName.empty() || clipName.empty())
        return false;
    const std::string file = FlatWriter::GetFlatAnimationFileName(modelName, clipName);
    return engine::files::exists(FlatWriter::GetFlatAnimationFullPath(file)) || engine::files::exists(file);
}

// Model and clip

bool FlatPlayer::InitWithModel(const std::string& modelName)
{
    StopAnimation();
    // Compared before ChangeModel(), which may replace the name.
    const bool isSame = modelName == m_animation.GetModelName();
    const bool isThere = m_animation.ChangeModel(modelName);
    // For the same model with the same number of pictures, the quads worked out so far and the
    // texture are kept.
    if (isSame && m_frameQuads.size() == m_animation.GetFramesSize())
        return isThere;
    // The table starts blank; GetQuadData() fills an entry when a particle first needs it.
    m_frameQuads.assign(m_animation.GetFramesSize(), {});
    // A model without pictures has no picture 0 to ask, so the texture stays as it was.
    if (!m_frameQuads.empty())
        TakeTexture();
    return isThere;
}

void FlatPlayer::TakeTexture()
{
    // The first picture stands for the whole model. GetQuadData() later turns down a picture that
    // lies on another texture.
    const std::string name = m_animation.GetFrameName(0);
    const engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().get(name);
    engine::Texture* texture = frame ? frame->texture() : nullptr;
    QX_ASSERT(texture, "Frame not found \"%s\"", name.c_str());
    ApplyRenderWithAlphaTexture(texture);
}

bool FlatPlayer::InitWithAnimation(const std::string& modelName, const std::string& clipName)
{
    // The clip is looked up in the model, so the model comes first. Speed and size follow, as both
    // are read from the clip.
    if (!InitWithModel(modelName) || !m_animation.ChangeClip(clipName))
        return false;
    UpdatePlaySpeed();
    UpdateContentSize();
    return true;
}

bool FlatPlayer::InitWithAnimationLink(const AnimationLink& link)
{
    return InitWithAnimation(link.model, link.clip);
}

void FlatPlayer::UpdateContentSize()
{
    const Flat::Animation* animation = m_animation.GetFlatAnimation();
    const Flat::Vec2* size = animation ? animation->size() : nullptr;
    // The origin counts only together with a size; a clip without one gets an empty area at 0, 0.
    const Flat::Vec2* origin = size ? animation->origin() : nullptr;
    SetArea({origin ? origin->x() : 0, origin ? origin->y() : 0, size ? size->x() : 0, size ? size->y() : 0});
}

// Playing

bool FlatPlayer::PlayAnimation(const std::string& clipName, PlayMode mode, float start)
{
    if (!m_animation.ChangeClip(clipName))
    {
        // Makes the next visit() rebuild the picture. With no clip set GetFrameCount() is 0, so
        // BuildFrame() leaves it empty instead of keeping the old clip's quads.
        m_dirty = true;
        return false;
    }
    UpdatePlaySpeed();
    UpdateContentSize();
    PlayCurrentAnimation(mode, start);
    return true;
}

void FlatPlayer::PlayCurrentAnimation(PlayMode mode, float start)
{
    const Flat::Animation* animation = m_animation.GetFlatAnimation();
    if (!QX_ASSERT(animation, "no current anim to play. (Model=\"%s\", Clip=\"%s\")", GetModelName().c_str(),
                   m_animation.GetClipName().c_str()))
        return;
    // Removing children and updating can run code that drops the last reference to this player, so
    // one is held until the end.
    const RefPtr<FlatPlayer> kept(this);
    Clear();
    // Made before the clip is rewound, because BuildFrame() writes to m_picture without a check as
    // soon as a frame is current.
    m_picture = RefPtr<Picture>::adopt(new Picture(animation->maxQuads()));
    Rewind(mode, start);
    m_state = Playing;
    ScheduleUpdate();
    update(0);
}

void FlatPlayer::StopAnimation()
{
    Halt();
    Clear();
}

/// Drops all that the clip has brought.
void FlatPlayer::Clear()
{
    if (m_picture)
    {
        // The extra reference goes to the pool and reset() gives up the player's own: the count
        // goes from 1 to 2, back to 1, and to 0 when the pool is emptied.
        m_picture->retain();
        m_picture->autorelease(); // the renderer may still read it
        m_picture.reset();
    }
    // The map is emptied before any child is removed, so code that removal sets off finds no
    // half-removed players here. The local map keeps them alive during the loop.
    const auto gone = std::move(m_subPlayers);
    m_subPlayers.clear();
    for (const auto& [id, player] : gone)
    {
        if (player)
            player->removeFromParent();
    }
    RemoveAllMarkers();
}

template <class Function>
void FlatPlayer::ForSubPlayers(Function&& function)
{
    for (const auto& [id, player] : m_subPlayers)
    {
        if (player)
            function(*player);
    }
}

void FlatPlayer::PauseAnimation()
{
    Player::PauseAnimation();
    // Each sub-player passes the call on to its own, so the pause reaches every depth.
    ForSubPlayers([](FlatPlayer& player) { player.PauseAnimation(); });
}

void FlatPlayer::ResumeAnimation()
{
    Player::ResumeAnimation();
    ForSubPlayers([](FlatPlayer& player) { player.ResumeAnimation(); });
}

void FlatPlayer::SetSpeed(float speed)
{
    m_speed = speed;
    UpdatePlaySpeed();
}

void FlatPlayer::UpdatePlaySpeed()
{
    const Flat::Animation* animation = m_animation.GetFlatAnimation();
    // Zero and negative speeds end here, which avoids dividing by zero; the delay becomes too long
    // for a frame to pass.
    if (m_speed <= c_minSpeed)
        SetDelay(std::numeric_limits<float>::max());
    else if (animation)
        SetDelay(float(std::max<int>(animation->rate(), 1)) / (c_ticksASecond * m_speed));
}

/// Children keep their parent's pace.
void FlatPlayer::SetDelay(float seconds)
{
    SetFrameDelay(seconds);
    ForSubPlayers([seconds](FlatPlayer& player) { player.SetDelay(seconds); });
}

int FlatPlayer::GetFrameCount() const
{
    // Gives 0 without a clip or a timeline. BuildFrame() relies on this to use both without checks
    // of its own.
    const Flat::Animation* animation = m_animation.GetFlatAnimation();
    return animation && animation->timeline() ? int(animation->timeline()->size()) : 0;
}

float FlatPlayer::GetCurrentAnimDuration() const
{
    // 45 frames of 1/30 second last 1.5 seconds.
    return m_frameDelay * float(GetFrameCount());
}

std::string FlatPlayer::GetAnimationName() const
{
    return IsStopped() ? std::string() : m_animation.GetClipName();
}

std::string FlatPlayer::GetSubclipName(uint16_t subClipId) const
{
    return m_animation.GetSubClipName(subClipId);
}

FlatPlayer* FlatPlayer::GetSubPlayer(uint16_t subClipId) const
{
    // Null both for a sub-clip that hasn't come up yet and for one whose player couldn't be made.
    const auto it = m_subPlayers.find(subClipId);
    return it != m_subPlayers.end() ? it->second.get() : nullptr;
}

void FlatPlayer::addChild(engine::Node*, int, int)
{
    // The child isn't added. Markers and sub-players get in through Player::addChild().
    QX_ASSERT(false, "Child free player");
}

// Looks

void FlatPlayer::SetSkin(uint16_t skin)
{
    // Read while particles are added, so it shows from the next frame that is built.
    m_skin = skin;
}

void FlatPlayer::SetShaderComponent(const std::shared_ptr<ShaderComponentBase>& component)
{
    // Kept for markers and sub-players that come later. Null only ends that; nodes that have the
    // shader already are left as they are.
    m_shaderComponent = component;
    if (!component)
        return;
    for (const auto& marker : m_markers)
        ShaderComponentBase::ApplyShaderRecursive(marker->node.get(), component);
    ForSubPlayers([&](FlatPlayer& player) {
        player.SetShaderComponent(component);
        component->ApplyShader(&player);
    });
}

bool FlatPlayer::HasAlphaTexture() const
{
    return m_texture && m_texture->alphaTexture();
}

void FlatPlayer::ApplyRenderWithAlphaTexture(engine::Texture* texture)
{
    // Set first, since HasAlphaTexture() and setProgramState() read the mask from m_texture.
    m_texture = texture;
    if (!HasAlphaTexture())
    {
        Node::setProgramState(engine::ProgramCache::instance().spriteState());
        return;
    }
    // The state is kept on the texture, so further players of the same texture needn't create it
    // again.
    if (!texture->cachedState())
    {
        engine::Program* program = engine::ProgramCache::instance().get(engine::programs::AlphaTextureNoMv);
        texture->setCachedState(ProgramState::create(program));
    }
    setProgramState(texture->cachedState());
}

void FlatPlayer::setProgram(engine::Program* program)
{
    // With a mask the program needs a state that carries the mask's uniform, and setProgramState()
    // is what sets it.
    if (program && HasAlphaTexture())
        setProgramState(ProgramState::create(program));
    else
        Node::setProgram(program);
}

void FlatPlayer::setProgramState(ProgramState* state)
{
    if (state == programState())
        return;
    // A shared state is copied before the mask is set, or the mask would also reach whatever else
    // draws with that state.
    const RefPtr<ProgramState> own =
        state && state->isShared() && HasAlphaTexture() ? ProgramState::create(state->program()) : state;
    if (own && HasAlphaTexture())
        own->set(c_maskUniform, RefPtr<engine::Texture>(m_texture->alphaTexture()));
    Node::setProgramState(own.get());
}

// Drawing

void FlatPlayer::visit(engine::Renderer& renderer, const engine::Mat4& parentTransform, uint32_t parentFlags)
{
    // Children are drawn through the picture alone: a sub-player that the current frame doesn't
    // name stays a child but isn't drawn. A hidden player builds no frames, so its new markers
    // aren't announced until it shows.
    if (!isVisible())
        return;
    const uint32_t flags = updateTransform(parentTransform, parentFlags);
    if (m_dirty && m_currentFrame >= 0)
        BuildFrame();
    if (const RefPtr<Picture> picture = m_picture) // what hangs on a marker may stop the clip
        picture->Draw(renderer, m_texture.get(), programState(), modelView(), flags);
}

void FlatPlayer::BuildFrame()
{
    // Reset before the work, so that a marker's listener who starts another clip can set it again
    // for the next visit.
    m_dirty = false;
    m_picture->Clear();
    // Markers new in this frame are added behind the known ones, so this index parts the two.
    const size_t firstNewMarker = m_markers.size();
    if (m_currentFrame < GetFrameCount())
    {
        const auto* frames = m_animation.GetFlatAnimation()->timeline();
        const auto* particles = frames->Get(uint32_t(m_currentFrame))->particles();
        for (uint32_t i = 0; particles && i < particles->size(); ++i)
            AddParticle(*particles->Get(i));
    }
    AnnounceMarkers(firstNewMarker);
    // Comes last, because removing markers earlier would shift the new ones away from
    // firstNewMarker.
    RemoveUnusedMarkers();
}

/// Tells of the new markers once the frame is built, for a listener may play another clip.
void FlatPlayer::AnnounceMarkers(size_t first)
{
    // Starting or stopping a clip replaces m_picture and drops the markers, so the loop ends when
    // it changes. Holding the old picture keeps its address from being used for a new one.
    const RefPtr<Picture> picture = m_picture;
    for (size_t i = first; i < m_markers.size() && m_picture == picture; ++i)
    {
        // Held because the listener may cause the marker to be removed.
        const RefPtr<engine::Node> node = m_markers[i]->node;
        m_markerSignal.Call(m_markers[i]->name, node.get());
        // After the signal, so that whatever the listener has hung on the node gets the shader
        // too.
        ShaderComponentBase::ApplyShaderRecursive(node.get(), m_shaderComponent);
    }
}

void FlatPlayer::AddParticle(const Flat::Particle& particle)
{
    switch (particle.type())
    {
    case Flat::ParticleType::Sprite:
        return AddSpriteParticle(particle, particle.particleId());
    case Flat::ParticleType::Skinned:
        // The skin is cut to its low eight bits: 257 chooses the same as 1.
        return AddSpriteParticle(particle, m_animation.GetSkinnedFrameId(particle.particleId(), uint8_t(m_skin)));
    case Flat::ParticleType::Marker:
        return AddMarkerParticle(particle);
    case Flat::ParticleType::SubClip:
        return AddSubClipParticle(particle);
    default:
        QX_ASSERT(false, "unknow particle type %d", int(particle.type()));
    }
}

void FlatPlayer::AddSpriteParticle(const Flat::Particle& particle, uint16_t frameId)
{
    // NoId draws nothing and goes unreported, unlike a picture that GetQuadData() can't use.
    if (frameId == CachedFlatAnimation::NoId)
        return;
    // Looked up before AddQuad(), so that a picture that fails uses up none of the clip's quads.
    const QuadData* data = GetQuadData(frameId);
    if (!data)
        return;

    const Flat::BlendFunc* own = particle.blendFunc();
    const BlendFunc usual = m_texture->isPremultiplied() ? BlendFunc::PremultipliedAlpha : BlendFunc::Alpha;
    engine::Quad* quad = m_picture->AddQuad(own ? BlendFunc{own->src(), own->dst()} : usual);
    if (!QX_ASSERT(quad, "RSX::FlatPlayer: m_spriteQuadIdx is out of bounds"))
        return;

    const engine::AffineTransform placing = Placing(particle, *m_animation.GetFlatAnimation());
    const Colors colors = ParticleColors(particle);
    const Color4B color(colors.color.r, colors.color.g, colors.color.b, colors.opacity);
    // The picture's rectangle before placing: offset (-10, -5) and size 20 by 10 reach from (-10,
    // -5) to (10, 5).
    const Vec2 low = data->offset;
    const Vec2 high = low + Vec2(data->size);
    // Corners are placed here rather than by a transform per sprite, which is what lets sprites
    // share a draw command. The corner order below has to match that of the uv array.
    const auto vertex = [&](float x, float y, const Vec2& uv) {
        const Vec2 place = placing.apply({x, y});
        return engine::Vertex{{place.x, place.y, 0}, color, colors.added, uv};
    };
    *quad = {vertex(low.x, high.y, data->uv[0]), vertex(low.x, low.y, data->uv[1]), vertex(high.x, high.y, data->uv[2]),
             vertex(high.x, low.y, data->uv[3])};
}

/// Null, after a report, for a picture that can't be drawn.
const QuadData* FlatPlayer::GetQuadData(uint16_t frameId)
{
    if (frameId < m_frameQuads.size() && m_frameQuads[frameId].isValid)
        return &m_frameQuads[frameId];

    const std::string name = m_animation.GetFrameName(frameId);
    const engine::SpriteFrame* frame = engine::SpriteFrameCache::instance().require(name);
    // Quads are drawn with m_texture, so a picture from another texture would show the wrong
    // pixels.
    const bool isDrawable = frameId < m_frameQuads.size() && frame && m_texture && frame->texture() == m_texture.get();
    if (isDrawable && m_frameQuads[frameId].FromSpriteFrame(*frame))
        return &m_frameQuads[frameId];
    LoggerComplain("RSX::FlatPlayer", "Frame not found " + name);
    return nullptr;
}

FlatPlayer::Colors FlatPlayer::ParticleColors(const Flat::Particle& particle) const
{
    Colors colors{displayedOpacity(), displayedColor(), displayedAddedColor()};
    // Saved before the factor is applied, because the added color is scaled by the player's own
    // values, not by the particle's product.
    const Color3B own = colors.color;
    const int opacity = colors.opacity;
    if (const Flat::Color4B* factor = particle.color())
    {
        // Player opacity 128 and factor 128 give 64.
        colors.opacity = Scaled(factor->a(), opacity);
        colors.color = {Scaled(factor->r(), own.r), Scaled(factor->g(), own.g), Scaled(factor->b(), own.b)};
    }
    if (const Flat::Color4B* more = particle.addColor())
    {
        // Own red 255, particle 50 and 30 already added give 80.
        colors.added = {Added(own.r, more->r(), colors.added.r), Added(own.g, more->g(), colors.added.g),
                        Added(own.b, more->b(), colors.added.b), Added(opacity, more->a(), colors.added.a)};
    }
    return colors;
}

void FlatPlayer::ApplyParticleTransform(engine::Node& node, const Flat::Particle& particle) const
{
    const Colors colors = ParticleColors(particle);
    node.setColors(colors.opacity, colors.color, colors.added);
    // Replaces the node's whole transform whenever a frame with this particle is built.
    node.setNodeToParent(Placing(particle, *m_animation.GetFlatAnimation()));
}

void FlatPlayer::AddMarkerParticle(const Flat::Particle& particle)
{
    const int id = particle.particleId();
    const auto known =
        std::find_if(m_markers.begin(), m_markers.end(), [id](const auto& marker) { return marker->id == id; });
    engine::Node* node = nullptr;
    // A known marker keeps its node from frame to frame, along with what hangs on it, and isn't
    // announced again.
    if (known != m_markers.end())
    {
        (*known)->lastFrame = m_currentFrame;
        node = (*known)->node.get();
    }
    else
    {
        node = AddMarker(m_animation.GetMarkerName(uint8_t(id)), id);
        Player::addChild(node, 0, InvalidTag);
    }
    ApplyParticleTransform(*node, particle);
    m_picture->AddNode(node);
}

void FlatPlayer::AddSubClipParticle(const Flat::Particle& particle)
{
    const uint16_t id = particle.particleId();
    const auto known = m_subPlayers.find(id);
    // A null result is stored as well, so a sub-clip that fails is tried once per start of the
    // clip and not in each frame.
    const RefPtr<FlatPlayer> player =
        known != m_subPlayers.end() ? known->second : m_subPlayers[id] = MakeSubPlayer(id);
    if (!player)
        return;
    ApplyParticleTransform(*player, particle);
    m_picture->AddNode(player.get());
}

RefPtr<FlatPlayer> FlatPlayer::MakeSubPlayer(uint16_t subClipId)
{
    const std::string name = GetSubclipName(subClipId);
    // If A showed B and B showed A, players would be made without end.
    if (!QX_ASSERT(!IsPlayedAbove(name), "Clip contains itself. Model %s, clip %s", GetModelName().c_str(),
                   name.c_str()))
        return nullptr;
    // Nesting without a loop can still explode: three sub-clips in each clip make 121 players at
    // four levels below the top, and 364 at five. Passing at 255 lets the tree reach 256.
    if (!QX_ASSERT(CountPlayers(Outermost(*this)) < c_maxPlayers, "Too many nested clips. Model %s, clip %s",
                   GetModelName().c_str(), name.c_str()))
        return nullptr;
    const RefPtr<FlatPlayer> player = Create(GetModelName(), name);
    if (!player)
        return nullptr;
    // Create() has set a delay from the sub-clip's own rate; the parent's replaces it before the
    // clip starts.
    player->SetDelay(m_frameDelay);
    if (m_shaderComponent)
    {
        player->SetShaderComponent(m_shaderComponent);
        m_shaderComponent->ApplyShader(player.get());
    }
    player->PlayCurrentAnimation(Looped, 0);
    // Only after the start, which sets the state to Playing.
    if (m_paused)
        player->PauseAnimation();
    // The parent link must exist before the sub-player builds a frame, as IsPlayedAbove() and
    // Outermost() follow it. Frames are built in visit(), so starting the clip earlier does no
    // harm.
    Player::addChild(player.get(), 0, InvalidTag);
    return player;
}

/// Whether this player or one that it is a sub-clip of shows the clip.
bool FlatPlayer::IsPlayedAbove(const std::string& clipName) const
{
    // Starts with this player itself, so a clip that names itself is caught. The walk ends at the
    // first parent that is no flat player, or at none.
    for (const FlatPlayer* player = this; player; player = dynamic_cast<const FlatPlayer*>(player->parent()))
    {
        if (player->m_animation.GetClipName() == clipName)
            return true;
    }
    return false;
}
} // namespace RSX
