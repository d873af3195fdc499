#pragma once

#include "game_logic/gamelib/GameLibListener.h"

#include <functional>
#include <memory>
#include <string>

class WantedContentPacker;

/// When all builders are busy, offers to free one by finishing the construction that ends soonest. It also keeps what
/// the player wanted to do until a builder is free.
class BuilderDialogController final : public GameLibListener
{
public:
    using Action = std::function<void()>;

    void OnGotLibData(const JsonValue& root) override;

    /// Offers to free a builder for premium currency, on the home screen only. The first action runs when the player
    /// accepts, the second when a builder comes free meanwhile. The texts come translated; the packer may be empty.
    void ShowReassign(const Action& acceptAction, const Action& freeBuilderAction, int cost, const std::string& title,
                      const std::string& message, const std::shared_ptr<WantedContentPacker>& packer);
    /// The building type is -1 when unknown.
    void ShowReassignNew(const Action& acceptAction, const Action& freeBuilderAction, int buildingType);
    void ShowReassignOld(const Action& acceptAction, int cost, const std::string& title, const std::string& message,
                         const std::shared_ptr<WantedContentPacker>& packer);
    /// The price, in premium currency, of finishing the construction that ends soonest; -1 when nothing is being built.
    int GetAccelerateCost() const;

    /// Asks for the buildings and runs the action when they have come. It replaces one that waits.
    void ScheduleActionOnFreeBuilder(Action action);
    void ProcessDelayedActions();
    void ForgetDelayedActions() { m_delayedAction = nullptr; }

    static constexpr const char* m_fbEventName = "NoBuilderMobileDialog";

private:
    bool m_useNewDialogs = true;
    Action m_delayedAction;
};
