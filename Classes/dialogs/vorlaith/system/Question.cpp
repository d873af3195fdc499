/*
 * Puts a yes-or-no question on the screen and sees to it that no more than one of its two
 * callbacks runs. Ask chooses a plain or a priced window, gives it two functions that share one
 * Answer, and pushes it. s_openId keeps the id of the question shown last, by which Ask refuses to
 * put a second one on top. CloseWhen and Tell stand apart from this and use no Answer.
 */
#include "dialogs/vorlaith/system/Question.h"

#include "common/utils/StringUtils.h"
#include "consumables/ConsumablesManager.h"
#include "dialogs/vorlaith/framework/DialogManager.h"
#include "dialogs/vorlaith/info/ObjectWindows.h"
#include "dialogs/vorlaith/shop/SpendDialog.h"
#include "dialogs/vorlaith/system/ConfirmDialog.h"
#include "dialogs/vorlaith/system/SmallDialog.h"
#include "utils/Localization.h"
#include "utils/ResourceSprites.h"

namespace
{
int64_t s_openId = 0; // the element id of the question that waits for its answer

// Compares ids, not pointers, so a question that has been closed leaves no dangling pointer
// behind.
bool IsOneOpen()
{
    const CCBLayer* current = Dialogs().GetCurrentDialog();
    return current && current->GetElementId() == s_openId;
}

/// Runs the callback of the first answer, while the host is there.
class Answer
{
public:
    // Copies the question, which is often a temporary that ends with the call to Ask. The slot
    // holds a plain `this`, so an Answer must stay at one address.
    explicit Answer(const Question& question) : m_question(question)
    {
        if (question.host)
            m_hostClosed = question.host->GetCloseSignal().Connect([this] { m_isGiven = true; });
    }

    void Give(const std::function<void()> Question::*callback)
    {
        s_openId = 0; // the next question may be asked from this answer
        // Marked as given before the callback runs. A priced window reports its closing after a
        // yes as well, and that late no must find the answer taken.
        if (std::exchange(m_isGiven, true))
            return;
        if (m_question.*callback)
            (m_question.*callback)();
    }

private:
    Question m_question;
    ScopedConnection m_hostClosed;
    bool m_isGiven = false; // or the host has gone
};

CCBDialog* MakePlain(const Question& question, std::function<void()> yes, std::function<void()> no)
{
    ConfirmDialog* dialog = ConfirmDialog::Create();
    if (!dialog)
        return nullptr;
    dialog->SetTitle(question.title);
    dialog->SetMessage(question.message);
    dialog->SetButtonsCaption(question.yes.empty() ? tr("T_OK") : question.yes,
                              question.no.empty() ? tr("T_CANCEL") : question.no);
    dialog->SetButtonsColor(question.destroys ? ButtonColor::TabletRed : ButtonColor::TabletGreen,
                            ButtonColor::TabletBrown);
    dialog->ShowBackground(true);
    dialog->SetCallback(std::move(yes));
    dialog->SetCancelCallback(std::move(no));
    return dialog;
}

std::string WithItemName(const std::string& message, int consumableId)
{
    if (consumableId <= 0)
        return message;
    const int typeId = Consumables().GetConsumableInfo(consumableId).typeId;
    return utils::string::replace(message, "%param1%", TextFor("T_CONSUMABLE_", typeId));
}

CCBDialog* MakePriced(const Question& question, std::function<void()> yes, std::function<void()> no)
{
    SpendDialog* dialog = SpendDialog::Create(question.title, WithItemName(question.message, question.consumableId));
    if (!dialog)
        return nullptr;
    dialog->ShowBackground(true);
    dialog->SetVerb(question.yes);
    // When both an item and a price are set, the item wins and the price isn't shown.
    if (question.consumableId > 0)
        dialog->AddButton(question.consumableId, std::move(yes));
    else
        dialog->AddButton(question.price, std::move(yes));
    dialog->SetCloseCallback(std::move(no)); // comes after a yes too
    return dialog;
}
} // namespace

CCBDialog* Question::Ask() const
{
    if (IsOneOpen())
        return nullptr;
    // Shared, because both functions need the same m_isGiven; it lives as long as either of them
    // is kept.
    const auto answer = std::make_shared<Answer>(*this);
    const auto make = consumableId > 0 || !price.empty() ? MakePriced : MakePlain;
    CCBDialog* dialog = make(
        *this, [answer] { answer->Give(&Question::onYes); }, [answer] { answer->Give(&Question::onNo); });
    if (dialog && host)
        dialog->BelongTo(*host);
    // The lines below rely on PushDialog returning null whenever no window was made.
    if (!Dialogs().PushDialog(dialog))
        return nullptr;
    // Set only after a successful push, so a refused question doesn't count as open.
    s_openId = dialog->GetElementId();
    return dialog;
}

void CloseWhen(CCBDialog* question, std::function<bool()> isSettled)
{
    if (!question)
        return;
    // Asked again and again while the question is up, so whatever isSettled captures has to last
    // that long.
    const auto check = [question, isSettled = std::move(isSettled)](float) {
        if (isSettled())
            question->Close();
    };
    question->schedule(check, "CloseWhen", 0);
}

CCBDialog* Tell(const std::string& title, const std::string& message, const std::string& button)
{
    SmallDialog* dialog = SmallDialog::CreateForMessage(title, message);
    if (dialog)
        dialog->ShowBackground(true);
    // Without a name the button keeps the caption that SmallDialog gave it.
    if (dialog && !button.empty())
        dialog->SetButtonCaption(button);
    return Dialogs().PushDialog(dialog);
}

CCBDialog* Tell(const std::string& message)
{
    return Tell(tr("T_ERROR_WINDOW"), message);
}
