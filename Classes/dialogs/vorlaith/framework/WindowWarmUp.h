#pragma once

#include "engine/render/Renderer.h"
#include "engine/scene/Node.h"

#include <vector>

/// Uses the quiet frames after a scene has come up for what the windows of every day would otherwise make the player
/// wait for: one thing in each frame, the pictures decoded on a worker. It shows nothing, and no window depends on it.
/// Pictures that no window has asked for go with it.
class WindowWarmUp final : public engine::Node
{
public:
    ~WindowWarmUp() override;

    void draw(engine::Renderer& renderer, const engine::Mat4& transform, uint32_t flags) override;

private:
    void LoadPicture(const std::string& file);
    void DrawNothingWith(engine::Renderer& renderer, const char* program, const engine::Size& textureSize);

    int m_framesDrawn = 0;
    int m_stepsDone = 0;
    std::vector<std::string> m_awaited;
    std::vector<engine::RefPtr<engine::Texture>> m_pictures; // or the cache drops them with the next window
    engine::Quad m_nothing{};
    engine::QuadCommand m_command;
};
