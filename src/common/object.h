#pragma once

#include <memory>

#include "common/sealed.h"

namespace velkor {

/// An object behind an interface of the library, from create() to Destroy().
template <class Interface>
class Object : public Interface, public TMemAligner<16> {
public:
    virtual ~Object() = default;
    int Destroy() final {
        delete this;
        return Ok;
    }
};

/// One that tells the identifier it was made for.
template <class Interface>
class IdentifiedObject : public Object<Interface> {
public:
    explicit IdentifiedObject(unsigned algId) : m_algId(algId) {}
    unsigned GetAlgId() const final { return m_algId; }

private:
    const unsigned m_algId;
};

/// An object that is released with its owner.
struct Release {
    void operator()(auto* object) const { object->Destroy(); }
};
template <class Interface>
using Owned = std::unique_ptr<Interface, Release>;

} // namespace velkor
