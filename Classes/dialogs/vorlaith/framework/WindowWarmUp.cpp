#include "dialogs/vorlaith/framework/WindowWarmUp.h"

#include "engine/render/Program.h"
#include "engine/render/TextureCache.h"
#include "engine/text/GlyphAtlas.h"

using engine::TextureCache;

namespace
{
constexpr int c_firstFrame = 20; // the scene's own first frames have work enough

constexpr const char* c_skin = "InterfaceBig0_pkm.png";
constexpr const char* c_sheets[] = {"Shop_pkm.png",   "TwoArmies_pkm.png", "Sales_pkm.png",
                                    "Rubies_pkm.png", "Spending_pkm.png",  "PearlShop_pkm.png"};
constexpr const char* c_programs[] = {engine::programs::TextureColorNoMvp, engine::programs::GrayscaleNoMv};

constexpr int c_sheetCount = std::size(c_sheets);
constexpr int c_steps = c_sheetCount + std::size(c_programs);
} // namespace

WindowWarmUp::~WindowWarmUp()
{
    for (const std::string& file : m_awaited)
        TextureCache::instance().cancelAsync(file);
}

void WindowWarmUp::draw(engine::Renderer& renderer, const engine::Mat4&, uint32_t)
{
    if (m_framesDrawn < c_firstFrame)
        return renderer.addOnce(globalZ(), [this] { ++m_framesDrawn; }); // nodes are visited without a surface too

    const int step = m_stepsDone++;
    if (step < c_sheetCount)
        LoadPicture(c_sheets[step]);
    else if (step < c_steps)
        DrawNothingWith(renderer, c_programs[step - c_sheetCount]);
    else
        setVisible(false);
}

void WindowWarmUp::LoadPicture(const std::string& file)
{
    m_awaited.push_back(file);
    TextureCache::instance().loadAsync(file, engine::PixelFormat::Automatic, [this, file](engine::Texture* texture) {
        std::erase(m_awaited, file);
        m_pictures.emplace_back(texture);
    });
}

/// Drivers finish a program only when it first draws, and anew for each kind of texture.
void WindowWarmUp::DrawNothingWith(engine::Renderer& renderer, const char* program)
{
    engine::ProgramState* state = engine::ProgramCache::instance().get(program)->sharedState();
    engine::Texture* const textures[] = {TextureCache::instance().get(c_skin), engine::GlyphAtlas::texture(0)};
    m_nothing.topLeft.added = engine::Color4B::White; // without, a simpler program stands in
    for (size_t i = 0; i < std::size(textures); ++i)
    {
        m_commands[i].init(globalZ(), textures[i], state, engine::BlendFunc::Alpha, &m_nothing, 1,
                           engine::Mat4::Identity);
        renderer.add(&m_commands[i]);
    }
}
