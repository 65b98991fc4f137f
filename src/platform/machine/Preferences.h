#pragma once
#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

namespace Platform
{
using PreferenceValue = std::variant<int32_t, float, std::string>;

// Stores preferences in a file, or without one in memory only. Tests derive from it to see the calls.
class PreferenceStore
{
public:
    explicit PreferenceStore(std::string file = {});
    virtual ~PreferenceStore() = default;
    virtual std::optional<PreferenceValue> Find(std::string_view key) const;
    virtual void Set(std::string_view key, PreferenceValue value);
    virtual void Remove(std::string_view key);
    virtual void Save() { _nextWrite = 0; } // the next WriteChanges() doesn't wait after a failed write
    void WriteChanges();                    // a failed write is tried again some seconds later
    void Close();                           // writes the last changes; waits a moment if another program is writing

private:
    using Values = std::map<std::string, PreferenceValue, std::less<>>;
    Values Read(std::string_view text) const;
    static std::string ToText(const Values& values);
    bool Write();

    std::string _file; // empty = none
    Values _values;
    // Changes since the last write, none = removed. Only these are written, because other programs may change the file,
    // too.
    std::map<std::string, std::optional<PreferenceValue>> _changes;
    double _nextWrite = 0; // earliest real time of the next write after a failed one
};

// Values that the game remembers between starts, by any key. A change counts at once and is on disk at the end of the
// frame.
class Preferences
{
public:
    // A missing value and one of another type read as the default.
    static int32_t Get(std::string_view key, int32_t byDefault) { return Find(key, byDefault); }
    static float Get(std::string_view key, float byDefault) { return Find(key, byDefault); }
    static std::string Get(std::string_view key, std::string_view byDefault)
    {
        return Find(key, std::string(byDefault));
    }
    static bool Has(std::string_view key) { return Store()->Find(key).has_value(); }
    static void Set(std::string_view key, PreferenceValue value) { Store()->Set(key, std::move(value)); }
    static void Remove(std::string_view key) { Store()->Remove(key); }
    static void Save() { Store()->Save(); } // at the end of this frame, also shortly after a failed write

    static void Use(PreferenceStore& store);
    static void UseMemory(); // an empty store without a file, as before the first `Use`
    static void WriteChanges() { Store()->WriteChanges(); }
    static void Close() { Store()->Close(); }

private:
    template<class T> static T Find(std::string_view key, T byDefault)
    {
        const auto found = Store()->Find(key);
        const T* value = found ? std::get_if<T>(&*found) : nullptr;
        return value ? *value : byDefault;
    }
    static PreferenceStore*& Store();
};
}
