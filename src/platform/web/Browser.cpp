#include "web/Browser.h"
#include "log/Log.h"
#include "web/WebAddress.h"
#include <SDL_error.h>
#include <SDL_misc.h>
#include <fmt/format.h>

namespace Platform
{
namespace
{
BrowserSource system;
}

constinit BrowserSource* Browser::_source = &system;

void Browser::UseSystem() { _source = &system; }

bool BrowserSource::Open(const std::string& url) { return SDL_OpenURL(url.c_str()) == 0; } // one argument, no shell

bool OpenBrowser(const std::string& url)
{
    const auto address = WebAddress::Parse(url);
    if (address && Browser::Source().Open(url)) return true;
    Log::Write(LogLevel::Error, address ? fmt::format("OpenBrowser({}) - Can't open it", address->withoutQuery)
                                        : "OpenBrowser - No absolute http or https address");
    return false;
}
}
