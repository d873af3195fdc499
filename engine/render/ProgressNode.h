#pragma once

#include "engine/render/Sprite.h"

#include <vector>

namespace engine
{

/// Shows a part of a sprite, by percentage.
class ProgressNode : public Node
{
public:
    enum class Type
    {
        Radial, // clockwise from the top
        Bar,
    };

    static ProgressNode* create(Sprite* sprite);
    virtual bool initWithSprite(Sprite* sprite);

    Type type() const { return m_type; }
    void setType(Type type);
    float percentage() const { return m_percentage; }
    /// Clamped to 0..100.
    virtual void setPercentage(float percentage);
    /// Normalised; where a bar grows from, or the centre of the radial form.
    const Vec2& midpoint() const { return m_midpoint; }
    void setMidpoint(const Vec2& midpoint);
    void setBarChangeRate(const Vec2& rate);
    void setReversed(bool reversed);
    Sprite* sprite() const { return m_sprite.get(); }
    /// Takes over its size and colours.
    void setSprite(Sprite* sprite);

    void draw(Renderer& renderer, const Mat4& transform, uint32_t flags) override;

protected:
    void updateColor() override;

private:
    void updateQuads();
    void addBar();
    void addSector();

    RefPtr<Sprite> m_sprite;
    Type m_type = Type::Radial;
    float m_percentage = 0.0f;
    Vec2 m_midpoint{0.5f, 0.5f};
    Vec2 m_changeRate{1.0f, 1.0f};
    bool m_reversed = false;
    std::vector<Quad> m_quads; // a triangle is a quad with two equal corners
    QuadCommand m_command;
};

} // namespace engine
