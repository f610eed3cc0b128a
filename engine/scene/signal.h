#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/scene/node.h"

// Tells whoever listens. Listeners may come, go and even free the teller while it speaks.
template <class... Told> class Signal {
public:
    using Heard = std::function<void(Told...)>;

    // For as long as the signal lives.
    void connect(Heard heard) { listeners.push_back(std::make_shared<Listener>(Listener{{}, false, std::move(heard)})); }
    // Until the node is gone.
    void connect(const Node &node, Heard heard) {
        listeners.push_back(std::make_shared<Listener>(Listener{node.life(), true, std::move(heard)}));
    }
    void emit(Told... told) const {
        const auto now = listeners;  // a copy of pointers: the list may change below
        for (const auto &listener : now)
            if (!listener->bound || !listener->life.expired()) listener->heard(told...);
        for (size_t i = listeners.size(); i-- > 0;)
            if (listeners[i]->bound && listeners[i]->life.expired()) listeners.erase(listeners.begin() + long(i));
    }
    bool empty() const { return listeners.empty(); }

private:
    struct Listener {
        std::weak_ptr<const Node *> life;
        bool bound;
        Heard heard;
    };
    mutable std::vector<std::shared_ptr<Listener>> listeners;
};
