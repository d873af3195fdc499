/*
 * Gathers ad records in a pool and sends them to analytics as one batch when a short countdown
 * ends. Add fills the pool and starts the countdown; Flush empties the pool and turns each valid
 * record into an event.
 */
#include "ads/AdLog.h"

#include "common/utils/Logger.h"
#include "common/utils/Schedule.h"
#include "common/utils/Time.h"
#include "game_logic/controller/GameController.h"
#include "network/CredentialsManager.h"
#include "utils/StatManager.h"

#include <utility>

namespace
{
constexpr const char* c_flushTimer = "ad_log_pool_flush";
constexpr float c_flushDelay = 2;
} // namespace

AdLog::~AdLog()
{
    // The timer's callback holds this object, so it must not outlive it.
    Unschedule(c_flushTimer, this);
}

void AdLog::Add(Record record)
{
    // Only the last waiting record is compared: A, A keeps one, while A, B, A keeps all three.
    if (!m_pool.empty() && m_pool.back() == record)
        return;
    m_pool.push_back(std::move(record));
    // A clock that was set back must not hold the first record for ever.
    if (const int64_t now = TimeSeconds(); m_flushTime < now || m_pool.size() == 1)
    {
        m_flushTime = now;
        ScheduleOnce([this](float) { Flush(); }, this, c_flushDelay, c_flushTimer);
    }
}

void AdLog::Flush()
{
    const std::string userId = CredentialsManager::Instance()->GetUserId();
    // The pool is emptied before the loop, so a record added during sending joins the next batch.
    for (const Record& record : std::exchange(m_pool, {}))
    {
        const char* name = Ad::GetLogName(record.log);
        const char* format = Ad::GetFormatName(record.format);
        if (!*name || (!*format && record.format != Ad::Format::None))
            continue;

        StatManager::Parameters parameters{{"uid", userId}, {"ad_format", format}};
        if (!record.placement.empty())
            parameters["placement"] = record.placement;
        if (!record.customParameter.empty())
            parameters["custom_parameter"] = record.customParameter;
        LoggerDoLog(ILogger::Debug, "AdsController", R"(AdLog: "%s", "%s", "%s", "%s")", name, format,
                    record.placement.c_str(), record.customParameter.c_str());
        gc()->GetStatManager()->Event(name, parameters, ".user.");
    }
}
