#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// Opens web pages. Tests use their own.
struct BrowserSource
{
    virtual ~BrowserSource() = default;
    virtual bool Open(const std::string& url); // the system's browser
    // Reports the calls of web views, in order: "load:https://...".
    virtual void ViewCalled(std::string_view /*call*/) {}
};

// Opens an address in the system's browser. Returns false, with a line in the log, on failure and for all but absolute
// http and https addresses.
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
