#pragma once

#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "flat/RSXFlatPlayer.h"
#include "game_logic/controller/ChangeSceneManager.h"
#include "game_logic/player/BattleInfo.h"
#include "game_logic/village/IGameObjectIterator.h"
#include "game_views/ObjectView/GameObjectView.h"
#include "haxe/BattleResult.h"
#include "map_layers/battle/BattleMapLayer.h"
#include "tests/support/BattleWatcher.h"
#include "tests/support/driver/Battlefield.h"
#include "tests/support/driver/Books.h"
#include "tests/support/driver/Screen.h"

#include <gmock/gmock.h>

/// What the roads of battles share.
namespace fight
{
using testing::ElementsAre;
using testing::IsEmpty;

constexpr int c_fighter = 1;
constexpr int c_archer = 2;
constexpr int c_lightning = 1;
constexpr int c_fire = 2;
constexpr int c_frost = 3;

/// A castle, with the id 1, on the cells 29 to 32, that lasts and doesn't shoot.
inline const std::string c_loneCastle = "battle 1\ntype pvp\ntime 180000\nbuilding 1 1 29 29 4 4 0 1000000 1\n";

/// Ends the test when the battle has none with that id.
inline const GameObject& ObjectOf(const Battlefield& field, int id)
{
    IGameObjectIterator& objects = field.Battle().GetObjectIterator();
    do
    {
        if (const GameObject* object = objects.GetElement(); object && object->GetServerId() == id)
            return *object;
    } while (objects.Next());
    throw std::runtime_error("The battle has no object " + std::to_string(id));
}

/// Those in sight at or below a node.
template <class T>
std::vector<T*> AllOf(engine::Node* root)
{
    std::vector<T*> found;
    for (engine::Node* node : screen::Shown(root))
        if (auto* wanted = dynamic_cast<T*>(node))
            found.push_back(wanted);
    return found;
}

using Players = std::vector<RSX::FlatPlayer*>;

/// Those in sight whose clip begins so.
inline Players Playing(engine::Node& root, const std::string& clip)
{
    Players players = AllOf<RSX::FlatPlayer>(&root);
    std::erase_if(players, [&](const auto* player) { return !player->GetAnimationName().starts_with(clip); });
    return players;
}
} // namespace fight
