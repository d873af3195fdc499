/*
 * Measures what SDL needs to draw a given number of pictures, as the yardstick for the engine's
 * frames. A frame is Begin, then Draw for each picture, then End, which hands over what is queued
 * and waits until it is drawn. CostOfDrawing plays such frames and returns the cost of one.
 */
#pragma once

#include "Bench.h"
#include "engine/base/Geometry.h"
#include "engine/base/Random.h"

#include <GLES2/gl2.h>
#include <SDL.h>

#include <stdexcept>
#include <vector>

/// SDL's own renderer on the engine's graphics library, drawing one square picture over and over. Its context must not
/// be the current one while the engine draws.
class SdlPeer
{
public:
    SdlPeer(int width, int height, int pictureSize) : m_size(float(pictureSize))
    {
        SDL_SetHint(SDL_HINT_RENDER_DRIVER, "opengles2");
        // SDL turns batching off by default when a driver is asked for by name. Both hints must
        // come before the renderer is created.
        SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
        m_window = SDL_CreateWindow("peer", 0, 0, width, height, SDL_WINDOW_OPENGL);
        m_renderer = SDL_CreateRenderer(m_window, -1, SDL_RENDERER_ACCELERATED);
        m_texture =
            SDL_CreateTexture(m_renderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, pictureSize, pictureSize);
        // One check covers three calls: without a window there is no renderer, and without a
        // renderer no texture.
        if (!m_texture)
            throw std::runtime_error(SDL_GetError());
        const std::vector<uint8_t> white(size_t(pictureSize * pictureSize * 4), 255);
        SDL_UpdateTexture(m_texture, nullptr, white.data(), pictureSize * 4);
        SDL_SetTextureBlendMode(m_texture, SDL_BLENDMODE_BLEND);
        SDL_SetTextureScaleMode(m_texture, SDL_ScaleModeLinear);
    }

    ~SdlPeer()
    {
        // Frees the texture too, so that has no call of its own.
        SDL_DestroyRenderer(m_renderer);
        SDL_DestroyWindow(m_window);
    }

    void Begin()
    {
        SDL_SetRenderDrawColor(m_renderer, 0, 0, 0, 255);
        SDL_RenderClear(m_renderer);
    }

    void Draw(const engine::Vec2& middle, float rotation = 0, const engine::Color3B& color = engine::Color3B::White)
    {
        // From middle to corner: a picture of 16 at (100, 50) covers 92 to 108 across and 42 to 58
        // down.
        const SDL_FRect place{middle.x - m_size / 2, middle.y - m_size / 2, m_size, m_size};
        SDL_SetTextureColorMod(m_texture, color.r, color.g, color.b);
        SDL_RenderCopyExF(m_renderer, m_texture, nullptr, &place, double(rotation), nullptr, SDL_FLIP_NONE);
    }

    void End()
    {
        SDL_RenderPresent(m_renderer);
        glFinish();
    }

    /// Of a frame with so many pictures, anywhere.
    double CostOfDrawing(size_t pictures)
    {
        int width = 0, height = 0;
        SDL_GetWindowSize(m_window, &width, &height);
        // Chosen before the clock starts, so that the random numbers aren't part of the cost.
        std::vector<engine::Vec2> places(pictures);
        for (engine::Vec2& place : places)
            place = {engine::random::unit() * float(width), engine::random::unit() * float(height)};
        return CostOfFrame([&] {
            Begin();
            for (const engine::Vec2& place : places)
                Draw(place);
            End();
        });
    }

private:
    float m_size;
    SDL_Window* m_window = nullptr;
    SDL_Renderer* m_renderer = nullptr;
    SDL_Texture* m_texture = nullptr;
};
