#pragma once

#include "tests/support/driver/Driver.h"

#include <optional>

/// A new player who does only what he is shown: he answers the adviser, and taps where the arrow points.
class Pupil
{
public:
    explicit Pupil(Driver& game) : m_game(game) {}

    /// Where he is asked to tap, and by what; nothing while he is to wait.
    struct Request
    {
        engine::Vec2 place;
        const engine::Node* asker;
    };
    std::optional<Request> FindRequest() const;

    /// Follows the tutorial until it is over, or until `stop`, asked before every new request, says so.
    void Follow(const std::function<bool()>& stop = {});

private:
    Request AwaitRequest();

    Driver& m_game;
};
