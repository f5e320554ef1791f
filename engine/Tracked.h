#pragma once
#include <atomic>
#include <cstdint>
#include <utility>

namespace engine {

/// Tells whether an object still lives, also after the object itself is gone. Threads may pass it to each other, as
/// with events.
class Lifeline {
public:
    Lifeline() = default;
    Lifeline(const Lifeline& other) noexcept : life_(other.life_) {
        if (life_) life_->holders.fetch_add(1, std::memory_order_relaxed);
    }
    Lifeline(Lifeline&& other) noexcept : life_(std::exchange(other.life_, nullptr)) {}
    Lifeline& operator=(Lifeline other) noexcept {
        std::swap(life_, other.life_);
        return *this;
    }
    ~Lifeline() {
        if (life_ && life_->holders.fetch_sub(1, std::memory_order_acq_rel) == 1) delete life_;
    }

    bool alive() const noexcept { return life_ && life_->alive.load(std::memory_order_acquire); }
    /// The same life; an object that was destroyed and created again has another one.
    friend bool operator==(const Lifeline& a, const Lifeline& b) noexcept { return a.life_ == b.life_; }

private:
    friend class Tracked;
    struct Life {
        std::atomic<std::uint32_t> holders = 1;
        std::atomic<bool> alive = true;
    };
    Life* life_ = nullptr;
};

/// First base of everything that can receive signals or that a WeakRef can refer to: plain objects and components. Its
/// Lifeline is made when lifeline() is first called, which may be inside its own constructor. If two threads use an
/// object, that has to happen before the second one begins.
class Tracked {
public:
    Tracked() = default;
    Tracked(const Tracked&) noexcept {}  // a copy begins a life of its own
    Tracked& operator=(const Tracked&) noexcept { return *this; }
    virtual ~Tracked() { endLife(); }

    const Lifeline& lifeline() const {
        if (!lifeline_.life_) lifeline_.life_ = new Lifeline::Life;
        return lifeline_;
    }

    /// Whether anything has asked for its Lifeline, as each WeakRef does.
    bool known() const noexcept { return lifeline_.life_; }

    /// From now on every WeakRef to this object reads as null, and signals skip it. The next lifeline() begins a new
    /// life.
    void endLife() noexcept {
        if (lifeline_.life_) {
            lifeline_.life_->alive.store(false, std::memory_order_release);
            lifeline_ = Lifeline();
        }
    }

private:
    mutable Lifeline lifeline_;
};

}  // namespace engine
