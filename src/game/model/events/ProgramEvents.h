#pragma once
#include "core/BusEvent.h"
#include "locale/Languages.h"

namespace GameMain
{
// Events for the whole program.
struct ProgramEvents : Singleton<ProgramEvents>
{
    ProgramEvents()
    {
        LanguageChange = [] { return Instantiated() ? &Instance().EventLanguageChange : nullptr; };
    }

    EVENT_RAISED_BY(EventNotify, OnNotify, std::string /*message*/)
    EVENT_RAISED_BY(EventLanguageChange, OnLanguageChange)
    EVENT_RAISED_BY(EventOnExit, OnExit) // the account server's connection has ended during a login
};
}
