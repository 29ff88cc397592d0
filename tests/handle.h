#pragma once

#include <utility>

/// Holds an object of the library and releases it with Destroy.
template <class Interface>
class Handle {
public:
    Handle() = default;
    Handle(Handle&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    Handle& operator=(Handle other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }
    ~Handle() {
        if (m_object)
            m_object->Destroy();
    }

    explicit operator bool() const { return m_object; }
    Interface& operator*() const { return *m_object; }
    Interface* operator->() const { return m_object; }
    Interface* get() const { return m_object; }
    /// For a factory or Clone, which destroys what is held before.
    Interface** out() { return &m_object; }

private:
    Interface* m_object = nullptr;
};
