/*
 * Plays the tutorial by finding what asks for a tap, waiting until it has stopped moving, and
 * tapping it. Follow drives the loop; AwaitRequest lets the game run and calls FindRequest at each
 * look. The loop ends when the tutorial is off or the caller's stop says so.
 */
#include "Pupil.h"

#include "dialogs/vorlaith/tutorial/AdviserDialog.h"
#include "engine/scene/Director.h"
#include "engine/scene/Scene.h"
#include "game_logic/Tutor/TutorialArrow.h"
#include "game_logic/Tutor/TutorialProgress.h"

using engine::Node;

namespace
{
template <class T>
T* FindShown(Node* node)
{
    if (!node || !node->isVisible())
        return nullptr;
    if (auto* found = dynamic_cast<T*>(node))
        return found;
    for (const auto& child : node->children())
        if (T* found = FindShown<T>(&*child))
            return found;
    return nullptr;
}
} // namespace

std::optional<Pupil::Request> Pupil::FindRequest() const
{
    Node* scene = engine::Director::instance().runningScene();
    // The adviser goes first: an arrow is looked for only when no button of his is shown.
    if (auto* button = FindShown<engine::ControlButton>(FindShown<tutor::AdviserDialog>(scene)))
        return Request{Stage::middleOf(*button), button};
    const auto* arrow = FindShown<tutor::TutorialArrow>(scene);
    if (!arrow)
        return {};
    return Request{arrow->children().front()->toWorldFromAnchor({0, 12}), arrow}; // just beyond its tip
}

/// One that is at rest. Without an asker when the tutorial is over.
Pupil::Request Pupil::AwaitRequest()
{
    std::optional<Request> seen;
    int stillFrames = 0;
    m_game.Until(
        [&] {
            const std::optional<Request> now = FindRequest();
            // A look counts as still when the same asker has moved by less than a point; anything
            // else sets the count back to 0.
            stillFrames =
                now && seen && now->asker == seen->asker && now->place.distance(seen->place) < 1 ? stillFrames + 1 : 0;
            seen = now;
            return stillFrames >= 10 || !tutor::Enabled();
        },
        240s);
    return tutor::Enabled() ? *seen : Request{};
}

void Pupil::Follow(const std::function<bool()>& stop)
{
    engine::RefPtr<Node> last; // held, so that no other asker gets its address
    for (int taps = 0;; ++taps)
    {
        Request request = AwaitRequest();
        if (request.asker && request.asker != last.get())
        {
            last = const_cast<Node*>(request.asker);
            taps = 0;
            if (stop && stop())
                return;
            // The caller's stop may have changed the scene, so the place found before it may be
            // stale.
            request = AwaitRequest();
        }
        if (!request.asker)
            return;
        // One asker gets 31 taps, with counts 0 to 30, before this fails.
        if (taps > 30)
            m_game.Fail("The tutorial points at something that leads nowhere.");
        m_game.stage.tap(request.place);
    }
}
