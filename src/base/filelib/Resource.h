#pragma once
#include "filelib/Crc32.h"
#include "runtime/Enumeration.h"
#include <optional>
#include <string>
#include <utility>

namespace VuriZaz
{
// Counts the references to an object without owning it: the first one calls OnConstruct(), releasing the last one calls
// OnSelfDestruct().
class ReferenceObject
{
public:
    virtual ~ReferenceObject() = default;
    void AddReference();
    void AddReferenceOnly() { _refCount++; } // without OnConstruct()
    void Dispose();                          // releases one reference
    int32_t GetReferenceCount() const { return _refCount; }
    bool CanDestroy() const { return _refCount < 1; }

protected:
    virtual void OnConstruct() {}
    virtual void OnSelfDestruct() {}

private:
    int32_t _refCount = 0;
};

// STATE_LOAD and STATE_FREE aren't used.
ENUMERATION(EState, int32_t, STATE_EMPTY, STATE_ERROR, STATE_EXISTS, STATE_LOAD, STATE_FREE)

// The contents of a file, read with the first reference.
class Resource : public ReferenceObject
{
public:
    explicit Resource(std::string fileName) : _fileName(std::move(fileName)) {}
    const std::string& GetFileName() const { return _fileName; }
    void SetFileName(std::string fileName) { _fileName = std::move(fileName); }
    EState State() const { return _state; } // STATE_EXISTS once it's read, STATE_ERROR if that has failed
    bool IsData() const { return _state != EState::STATE_EMPTY; } // true after an attempt to read it
    virtual bool IsEmpty() const = 0;                             // has no contents

    // Types are the hashes of their names.
    static int32_t StringToType(std::string_view name) { return Crc32::GetHash(name); }
    virtual bool IsType(int32_t type) const { return type == StringToType("Resource"); }

    void Load(); // does nothing after an earlier attempt
    void Reload();
    void Clear();

    static inline bool DeleteImmediately = false; // whether the contents are cleared with the last reference

protected:
    // Reads the contents; `bytes` is empty if the file doesn't exist. Returns false on failure.
    virtual bool OnLoad(const std::optional<std::string>& bytes) = 0;
    virtual void OnClear() = 0;
    void OnConstruct() override { Load(); }
    void OnSelfDestruct() override;

private:
    std::string _fileName;
    EState _state = EState::STATE_EMPTY;
};

// A smart pointer that holds one reference.
template<class T> class ResourceRef
{
public:
    ResourceRef(T* object = nullptr) : _object(object)
    {
        if (_object) _object->AddReference();
    }
    ResourceRef(const ResourceRef& other) : ResourceRef(other._object) {}
    ResourceRef& operator=(ResourceRef other)
    {
        std::swap(_object, other._object);
        return *this;
    }
    ~ResourceRef()
    {
        if (_object) _object->Dispose();
    }
    T* Get() const { return _object; }
    T* operator->() const { return _object; }
    explicit operator bool() const { return _object; }

private:
    T* _object;
};
}
