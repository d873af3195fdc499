#include "dialogs/vorlaith/perks/PageTurn.h"

#include "engine/render/Program.h"
#include "engine/render/RenderTarget.h"
#include "engine/scene/Director.h"

#include <cmath>

using namespace engine;

namespace
{
Texture* TakePicture(Node& page)
{
    const Vec2 origin = page.toWorld({});
    const Vec2 size = page.toWorld({page.contentSize().width, page.contentSize().height}) - origin;
    RenderTarget* target = RenderTarget::create(int(std::ceil(size.x)), int(std::ceil(size.y)));
    if (!target)
        return nullptr;
    const AffineTransform place = AffineTransform::translation(-origin.x, -origin.y) *
                                  (page.parent() ? page.parent()->nodeToWorld() : AffineTransform());
    const bool wasVisible = page.isVisible();
    page.setVisible(true);
    target->beginWithClear(0, 0, 0, 0);
    page.visit(Director::instance().renderer(), Mat4::fromAffine(place), TransformDirty);
    target->end();
    page.setVisible(wasVisible);
    return target->texture();
}
} // namespace

PageTurn* PageTurn::Create(Node& page, Kind kind)
{
    Texture* picture = TakePicture(page);
    Program* program = ProgramCache::instance().get(kind == Kind::Cover ? programs::PageHard : programs::PageSoft);
    auto* turn = picture && program ? make<PageTurn>() : nullptr;
    if (!turn)
        return nullptr;
    const Rect place = page.boundingBox();
    turn->setTexture(picture);
    turn->setFlippedY(true); // targets hold their picture upside down
    turn->setAnchor({0, 0.5f});
    turn->setPosition(place.x, place.y + place.height / 2);
    turn->m_kind = kind;
    turn->m_flatScale = {place.width / turn->contentSize().width, place.height / turn->contentSize().height};

    ProgramState* state = ProgramState::create(program);
    if (kind == Kind::Cover)
    {
        state->set("origin", Vec2(0, 0));
        state->set("pageSize", Vec2(1, 1));
    }
    else
    {
        state->set("hardBend", 0.0f);
        turn->m_flatScale.y *= 2; // the program leaves room for the flap
        turn->setBlendFunc(BlendFunc::PremultipliedAlpha);
    }
    turn->setProgramState(state);
    turn->SetProgress(0);
    return turn;
}

void PageTurn::SetProgress(float progress)
{
    ProgramState* state = programState();
    if (m_kind == Kind::Paper)
    {
        state->set("bend", 1 - progress);
        setScale(m_flatScale.x, m_flatScale.y);
        return;
    }
    const float lean = 1 + c_lean * progress;
    state->set("scale", lean);
    setScale(m_flatScale.x * (1 - progress), m_flatScale.y * lean);
}
