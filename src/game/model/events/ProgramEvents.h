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

    BUS_EVENT(EventNotify, OnNotify, std::string /*message*/)
    BUS_EVENT(EventLanguageChange, OnLanguageChange)
    BUS_EVENT(EventOnExit, OnExit)
};
}
