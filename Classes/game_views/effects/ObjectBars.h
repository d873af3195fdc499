#pragma once

#include "engine/scene/Node.h"
#include "game_logic/village/GameObject.h"

namespace engine
{
class Label;
class NineSlice;
class ProgressNode;
} // namespace engine

/// A timer bar over a building, with the time left written on it.
class GameObjectProgress final : public engine::Node
{
public:
    static GameObjectProgress* create() { return engine::make<GameObjectProgress>(); }
    bool init() override;

    /// Sets how long the whole job takes. The bar changes with the next SetTimeLeft.
    void SetTotalTime(int seconds) { m_totalTime = seconds; }
    /// A negative time changes nothing.
    void SetTimeLeft(int seconds);

private:
    engine::Label* m_label = nullptr;
    engine::ProgressNode* m_fill = nullptr; // null without its picture
    int m_totalTime = 1;
};

/// The health bar of a building or unit in a battle.
class GameObjectHealthProgress final : public engine::Node
{
public:
    static GameObjectHealthProgress* create(GameObject::Type type, int typeId);
    bool init(GameObject::Type type, int typeId);

    /// Hidden without health.
    void SetProgress(float health, float maxHealth);

private:
    engine::NineSlice* AddPart(const char* frame, const engine::Rect& caps, float border);

    GameObject::Type m_type{};
    engine::Size m_barSize;
    engine::NineSlice* m_fill = nullptr; // null without its picture
    float m_shownShare = -1;
};
