/*
 * Fills the logger's settings when Init is called: Debug as lowest severity, categories on by
 * default, two battle categories named outright, and the output names.
 */
#pragma once

#include "common/utils/Logger.h"

/// The game's log settings: everything is logged.
class QXLoggerIniter final : public ILogger::Initializer
{
public:
    void Init(ILogger::Settings& settings) override
    {
        settings.categories = {{"Battle:BattlePlayback", true}, {"Battle:BattlePlayback:Callback", true}};
        settings.minSeverity = ILogger::Debug;
        settings.defaultEnabled = true;
        settings.tag = "Vorlaith";
        settings.severityNames = {"DBG", "INF", "WRN", "ERR", "CRT"};
    }
};
