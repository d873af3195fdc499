/*
 * Lets one list row show letters of different types by swapping the item inside it. SetRecord
 * looks up the item for the message's type, creates it on first need through CreateFor, and puts
 * it in place of the one shown before. The items stay in m_items, so a recycled row can return to
 * a type without building it again.
 */
#include "dialogs/vorlaith/mail/IMessageItem.h"

#include "common/ccb/Layout.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/mail/FromSupport.h"
#include "dialogs/vorlaith/mail/LetterItems.h"

using namespace MessageTypes;

CCB_CLASS(IMessageItem);

namespace
{
template <class Item>
MessageItemBase* Create(const char* layout)
{
    return Dialogs().Create<Item>(layout);
}

MessageItemBase* CreateReward(RewardMessageItem::Type type)
{
    // Two kinds share this layout, so the type has to be set here, before SetRecord hands over the
    // data.
    auto* item = Dialogs().Create<RewardMessageItem>("clan_quest_chest_message_item.ccbi");
    if (item)
        item->SetRewardType(type);
    return item;
}

/// Null for other types.
MessageItemBase* CreateFor(const std::string& type)
{
    if (type == MESSAGE_TYPE_TOPEVENT_OLD || type == MESSAGE_TYPE_GEM_REWARD || type == MESSAGE_TYPE_TOPEVENT_RESULT)
        return Create<GiftMessageItem>("gift_message_item.ccbi");
    if (type == NOTICE_TYPE_GLOBAL_NEWS)
        return Create<NewsMessageItem>("news_message_item.ccbi");
    if (type == MESSAGE_TYPE_PROMO_REWARD)
        return Create<PromoRewardMessageItem>("reward_message_item.ccbi");
    if (type == MESSAGE_TYPE_CRUSADE_RESULT)
        return CreateReward(RewardMessageItem::Type::CrusadeTournament);
    if (type == MESSAGE_TYPE_CLAN_QUEST_REWARD)
        return CreateReward(RewardMessageItem::Type::ClanQuestChest);
    return type == MESSAGE_TYPE_FROM_SUPPORT ? FromSupportItem::CreateItem() : nullptr;
}
} // namespace

void IMessageItem::SetRecord(const std::shared_ptr<IMessage>& message, int)
{
    auto& item = m_items[message->GetType()];
    // A type without an item leaves a null in the map, so creation is tried again next time.
    if (!item)
        item = CreateFor(message->GetType());
    if (m_item != item.get())
        removeAllChildren();
    m_item = item.get();
    if (!m_item)
        return;
    if (!m_item->parent())
        Layout::AddAndCenterInParent(this, m_item);
    m_item->SetData(message);
}

void IMessageItem::Release()
{
    if (m_item)
        m_item->Release();
}
