/*
 * Shows the state of the selection on the map: the bound that grows and fades, the green or red
 * square, the pulsing tint and the effects of the selected building. update advances the timer of
 * the bound, while draw reads m_mapState afresh, so the square follows a drag without being told.
 * GetTownTexture uses the same layer for a picture of the town and therefore drops the selection
 * first.
 */
#include "engine/render/RenderTarget.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Director.h"
#include "game_views/CompositeView/CompositeGameObjectView.h"
#include "game_views/ObjectView/GameGroupView.h"
#include "map_layers/CompositeBackground.h"
#include "map_layers/HighlightColors.h"
#include "map_layers/MapDrawing.h"
#include "map_layers/editable/CustomizableMapLayer.h"

using namespace engine;

void CustomizableMapLayer::update(float elapsed)
{
    MapLayerBase::update(elapsed);
    // With a selection the timer runs at three times real time and stops at c_boundTime.
    if (m_mapState.selected)
        m_boundTime = std::min(m_boundTime + 3 * elapsed, c_boundTime);
    else
        FadeBound(elapsed);
}

void CustomizableMapLayer::draw(Renderer&, const Mat4&, uint32_t)
{
    DrawBound(0.5f);
    const GameBuilding* selected = m_mapState.selected.get();
    if (!selected || !m_boundDrawNode)
        return;
    const bool valid = m_mapState.placementValid;
    DrawSquare(m_boundDrawNode, selected->GetIsoPos(), selected->GetIsoSize(),
               valid ? c_highlightGreen : c_highlightRed, valid ? c_highlightGreenBorder : c_highlightRedBorder);
}

void CustomizableMapLayer::TintSelection(const Color3B& color)
{
    if (m_mapState.group)
        m_groupView->setColor(color);
    else if (m_mapState.selectedView)
        m_mapState.selectedView->SetViewColor(color);
}

/// A selection that may stand where it is pulses from white to grey and back.
void CustomizableMapLayer::UpdateSelectedColor(float progress)
{
    // Progress 0 gives 128 + 127 = 255, 0.5 gives 127 and 1 gives 255 again, so the pulse closes
    // without a jump and stays within a byte.
    const auto grey = uint8_t(std::abs(int((1 - 2 * progress) * 128)) + 127);
    if (m_mapState.placementValid)
        TintSelection({grey, grey, grey});
}

void CustomizableMapLayer::VisualizeEffect()
{
    const GameBuilding& building = *m_mapState.selected;
    // Effects are made once for each type id, so a second building of the same type reuses them.
    // Either of the two may be missing.
    const auto [entry, isNew] = m_effects.try_emplace(building.GetTypeId());
    Effects& effects = entry->second;
    if (isNew)
        effects = {RangeEffect::Create(building), RangeHighlightEffect::Create(building)};

    HideEffect();
    if (effects.range)
        m_rangeVisualizer->Show(*effects.range, building.GetFootprint());
    if (effects.highlight)
        m_highlightVisualizer->Show(*effects.highlight, building.GetIsoPos());
}

void CustomizableMapLayer::HideEffect()
{
    m_rangeVisualizer->Hide();
    m_highlightVisualizer->Hide();
}

// Without a target the layer is left as it was. Otherwise selection, scale and position stay
// changed after the call.
RenderTarget* CustomizableMapLayer::GetTownTexture(const Size& size)
{
    RenderTarget* target = RenderTarget::create(int(size.width), int(size.height));
    if (!target)
        return nullptr;
    SelectBuilding(nullptr);
    HideBound();

    Director& director = Director::instance();
    const Size window = director.winSize();
    const float landHeight = GetBackground() ? GetBackground()->GetRect().height : 0;
    // The land becomes twice as high as the window: a window of 900 and land of 3600 give 0.5.
    // Without a background height there is nothing to divide by, so the minimum scale serves.
    setScale(landHeight > 0 ? 2 * window.height / landHeight : minScale());
    LookAtIso(c_usualCastleCell);

    // The square in the middle of the screen.
    target->setVirtualViewport({(window.width - window.height) / 2, 0}, {{}, window},
                               {0, 0, size.width * window.width / window.height, size.height});
    target->beginWithClear(0, 0, 0, 1);
    visit(director.renderer(), Mat4::Identity, TransformDirty);
    target->end();
    return target;
}
