/*
 * Turns an object's state into a running clip. Init finds the animation list and the set of
 * states, Follow copies the object's condition, and UpdateAnimationForState picks an index into
 * the list. ChangeAnimation then loads the model, builds the clip name and hands it to Play, which
 * loops the clip or plays it once. When a clip ends, the player's signal leads to PlayNext, which
 * goes through ChangeAnimation again. Init must have succeeded before a clip can be chosen.
 */
#include "game_views/ObjectView/RSXViewBase.h"

#include "common/utils/Assert.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/gamelib/PlayerView.h"
#include "game_logic/gamelib/army/UnitLib.h"
#include "game_logic/village/GameBuildingHelpers.h"
#include "game_logic/village/map/Isometry.h"

#include "schemas/buildings_generated.h"
#include "schemas/units_generated.h"

#include <algorithm>

namespace
{
const Lib::ObjectAssetData* FindAssets(GameObject::Type type, int typeId)
{
    if (type == GameObject::Type::Building)
    {
        const Lib::Buildings::Type* building = GameBuildingHelpers::GetBuildingType(typeId);
        return building ? building->assets() : nullptr;
    }
    // A unit may be shown with another unit's pictures, so the assets are looked up by the picture
    // id and not by the type id.
    const int pictureId = Lib::GetPlayerView().GetPictureUnit(typeId);
    const Lib::Units::Type* unit = UnitTable().GetUnitType(pictureId);
    return unit ? unit->assetData() : nullptr;
}

/// The state's animation for this state id, else the one for id 0. Null when the set has neither.
const Lib::StateAnimation* FindVariant(const Lib::ObjectAnimationSet& set, Lib::ObjectState state, int stateId)
{
    // The caller must have checked that the set has states, since they are used here without a
    // test.
    const auto ofState =
        std::find_if(set.states()->begin(), set.states()->end(),
                     [state](const Lib::ObjectStateAnimations* entry) { return entry->state() == state; });
    if (ofState == set.states()->end() || !ofState->variants())
        return nullptr;
    // The exact id has priority wherever it stands in the list. With variants 0 and 1, state id 1
    // finds its own, while state id 3 finds nothing in the first round and gets variant 0 in the
    // second.
    for (const int id : {stateId, 0})
    {
        for (const Lib::StateAnimation* variant : *ofState->variants())
        {
            if (variant->stateId() == id)
                return variant;
        }
    }
    return nullptr;
}
} // namespace

RSXViewBase::RSXViewBase(engine::Node& view) : m_player(RSX::FlatPlayer::Create())
{
    view.addChild(m_player.get());
    // The callback holds a bare this. The connection is the last member and so is destroyed first,
    // while the player still exists.
    m_finishConnection = m_player->GetFinishAnimationSignal().Connect([this] { PlayNext(); });
}

// Defined here because the header only declares FlatPlayer, and releasing the player needs the
// full type.
RSXViewBase::~RSXViewBase() = default;

bool RSXViewBase::InitWithGameObject(const GameObject& object, bool underlay)
{
    return Init(object.GetType(), object.GetTypeId(), underlay);
}

bool RSXViewBase::Init(GameObject::Type type, int typeId, bool underlay)
{
    const Lib::ObjectAssetData* assets = FindAssets(type, typeId);
    return assets &&
           InitWithAnimations(assets->animations(), underlay ? assets->underlayAnimationSet() : assets->animationSet());
}

bool RSXViewBase::InitWithAnimations(const Animations* animations, const Lib::ObjectAnimationSet* set)
{
    // Both pointers are only borrowed, so the design data must outlive the view.
    m_animations = animations;
    m_set = set;
    return animations && set;
}

void RSXViewBase::Follow(const GameObject& object)
{
    m_state = object.GetState();
    m_stateId = object.GetStateId();
    m_direction = object.GetDirection();
    m_level = std::max(1, object.GetLevel());
}

bool RSXViewBase::UpdateAnimationForState(Lib::ObjectState state, int stateId)
{
    if (!m_set || !m_set->states())
        return false;
    if (const Lib::StateAnimation* variant = FindVariant(*m_set, state, stateId))
        return ChangeAnimation(variant->animation());
    // A destroyed object must not fall back to its default clip, which belongs to no particular
    // state. The false tells the caller that nothing was started.
    return m_state != Lib::ObjectState::Destroyed && ChangeToDefaultAnimation();
}

bool RSXViewBase::ChangeToDefaultAnimation()
{
    return m_set && ChangeAnimation(m_set->defaultAnimation());
}

bool RSXViewBase::ChangeAnimation(uint8_t index)
{
    // Without a player there is nothing to show, which doesn't count as a failure.
    if (!m_player)
        return true;
    // QX_ASSERT also yields the condition's value, so wrong data ends in false. The list is tested
    // before its size is read, and valid indices run from 0 to size - 1.
    if (!QX_ASSERT(m_animations, "RSXViewBase::PlayAnimation: animations is not Inited") ||
        !QX_ASSERT(index < m_animations->size(), "RSXViewBase::PlayAnimation: frong animation index"))
        return false;
    const Lib::ObjectAnimationData& animation = *m_animations->Get(index);
    if (!QX_ASSERT(animation.model() && animation.clip(), "RSXObjectView::PlayAnimation: Incorrect RSX::Animation.") ||
        !QX_ASSERT(animation.model()->size() > 0, "RSXObjectView::PlayAnimation: Incorrect RSX ModelName."))
        return false;

    // Read before a clip is started, so that a paused view gets its new clip and is still paused
    // afterwards.
    const bool wasPaused = m_player->IsPaused();
    const char* model = animation.model()->c_str();
    // A model that is already loaded stays, so frequent updates don't load it again.
    if (m_player->GetModelName() != model &&
        !QX_ASSERT(m_player->InitWithModel(model), "RSXObjectView::PlayAnimation: RSX model (%s) not found", model))
        return false;
    const std::string clip = GetClipName(animation, m_direction, m_level, m_viewLevel);
    if (!QX_ASSERT(!clip.empty(), "RSXObjectView::PlayAnimation: Incorrect RSX ClipName."))
        return false;

    Play(clip, index, animation.next());
    if (wasPaused)
        m_player->PauseAnimation();
    return true;
}

void RSXViewBase::Play(const std::string& clip, uint8_t index, uint8_t next)
{
    // An animation that names itself as the next one is a loop: index 2 with next 2 repeats, while
    // index 2 with next 5 plays once and then gives way to 5.
    m_chained = next != index;
    m_nextAnimation = next;
    // A chained clip starts from the beginning on each call. A loop that is already running is
    // left alone, so that updates don't make it jump, and the same clip playing just once becomes
    // a loop at its current time.
    if (m_chained)
        m_player->PlayAnimation(clip, RSX::Player::Once, 0);
    else if (m_player->GetAnimationName() != clip)
        m_player->PlayAnimation(clip, RSX::Player::Looped, 0);
    else if (!m_player->IsLooped())
        m_player->PlayAnimation(clip, RSX::Player::Looped, m_player->GetCurrentTime());
}

void RSXViewBase::PlayNext()
{
    // The flag is cleared before the change, because Play may set it again for the new clip.
    // Clearing it afterwards would break a chain of three. A destroyed object's chain ends here.
    if (std::exchange(m_chained, false) && m_state != Lib::ObjectState::Destroyed)
        ChangeAnimation(m_nextAnimation);
}

std::string RSXViewBase::GetClipName(const Lib::ObjectAnimationData& animation, const engine::Vec2& direction,
                                     int level, int viewLevel)
{
    if (!animation.clip())
        return {};
    const std::string_view pattern = animation.clip()->string_view();
    // A place is the number of pattern characters that stand before the inserted word, and 0 means
    // no insertion. For "a_b_" with the direction at 2 and the first number at 4, level 3 gives
    // "a_", the direction, then "b_3".
    const size_t furthest = std::max({animation.directionAt(), animation.firstNumberAt(), animation.secondNumberAt()});
    // A place equal to the length appends at the end. One beyond it could never be reached, so the
    // result is empty, which ChangeAnimation rejects.
    if (furthest > pattern.size())
        return {};

    // Of two words for one place the later one stands first.
    std::string name;
    for (size_t place = 1; place <= pattern.size(); ++place)
    {
        name += pattern[place - 1];
        if (place == animation.secondNumberAt())
            name += std::to_string(viewLevel);
        if (place == animation.firstNumberAt())
            name += std::to_string(level);
        if (place == animation.directionAt())
            name += Isometry::GetDirectionString(direction);
    }
    return name;
}
