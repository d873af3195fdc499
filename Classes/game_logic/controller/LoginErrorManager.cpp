#include "game_logic/controller/LoginErrorManager.h"

#include "common/utils/JsonHelper.h"
#include "common/utils/Schedule.h"
#include "engine/base/Scheduler.h"
#include "engine/files/Store.h"
#include "game_logic/controller/GameController.h"
#include "game_logic/controller/Wiring.h"
#include "network/GameProtocol.h"
#include "utils/Localization.h"
#include "utils/Settings.h"
#include "utils/StatManager.h"

#include <array>
#include <map>

namespace store = engine::store;

namespace
{
enum Text
{
    Header,
    Message,
    TryButton,
    SupportButton,
    TextCount
};

constexpr const char* c_answerKey = "SupportAnswer"; // the event that tells of it
constexpr const char* c_wantsSupport = "supportWindow.show";

using MsgTexts = std::array<std::string, TextCount>;

/// Where the translated texts are stored; also their names in the locale.
constexpr std::array<const char*, TextCount> c_textKeys = {"T_LOGIN_ERROR_HEADER", "T_LOGIN_ERROR_MSG",
                                                           "T_LOGIN_ERROR_TRY", "T_LOGIN_ERROR_SUPPORT"};

/// Serve until the game data has been loaded once.
std::map<std::string, MsgTexts>& BuiltInTexts()
{
    static std::map<std::string, MsgTexts> texts = {
        {"ru",
         {"Не удалось загрузить игру.", "Жми кнопку \"Поддержка\", чтобы отправить нам сообщение об ошибке.",
          "Продолжить", "Поддержка"}},
        {"en", {"Loading failed.", "Tap \"Support\" button to report this problem.", "Continue", "Support"}},
        {"de", {"Laden fehlgeschlagen", "Tippe auf \"Support\", um einen Fehler zu melden.", "Weiter", "Support"}},
        {"es",
         {"Error en la carga", "Presiona el botón «Soporte» para enviar un informe del error.", "Continuar",
          "Soporte"}},
        {"fr",
         {"Échec du chargement", "Touchez le bouton \"Assistance\" pour envoyer le rapport d'erreur.", "Continuer",
          "Assistance"}},
        {"it",
         {"Caricamento non riuscito", "Tocca il pulsante \"Assistenza\" per inviare l’avviso di errore.", "Continua",
          "Assistenza"}},
        {"jp",
         {"ロードに失敗しました", "「サポート」ボタンをタップして不具合を報告してください。", "続行", "サポート"}},
        {"ko", {"로딩 실패", "게임 충돌 보고를 보내고 싶으실 경우 “지원” 버튼을 탭하십시오.", "계속", "지원"}},
        {"pt",
         {"Falha no carregamento", "Toque no botão de «Assistência» para relatar o erro.", "Continuar", "Assistência"}},
        {"zx", {"载入失败", "轻点“支持”按钮以发送崩溃报告。", "继续", "支持"}},
        {"ch", {"载入失败", "轻点“支持”按钮以发送崩溃报告。", "继续", "支持"}},
    };
    return texts;
}

const char* GetText(Text text)
{
    std::map<std::string, MsgTexts>& texts = BuiltInTexts();
    const std::string language = Localization::RemapLocaleId(LoginErrorManager::GetLang());
    std::string& current = texts.try_emplace(language, texts.at("en")).first->second[text];
    const std::string stored = store::get(c_textKeys[text], "");
    if (!stored.empty())
        current = stored;
    return current.c_str();
}

int ReadLimit(const JsonValue& settings, const char* name, int fallback)
{
    JsonHelper::ReadInt(settings, name, fallback);
    return fallback;
}
} // namespace

unsigned long LoginErrorManager::GetCrashCount()
{
    return unsigned(store::get("CrashCount", 0));
}

void LoginErrorManager::SetCrashCount(unsigned long count)
{
    store::set("CrashCount", int(count));
}

unsigned long LoginErrorManager::GetCrashCountLimit()
{
    return unsigned(store::get("CrashCountLimit", 3));
}

void LoginErrorManager::RememberAnswer(bool wantsSupport)
{
    store::set(c_answerKey, wantsSupport ? c_wantsSupport : "supportWindow.cancel");
    store::flush();
}

bool LoginErrorManager::GetEnabled()
{
    return store::get("LoginErrorEnabled", true);
}

int LoginErrorManager::GetResetTimeout()
{
    return store::get("LoginErrorTimeout", 15);
}

std::string LoginErrorManager::GetLang()
{
    return Settings::GetClientLanguage();
}

const char* LoginErrorManager::GetHeaderText()
{
    return GetText(Header);
}

const char* LoginErrorManager::GetMsgText()
{
    return GetText(Message);
}

const char* LoginErrorManager::GetTryButtonText()
{
    return GetText(TryButton);
}

const char* LoginErrorManager::GetSupportButtonText()
{
    return GetText(SupportButton);
}

LoginErrorManager::LoginErrorManager(GameProtocol* protocol)
{
    if (!protocol)
        return;
    // A failure that the protocol reports is no crash.
    m_statusConnection = protocol->GetProtocolChangedStatusSignal().Connect([protocol] {
        const GameProtocol::Status& status = protocol->GetStatus();
        if (status.code == GameProtocol::StatusCode::Failed || status.error != GameProtocol::Error::Ok)
            SetCrashCount(0);
        const std::string answer = store::get(c_answerKey, "");
        if (status.code != GameProtocol::StatusCode::Ok || answer.empty())
            return;
        store::set(c_answerKey, "");
        const bool wantsSupport = answer == c_wantsSupport;
        gc()->GetStatManager()->Event(answer, wantsSupport ? StatManager::Parameters{{"why", "crashes"}}
                                                           : StatManager::Parameters{});
    });
}

LoginErrorManager::~LoginErrorManager()
{
    engine::Scheduler::instance().unscheduleAll(this);
}

void LoginErrorManager::OnGotLibData(const JsonValue& root)
{
    if (const JsonValue* settings = JsonHelper::TryGetValue(JsonHelper::GetObject(root, "rule"), "LoginErrorSettings"))
    {
        store::set("CrashCountLimit", ReadLimit(*settings, "CrashCountLimit", 3));
        store::set("LoginErrorTimeout", ReadLimit(*settings, "LoginErrorTimeout", 15));
        store::set("LoginErrorEnabled", ReadLimit(*settings, "LoginErrorEnabled", 1) > 0);
    }
    for (const char* key : c_textKeys)
        store::set(key, tr(key));

    ScheduleOnce([](float) { SetCrashCount(0); }, this, float(GetResetTimeout()), "LoginErrorManager - reset timeout");
}

GAME_MANAGER(LoginErrorManager);
