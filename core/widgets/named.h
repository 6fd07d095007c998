#pragma once

/// A new widget or layout with its object name, by which style sheets and tests find it.
template <class Object> Object* named(const char* name, Object* object) {
    object->setObjectName(name);
    return object;
}
