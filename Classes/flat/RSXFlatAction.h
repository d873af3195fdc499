#pragma once

#include "common/RSX/RSXAction.h"
#include "flat/RSXCachedFlatAnimation.h"

namespace RSX
{
class FlatAction final : public ClipAction
{
public:
    /// Null when the clip can't be read.
    static FlatAction* create(const AnimationLink& link);
    bool Init(const AnimationLink& link);
    bool Init(const CachedFlatAnimation& animation);

    engine::Action* clone() const override;
    void update(float progress) override;

private:
    CachedFlatAnimation m_animation;
};
} // namespace RSX
