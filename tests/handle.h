#pragma once

/// Holds an object of the library and releases it with Destroy.
template <class Interface>
class Handle {
public:
    Handle() = default;
    Handle(const Handle&) = delete;
    Handle& operator=(const Handle&) = delete;
    ~Handle() {
        if (m_object)
            m_object->Destroy();
    }

    Interface* operator->() const { return m_object; }
    Interface* get() const { return m_object; }
    /// For a factory or Clone, which destroys what is held before.
    Interface** out() { return &m_object; }

private:
    Interface* m_object = nullptr;
};
