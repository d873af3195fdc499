#pragma once

#include "engine/scene/Node.h"

namespace Battle
{
/// A shot that is made of particles by hand, not described by the design data. It plays from when it is on the map, and
/// leaves within a second of its end.
class ComplexAnimation : public engine::Node
{
public:
    void onEnter() override;
    bool IsFinished() const { return m_finished; }

protected:
    /// An action that ends the animation, to be the last of a sequence.
    engine::Action* Finish();

private:
    bool m_finished = false;
};

/// A ring as wide as the tower reaches.
class DeathTowerBulletAnimation final : public ComplexAnimation
{
public:
    /// The range is in cells. Null when the particles are missing.
    static DeathTowerBulletAnimation* create(int range) { return engine::make<DeathTowerBulletAnimation>(range); }
    bool init(int range);
};

/// A star that rises from the tower, or falls on its target.
class CrystalTowerBulletAnimation final : public ComplexAnimation
{
public:
    /// Null when the particles are missing.
    static CrystalTowerBulletAnimation* create(bool impact)
    {
        return engine::make<CrystalTowerBulletAnimation>(impact);
    }
    bool init(bool impact);
};
} // namespace Battle
