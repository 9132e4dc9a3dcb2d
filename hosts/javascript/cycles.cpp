#include "hosts/javascript/cycles.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <unordered_map>
#include <utility>
#include <vector>

#include "hosts/javascript/function.h"
#include "hosts/javascript/heap.h"
#include "hosts/javascript/proxy.h"
#include "quor/core/support/small_vector.h"

// A script's function keeps its variables, their proxies keep objects of the runtime, and one of those may keep the
// function. Neither side sees the whole cycle: the runtime counts references, and the interpreter keeps whatever the
// runtime does.
//
// So while the interpreter collects, each object that leads to a function has a stand-in there. The object's proxy
// keeps it, and it keeps the function, or the stand-ins of what the object holds. A stand-in also stays if anything
// else refers to the object. Where the interpreter finds one that nobody needs, the object's proxy lets go of the
// object. That ends as any other does, while the functions can still be called, and they go with it.

namespace kestrimor::javascript {
namespace {

using internal::object_kind;
using internal::object_value;

constexpr char kStandIn[] = DUK_HIDDEN_SYMBOL("standIn");

// Places on the stack.
constexpr duk_idx_t kPrototype = 0;
constexpr duk_idx_t kStandIns = 1;

/// An object that can be part of a cycle.
struct Node {
    object_value* object;
    Kept* function;  ///< What the object is a callable over; else null.
    void* proxy = nullptr;
    void* stand_in = nullptr;
    internal::small_vector<uint32_t, 2> holders = {};  ///< Once for each reference.
    uint32_t known_references = 0;                     ///< Those, and the proxy's.
    duk_uarridx_t stand_in_length = 0;
    bool is_held_elsewhere = false;
    bool leads_to_function = false;
    bool is_unneeded = false;
};

/// A look at many objects takes its time. So the next one waits until the runtime keeps that many functions more than
/// it has kept at any time since. That number falls with each collection.
constinit size_t g_growth = 0;
constinit size_t g_fewest = 0;

bool is_look_due() {
    g_fewest = std::min(g_fewest, callable_count());
    return callable_count() >= g_fewest + g_growth || --g_growth == 0;
}

void put_off_next_look(size_t object_count) {
    // Until then, the process must get by with the files that scopes have left open.
    constexpr size_t kMaxGrowth = 512;
    constexpr size_t kObjectsPerFunction = 256;
    g_growth = std::min(object_count / kObjectsPerFunction, kMaxGrowth);
    g_fewest = callable_count();
}

/// Unlocks the latest first: an object lives for sure while the one that led to it is locked.
struct Locks : std::vector<std::unique_lock<internal::spin_lock>> {
    ~Locks() {
        while (!empty()) pop_back();
    }
};

class Collection {
public:
    void run();

private:
    bool look();
    Node& node_of(object_value* object);
    void find_leading();

    void make_stand_ins(duk_context* context);
    void collect(duk_context* context);

    /// A finalizer, since no other runs before it ends: what the interpreter finds unneeded stays until then. So
    /// without memory for a finalizer, no function is lost. This one needs none.
    static duk_ret_t sweep(duk_context* context);

    bool is_certain() const;

    std::vector<Node> nodes_;
    std::unordered_map<object_value*, size_t> places_;
    std::vector<Node*> leading_;  ///< To functions.
    std::vector<Any> ended_;
};

Node& Collection::node_of(object_value* object) {
    auto const [place, is_new] = places_.try_emplace(object, nodes_.size());
    if (is_new) nodes_.push_back({object, function_behind(*internal::borrowed<Any>(object))});
    return nodes_[place->second];
}

/// Locks all the objects at once, so that nobody takes one out of another meanwhile. False if one is being changed.
bool Collection::look() {
    constexpr internal::kind_set kKinds{object_kind::callable, object_kind::class_,   object_kind::computed,
                                        object_kind::hash_map, object_kind::hash_set, object_kind::instance,
                                        object_kind::list,     object_kind::tuple};
    auto const can_end = [&](object_value const* object) {
        return object && kKinds.contains(object->type()) && !object->is_static();
    };
    for (auto const& [object, proxy] : proxies()) {
        if (!can_end(object)) continue;
        Node& node = node_of(object);
        node.proxy = proxy;
        node.known_references = 2;  // The proxy's and its target's.
    }

    Locks locks;
    std::vector<object_value*> held;
    for (uint32_t place = 0; place < nodes_.size(); ++place) {
        object_value const& holder = *nodes_[place].object;
        if (!locks.emplace_back(holder.lock(), std::try_to_lock)) return false;
        held.clear();
        holder.append_held_unsafe(held);
        for (object_value* const object : held) {
            if (!can_end(object)) continue;
            Node& node = node_of(object);
            node.holders.push_back(place);
            ++node.known_references;
        }
    }
    for (Node& node : nodes_) node.is_held_elsewhere = node.object->reference_count() != node.known_references;
    put_off_next_look(nodes_.size());
    return true;
}

void Collection::find_leading() {
    auto const add = [this](Node& node) {
        if (!std::exchange(node.leads_to_function, true)) leading_.push_back(&node);
    };
    for (Node& node : nodes_)
        if (node.function) add(node);
    for (size_t i = 0; i < leading_.size(); ++i)
        for (uint32_t const holder : leading_[i]->holders) add(nodes_[holder]);
}

/// The finalizer of the stand-ins.
duk_ret_t note_unneeded(duk_context* context) {
    static_cast<Node*>(companion_of(duk_get_heapptr(context, 0)).partner)->is_unneeded = true;
    return 0;
}

void Collection::make_stand_ins(duk_context* context) {
    for (duk_uarridx_t index = 0; index < leading_.size(); ++index) {
        Node& node = *leading_[index];
        duk_push_array(context);
        duk_dup(context, kPrototype);
        duk_set_prototype(context, -2);
        node.stand_in = duk_get_heapptr(context, -1);
        companion_of(node.stand_in).partner = &node;
        duk_put_prop_index(context, kStandIns, index);
    }
    auto const append = [&](Node& holder, void* held) {
        duk_push_heapptr(context, holder.stand_in);
        duk_push_heapptr(context, held);
        duk_put_prop_index(context, -2, holder.stand_in_length++);
        duk_pop(context);
    };
    for (Node* const node : leading_) {
        for (uint32_t const holder : node->holders) append(nodes_[holder], node->stand_in);
        if (node->function) append(*node, node->function->get());
        if (!node->proxy) continue;
        duk_push_heapptr(context, companion_of(node->proxy).partner);
        duk_push_heapptr(context, node->stand_in);
        duk_put_prop_string(context, -2, kStandIn);
        duk_pop(context);
    }
    for (duk_uarridx_t index = 0; index < leading_.size(); ++index)
        if (!leading_[index]->is_held_elsewhere) duk_del_prop_index(context, kStandIns, index);
}

duk_ret_t Collection::sweep(duk_context* context) {
    Collection const& self = *static_cast<Collection*>(companion_of(duk_get_heapptr(context, 0)).partner);
    for (Node const* const node : self.leading_)
        if (node->function) node->function->leave(context);
    duk_gc(context, 0);
    for (Node const* const node : self.leading_)
        if (node->function) node->function->hold_again(context);
    return 0;
}

/// False if somebody has followed a weak reference meanwhile.
bool Collection::is_certain() const {
    return std::ranges::none_of(leading_, [](Node const* node) {
        // The others may have gone.
        bool const lives = node->proxy || node->function;
        return node->is_unneeded && lives && node->object->reference_count() != node->known_references;
    });
}

void Collection::collect(duk_context* context) {
    duk_push_object(context);
    duk_push_c_function(context, note_unneeded, 1);
    duk_set_finalizer(context, kPrototype);
    duk_push_bare_array(context);
    bool const succeeds = attempt(context, [this](duk_context* active) {
        make_stand_ins(active);
        // Its end starts the sweep.
        duk_push_object(active);
        companion_of(duk_get_heapptr(active, -1)).partner = this;
        duk_push_c_function(active, sweep, 1);
        duk_set_finalizer(active, -2);
        duk_pop(active);
    });
    duk_push_undefined(context);
    duk_set_finalizer(context, kPrototype);

    bool const lets_go = succeeds && is_certain();
    for (Node const* const node : leading_) {
        if (!node->proxy || !proxies().contains(node->object)) continue;
        duk_push_heapptr(context, companion_of(node->proxy).partner);
        duk_del_prop_string(context, -1, kStandIn);
        duk_pop(context);
        if (lets_go && node->is_unneeded) weaken_proxy(node->object, ended_.emplace_back());
    }
}

void Collection::run() {
    in_javascript([this](duk_context* context) {
        if (is_look_due() && look()) find_leading();
        collect(context);
    });
    if (ended_.empty()) return;
    ended_.clear();
    // Now that the functions have gone, their variables can.
    in_javascript([](duk_context* context) { duk_gc(context, 0); });
}

}  // namespace

void count_scope() {
    constexpr int kScopesPerCollection = 128;
    static constinit std::atomic<int> count = 0;
    if (++count % kScopesPerCollection != 0) return;
    try {
        Collection().run();
    } catch (...) {
        // Out of memory. The next one may do better.
    }
}

}  // namespace kestrimor::javascript
