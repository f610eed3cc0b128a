#pragma once
#include <algorithm>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <type_traits>
#include <utility>
#include <vector>

// A map that is walked in the order in which its keys came. Erasing keeps the order of the rest; a key that comes
// back goes to the end. Order is part of what two peers compare, so nothing that decides a match sits in a hash map
// of the standard library.
//
// A pointer or reference to a value holds until the next insertion.
template <class K, class V> class OrderedMap {
public:
    struct Entry {
        K key{};
        V value{};
        bool kept = true;
    };

    template <class E> class Walker {
    public:
        Walker(E *at, E *end) : at(at), end(end) { skip(); }
        E &operator*() const { return *at; }
        E *operator->() const { return at; }
        Walker &operator++() {
            ++at;
            skip();
            return *this;
        }
        bool operator!=(const Walker &other) const { return at != other.at; }
        bool operator==(const Walker &other) const { return at == other.at; }

    private:
        void skip() {
            while (at != end && !at->kept) ++at;
        }
        E *at;
        E *end;
    };

    OrderedMap() = default;
    OrderedMap(std::initializer_list<std::pair<K, V>> pairs) {
        for (const std::pair<K, V> &pair : pairs) (*this)[pair.first] = pair.second;
    }

    auto begin() { return Walker<Entry>(entries.data(), entries.data() + entries.size()); }
    auto end() { return Walker<Entry>(entries.data() + entries.size(), entries.data() + entries.size()); }
    auto begin() const { return Walker<const Entry>(entries.data(), entries.data() + entries.size()); }
    auto end() const { return Walker<const Entry>(entries.data() + entries.size(), entries.data() + entries.size()); }

    int32_t size() const { return count; }
    bool empty() const { return count == 0; }
    bool contains(const K &key) const { return place(key) >= 0; }

    V *find(const K &key) {
        const int32_t at = place(key);
        return at < 0 ? nullptr : &entries[size_t(at)].value;
    }
    const V *find(const K &key) const {
        const int32_t at = place(key);
        return at < 0 ? nullptr : &entries[size_t(at)].value;
    }
    V get(const K &key, V fallback = V{}) const {
        const V *found = find(key);
        return found ? *found : fallback;
    }
    // The value of the key, made anew at the end when it isn't there.
    V &operator[](const K &key) {
        if (V *found = find(key)) return *found;
        if (index.size() < 2 * (entries.size() + 1)) rebuild();
        entries.push_back({key, V{}, true});
        ++count;
        index[free_place(key)] = int32_t(entries.size());
        return entries.back().value;
    }
    bool erase(const K &key) {
        const int32_t at = place(key);
        if (at < 0) return false;
        entries[size_t(at)].kept = false;
        entries[size_t(at)].value = V{};
        if (--count == 0) clear();
        return true;
    }
    void clear() {
        entries.clear();
        index.assign(index.size(), 0);
        count = 0;
    }
    std::vector<K> keys() const {
        std::vector<K> result;
        result.reserve(size_t(count));
        for (const Entry &entry : *this) result.push_back(entry.key);
        return result;
    }
    std::vector<K> sorted_keys() const {
        std::vector<K> result = keys();
        std::sort(result.begin(), result.end());
        return result;
    }

private:
    static uint64_t mixed(const K &key) {
        uint64_t hash;
        if constexpr (std::is_integral_v<K> || std::is_enum_v<K>) hash = uint64_t(key);
        else hash = uint64_t(std::hash<K>{}(key));
        hash *= 0x9E3779B97F4A7C15ull;
        return hash ^ hash >> 32;
    }
    int32_t place(const K &key) const {
        if (index.empty()) return -1;
        const size_t mask = index.size() - 1;
        for (size_t i = size_t(mixed(key)) & mask; index[i] != 0; i = (i + 1) & mask) {
            const Entry &entry = entries[size_t(index[i] - 1)];
            if (entry.kept && entry.key == key) return index[i] - 1;
        }
        return -1;
    }
    size_t free_place(const K &key) const {
        const size_t mask = index.size() - 1;
        size_t i = size_t(mixed(key)) & mask;
        while (index[i] != 0) i = (i + 1) & mask;
        return i;
    }
    // Drops what was erased and makes room for as many again.
    void rebuild() {
        size_t kept = 0;
        for (size_t i = 0; i < entries.size(); ++i) {
            if (!entries[i].kept) continue;
            if (kept != i) entries[kept] = std::move(entries[i]);
            ++kept;
        }
        entries.resize(kept);
        size_t places = 8;
        while (places < 4 * (kept + 1)) places *= 2;
        index.assign(places, 0);
        for (size_t i = 0; i < kept; ++i) index[free_place(entries[i].key)] = int32_t(i + 1);
    }

    std::vector<Entry> entries;
    std::vector<int32_t> index;  // entry + 1, 0 where free; an erased entry keeps its place until the next rebuild
    int32_t count = 0;
};
