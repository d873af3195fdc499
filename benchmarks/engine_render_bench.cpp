#include "Bench.h"
#include "SdlPeer.h"
#include "engine/base/Random.h"
#include "engine/render/Image.h"
#include "engine/render/Sprite.h"
#include "engine/render/Texture.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"

#include <GLES2/gl2.h>

#include <algorithm>
#include <cstdlib>

using namespace engine;

namespace
{

constexpr int Width = 1280;
constexpr int Height = 720;
constexpr int SpriteCount = 20000;
constexpr int PictureSize = 4;
constexpr int Frames = 4;
constexpr int Rounds = 60;

/// A sprite's path through the picture; both sides follow the same ones.
struct Mover
{
    Vec2 position;
    Vec2 speed;
    float rotation;
    float spin;
    Color3B color;

    void step()
    {
        position += speed;
        rotation += spin;
        if (position.x < 0 || position.x > Width)
            speed.x = -speed.x;
        if (position.y < 0 || position.y > Height)
            speed.y = -speed.y;
    }
};

std::vector<Mover> makeMovers()
{
    random::seed(7);
    const auto byte = [] { return uint8_t(random::unit() * 256); };
    std::vector<Mover> movers(SpriteCount);
    for (Mover& mover : movers)
    {
        mover.position = {random::unit() * Width, random::unit() * Height};
        mover.speed = {random::spread() * 4, random::spread() * 4};
        mover.rotation = random::unit() * 360;
        mover.spin = random::spread() * 10;
        mover.color = {byte(), byte(), byte()};
    }
    return movers;
}

std::vector<uint8_t> picture()
{
    return std::vector<uint8_t>(PictureSize * PictureSize * 4, 255);
}

/// The scene on show, with one node for each sprite.
class EngineSide
{
public:
    EngineSide() : m_movers(makeMovers())
    {
        Director::instance().view().open({.name = "bench", .width = Width, .height = Height});
        Texture* texture = Texture::fromPixels(PictureSize, PictureSize, picture().data());
        Scene* scene = Scene::create();
        for (const Mover& mover : m_movers)
        {
            Sprite* sprite = Sprite::create(texture);
            sprite->setColor(mover.color);
            scene->addChild(sprite);
            m_sprites.push_back(sprite);
        }
        Director::instance().replaceScene(scene);
        frame();
    }

    void frame()
    {
        for (size_t i = 0; i < m_movers.size(); ++i)
        {
            m_movers[i].step();
            m_sprites[i]->setPosition(m_movers[i].position.x, m_movers[i].position.y);
            m_sprites[i]->setRotation(m_movers[i].rotation);
        }
        Director::instance().step(1.0 / 60);
        glFinish();
    }

private:
    std::vector<Mover> m_movers;
    std::vector<Sprite*> m_sprites;
};

/// The same pictures through SDL's renderer.
class SdlSide
{
public:
    SdlSide() : m_movers(makeMovers()) { frame(); }

    void frame()
    {
        m_peer.Begin();
        for (Mover& mover : m_movers)
        {
            mover.step();
            m_peer.Draw(mover.position, mover.rotation, mover.color);
        }
        m_peer.End();
    }

private:
    std::vector<Mover> m_movers;
    SdlPeer m_peer{Width, Height, PictureSize};
};

/// CPU seconds of a frame.
struct Cost
{
    double drawingThread = 1e30;
    double allThreads = 1e30; // with those that fill the pixels in place of a graphics chip
};

/// The best of many short rounds, in which the side draws everything.
template <class Side>
Cost measure()
{
    Side side;
    Cost best;
    for (int round = 0; round < Rounds; ++round)
    {
        const double thread = CpuSeconds(CLOCK_THREAD_CPUTIME_ID);
        const double all = CpuSeconds();
        for (int i = 0; i < Frames; ++i)
            side.frame();
        best.drawingThread = std::min(best.drawingThread, CpuSeconds(CLOCK_THREAD_CPUTIME_ID) - thread);
        best.allThreads = std::min(best.allThreads, CpuSeconds() - all);
    }
    return best;
}

/// The peer comes first: its context must not be the current one while the engine draws.
double againstSdl(double Cost::*part)
{
    static const Cost peer = measure<SdlSide>();
    static const Cost own = measure<EngineSide>();
    return own.*part / peer.*part;
}

} // namespace

int main(int argc, char** argv)
{
    // The software driver fills pixels on threads of its own; also where there is one core only.
    setenv("LP_NUM_THREADS", "2", 1);
    return BenchMain(argc, argv,
                     {{"sprites", "x_sdl", [] { return againstSdl(&Cost::drawingThread); }, 0.4},
                      {"sprites_filled", "x_sdl", [] { return againstSdl(&Cost::allThreads); }}});
}
