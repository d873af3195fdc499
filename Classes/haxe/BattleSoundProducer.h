#pragma once

#include <memory>

class BattleSoundImpl;
class GameObject;

namespace Battle
{
struct SpellData;
}

/// The sounds of a battle, chosen by the table "config/sound/battle.json". They wait in a short queue, the important
/// ones in front, which lets one out every tenth of a second.
class BattleSoundProducer
{
public:
    BattleSoundProducer();
    ~BattleSoundProducer();

    /// Forgets the tables of sounds. The next producer reads them anew.
    static void ClearCache();

    void AttackBegin(const GameObject& attacker);
    void AttackFire(const GameObject* attacker);
    void AttackHit(const GameObject* attacker);
    void SpellBegin(const Battle::SpellData& spell);
    void SkillApplied(int skillId);
    void Death(const GameObject* object);

    void Update(float dt);

private:
    std::unique_ptr<BattleSoundImpl> m_impl;
};
