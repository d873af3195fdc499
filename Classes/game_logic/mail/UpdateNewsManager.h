#pragma once

#include "game_logic/gamelib/GameLibListener.h"
#include "game_logic/mail/NewsScrollDialogContent.h"

#include <map>

/// What the news say, from the design data. `MessageManager` knows which are current.
class UpdateNewsManager final : public GameLibListener
{
public:
    /// Items of earlier loads stay.
    void OnGotLibData(const JsonValue& root) override;
    /// Null when there is none.
    std::shared_ptr<NewsScrollDialogContent> GetNewsInfoByIdent(const std::string& ident) const;

private:
    std::map<std::string, std::shared_ptr<NewsScrollDialogContent>> m_news;
};
