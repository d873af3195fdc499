/*
 * Spreads its work over frames: once 20 frames have been drawn, each draw does one step. Six steps
 * ask for pictures, six draw an empty quad with a pair of program and texture size, and the next
 * one hides the node, which ends the work. The pictures come in by callback and are held until the
 * node goes.
 */
#include "dialogs/vorlaith/framework/WindowWarmUp.h"

#include "engine/render/Program.h"
#include "engine/render/TextureCache.h"

using engine::TextureCache;

namespace
{
constexpr int c_firstFrame = 20; // the scene's own first frames have work enough

constexpr const char* c_sheets[] = {"Shop_pkm.png",   "TwoArmies_pkm.png", "Sales_pkm.png",
                                    "Rubies_pkm.png", "Spending_pkm.png",  "PearlShop_pkm.png"};

// Drivers finish a program only when it first draws, and some anew for sides that are powers of two and that aren't.
constexpr engine::Size c_textureSizes[] = {{4, 4}, {4, 3}, {3, 3}};
constexpr const char* c_programs[] = {engine::programs::TextureColorNoMvp, engine::programs::GrayscaleNoMv};

constexpr int c_sheetCount = std::size(c_sheets);
constexpr int c_sizeCount = std::size(c_textureSizes);
constexpr int c_drawingCount = c_sizeCount * std::size(c_programs);
} // namespace

WindowWarmUp::~WindowWarmUp()
{
    // The callbacks hold a bare this, so loads still under way must not report to a dead node.
    for (const std::string& file : m_awaited)
        TextureCache::instance().cancelAsync(file);
}

void WindowWarmUp::draw(engine::Renderer& renderer, const engine::Mat4&, uint32_t)
{
    if (m_framesDrawn < c_firstFrame)
        return renderer.addOnce(globalZ(), [this] { ++m_framesDrawn; }); // nodes are visited without a surface too

    // Step 10, for example, is drawing 4, which takes program 1 with size 1, that is 4 by 3.
    const int step = m_stepsDone++;
    if (step < c_sheetCount)
        LoadPicture(c_sheets[step]);
    else if (const int drawing = step - c_sheetCount; drawing < c_drawingCount)
        DrawNothingWith(renderer, c_programs[drawing / c_sizeCount], c_textureSizes[drawing % c_sizeCount]);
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

void WindowWarmUp::DrawNothingWith(engine::Renderer& renderer, const char* program, const engine::Size& textureSize)
{
    engine::Texture* texture = engine::Texture::fromPixels(int(textureSize.width), int(textureSize.height), nullptr);
    engine::ProgramState* state = engine::ProgramCache::instance().get(program)->sharedState();
    // The command is a member because the renderer gets its address and uses it after this call.
    // One drawing in each frame lets it be filled anew.
    m_command.init(globalZ(), texture, state, engine::BlendFunc::Alpha, &m_nothing, 1, engine::Mat4::Identity);
    renderer.add(&m_command);
}
