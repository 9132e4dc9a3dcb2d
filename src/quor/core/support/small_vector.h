#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <initializer_list>
#include <new>
#include <span>
#include <utility>

namespace quor::internal {

/// A vector that keeps its first N elements inside itself. It moves them by their bytes, as handles allow. An operation
/// that cannot get its memory throws `std::bad_alloc` and leaves the vector unchanged.
template <class T, unsigned N>
class small_vector {
public:
    using value_type = T;

    small_vector() noexcept {}
    small_vector(std::initializer_list<T> items) : small_vector(items.begin(), items.end()) {}
    explicit small_vector(std::span<T const> items) : small_vector(items.begin(), items.end()) {}
    template <std::forward_iterator Iterator>
    small_vector(Iterator first, Iterator last) : small_vector() {
        reserve(static_cast<size_t>(std::distance(first, last)));
        for (; first != last; ++first) emplace_back(*first);
    }
    small_vector(small_vector const& other) : small_vector(other.begin(), other.end()) {}
    small_vector(small_vector&& other) noexcept { take(other); }
    small_vector& operator=(small_vector other) noexcept {
        reset();
        take(other);
        return *this;
    }
    ~small_vector() { reset(); }

    T* data() noexcept { return data_; }
    T const* data() const noexcept { return data_; }
    T* begin() noexcept { return data_; }
    T const* begin() const noexcept { return data_; }
    T* end() noexcept { return data_ + size_; }
    T const* end() const noexcept { return data_ + size_; }
    size_t size() const noexcept { return size_; }
    size_t capacity() const noexcept { return capacity_; }
    bool empty() const noexcept { return size_ == 0; }

    T& operator[](size_t index) noexcept { return data_[index]; }
    T const& operator[](size_t index) const noexcept { return data_[index]; }
    T& front() noexcept { return data_[0]; }
    T const& front() const noexcept { return data_[0]; }
    T& back() noexcept { return data_[size_ - 1]; }
    T const& back() const noexcept { return data_[size_ - 1]; }

    void reserve(size_t count) {
        if (count > capacity_) grow(count);
    }

    /// Makes room for `count` more elements, growing geometrically.
    void reserve_more(size_t count) {
        if (count > capacity_ - size_) grow(std::max(size_ + std::min<size_t>(count, PTRDIFF_MAX), 2 * capacity_));
    }

    void push_back(T const& value) { emplace_back(T(value)); }
    void push_back(T&& value) { emplace_back(std::move(value)); }

    /// Without memory, the arguments keep what they hold. They are not elements of this vector.
    template <class... Args>
    void emplace_back(Args&&... args) {
        reserve_more(1);
        new (end()) T(std::forward<Args>(args)...);
        ++size_;
    }

    void insert(T const* position, T value) {
        auto const index = position - data_;
        push_back(std::move(value));
        std::rotate(data_ + index, end() - 1, end());
    }

    void erase(T const* first, T const* last) noexcept {
        if (first != last) truncate(std::move(data_ + (last - data_), end(), data_ + (first - data_)) - data_);
    }
    void erase(T const* position) noexcept { erase(position, position + 1); }
    void pop_back() noexcept { truncate(size_ - 1); }
    void clear() noexcept { truncate(0); }

    void resize(size_t count) {
        reserve(count);
        while (size_ < count) emplace_back();
        truncate(count);
    }

    void swap(small_vector& other) noexcept { std::swap(*this, other); }

private:
    static void relocate(T const* from, size_t count, void* to) noexcept { std::memcpy(to, from, count * sizeof(T)); }

    /// Apart, so that a caller whose elements fit stays short.
    [[gnu::noinline]] void grow(size_t capacity) {
        void* const old = data_ == inline_ ? nullptr : data_;
        void* const block = capacity <= PTRDIFF_MAX / sizeof(T) ? std::realloc(old, capacity * sizeof(T)) : nullptr;
        if (!block) throw std::bad_alloc();
        if (!old) relocate(inline_, size_, block);
        data_ = static_cast<T*>(block);
        capacity_ = capacity;
    }

    void truncate(size_t count) noexcept {
        T* const data = data_;
        size_t last = std::exchange(size_, count);
        while (last > count) data[--last].~T();
    }

    void reset() noexcept {
        clear();
        if (data_ != inline_) std::free(data_);
        data_ = inline_;
        capacity_ = N;
    }

    /// This vector is empty and inline.
    void take(small_vector& other) noexcept {
        size_ = std::exchange(other.size_, 0);
        if (other.data_ == other.inline_) return relocate(other.data_, size_, data_);
        data_ = std::exchange(other.data_, other.inline_);
        capacity_ = std::exchange(other.capacity_, N);
    }

    union {
        T inline_[N];
    };
    T* data_ = inline_;
    size_t size_ = 0;
    size_t capacity_ = N;
};

}  // namespace quor::internal
