#pragma once

#include "engine/base/Ref.h"
#include "game_logic/loading/LoadingState.h"

#include <memory>

class GdprDialog;

namespace Loading
{
/// Waits for the player's consent, then has the accounts fetched.
class GdprLoadingState final : public ILoadingState
{
public:
    static std::unique_ptr<ILoadingState> Create() { return std::make_unique<GdprLoadingState>(); }
    GdprLoadingState();
    ~GdprLoadingState() override;

    void Start() override;
    /// Asks again when the question left the screen without an answer.
    void Update(float elapsed) override;
    bool IsFinished() const override { return m_isFinished; }

private:
    void Ask();
    void OnConsent();
    void OnDialogDone(bool accepted);

    bool m_isFinished = false;
    float m_untilNextTry = 0; // seconds
    engine::RefPtr<GdprDialog> m_dialog;
    std::shared_ptr<GdprLoadingState*> m_self; // empty once this is gone
};
} // namespace Loading
