#pragma once
#include <string>
#include <string_view>

namespace Platform
{
// Opens web pages. Tests use their own.
struct BrowserSource
{
    virtual ~BrowserSource() = default;
    virtual bool Open(const std::string& url); // in the system's browser
    // Called for each call of a web view, such as "load:https://...", so that tests can check them.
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
