#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// What shows web pages. Tests put their own behind it.
struct BrowserSource
{
    virtual ~BrowserSource() = default;
    virtual bool Open(const std::string& url);            // the system's browser
    virtual void ViewCalled(std::string_view /*call*/) {} // what web views are told, in order: "load:https://..."
};

// False, and one log line, for all but absolute http and https addresses.
bool OpenBrowser(const std::string& url);

class Browser
{
public:
    static BrowserSource& Source() { return *_source; }
    static void Use(BrowserSource& source) { _source = &source; }
    static void UseSystem();

private:
    static BrowserSource* _source;
};
}
