/*
 * Gathers the items of "globalNews" whenever library data arrives and hands them out by ident.
 */
#include "game_logic/mail/UpdateNewsManager.h"

#include "common/utils/Find.h"
#include "common/utils/JsonHelper.h"
#include "game_logic/controller/Wiring.h"

void UpdateNewsManager::OnGotLibData(const JsonValue& root)
{
    JsonHelper::EnumerateObj(root, "globalNews", [this](const char*, const JsonValue& item) {
        const auto content = std::make_shared<NewsScrollDialogContent>(item);
        // An item with a known ident replaces the earlier one; holders of the old pointer keep the
        // old content.
        m_news[content->ident] = content;
    });
}

std::shared_ptr<NewsScrollDialogContent> UpdateNewsManager::GetNewsInfoByIdent(const std::string& ident) const
{
    return utils::FindOrDefault(m_news, ident);
}

GAME_MANAGER(UpdateNewsManager);
