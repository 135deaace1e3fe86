// A pool of copies of a template. Copies that are no longer needed are kept and reused.
#pragma once

#include <deque>
#include <functional>

#include "stage/core/describe.h"
#include "stage/scene/object.h"

namespace Foundation {

template <class T>
class Pool final {
public:
    // Unused copies are kept below a hidden object of the pool. `onNew` is called once for each copy, before it is
    // used.
    Pool(const T& itemPrefab, stage::Object& parent, int capacity, std::function<void(T&)> onNew = {})
        : _itemPrefab(const_cast<T*>(&itemPrefab)), _parentObject(&parent), _onNew(std::move(onNew)) {
        _poolRoot = &stage::Object::Create("[" + itemPrefab.GetType().Name() + "] Pool", &parent);
        _poolRoot->Hide();
        for (int i = 0; i < capacity; ++i) Return(Copy(*_poolRoot));
    }
    ~Pool() {
        if (_poolRoot) _poolRoot->Destroy();
    }
    Pool(const Pool&) = delete;
    Pool& operator=(const Pool&) = delete;

    // Returns an active copy, as the last child of `parent`.
    T& GetNext() {
        T* item = nullptr;
        while (!item && !_items.empty()) {
            item = _items.front().Get();
            _items.pop_front();
        }
        if (!item) item = &Copy(*_parentObject);
        item->GetObject().SetParent(_parentObject.Get(), stage::Reparent::KeepLocal);
        item->GetObject().Show();
        return *item;
    }
    void Return(T& item) {
        item.GetObject().Hide();
        item.GetObject().SetParent(_poolRoot.Get(), stage::Reparent::KeepLocal);
        _items.emplace_back(&item);
    }

private:
    T& Copy(stage::Object& parent) const {
        T& copy = *_itemPrefab->GetObject().Clone(&parent).template Find<T>();
        if (_onNew) _onNew(copy);
        return copy;
    }

    stage::Ref<T> _itemPrefab;
    stage::Ref<stage::Object> _parentObject;
    std::function<void(T&)> _onNew;
    stage::Ref<stage::Object> _poolRoot;
    std::deque<stage::Ref<T>> _items;
};

}  // namespace Foundation
