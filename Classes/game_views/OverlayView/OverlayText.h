#pragma once

#include "common/ccb/CCBElement.h"
#include "common/engine_extras/PiecedSprite.h"

/// A picture of five parts that grows with a text: between each cap and the middle a part is repeated, every other
/// time mirrored.
class DottedOverlaySprite final : public PiecedSprite
{
public:
    /// Sets how wide a cap and a repeated part are, in points of the picture. The middle is what they leave.
    void SetParts(float cap, float repeated);
    void SetMinWidth(float width);

private:
    void AddPieces() override;
    float GetWidth(int repeats) const;

    float m_cap = 8;
    float m_repeated = 10;
    int m_repeats = 1; // on each side; odd, so that the edges meet
};

/// A caption or a countdown over a building.
class OverlayTextBase : public CCBNode
{
public:
    /// The text is a key of the locale. Null without its layout.
    static OverlayTextBase* CreateOverlay(bool action, const std::string& text, const engine::Vec2& position = {});

    /// Counts down to that moment of server time in place of the text, when it is above 0.
    void SetTimer(int64_t timestamp);
    /// Puts a DottedOverlaySprite behind the plain kind, once. The picture is a frame or a file.
    virtual void Set5PartImage(const std::string& /*image*/, int /*part*/, int /*border*/) {}

    void update(float) override;
    /// Whether a point of the world is on the text, or on what stands behind it.
    bool IsAt(const engine::Vec2& point) const;

protected:
    void OnAdded() override;
    virtual void OnTextChanged() {}
    virtual const engine::Node* GetArea() const { return m_label.GetNode(); }

    CCB_MEMBER(engine::Label, m_label);

private:
    std::string GetText();

    std::string m_text;
    int64_t m_timer = 0;
    ScopedConnection m_guiConnection;
};

class OverlayText final : public OverlayTextBase
{
public:
    void Set5PartImage(const std::string& image, int part, int border) override;

private:
    void OnTextChanged() override;
    const engine::Node* GetArea() const override;

    DottedOverlaySprite* m_background = nullptr;
    int m_border = 0;
};

/// A caption that calls the player to do something.
class OverlayTextAction final : public OverlayTextBase
{
};
