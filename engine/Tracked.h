#pragma once
#include <cstdint>
#include <utility>

namespace engine {

/// Tells whether an object still lives, after the object itself is gone. Counted without atomics: main loop only.
class Lifeline {
public:
    Lifeline() = default;
    Lifeline(const Lifeline& other) noexcept : life_(other.life_) {
        if (life_) ++life_->holders;
    }
    Lifeline(Lifeline&& other) noexcept : life_(std::exchange(other.life_, nullptr)) {}
    Lifeline& operator=(Lifeline other) noexcept {
        std::swap(life_, other.life_);
        return *this;
    }
    ~Lifeline() {
        if (life_ && --life_->holders == 0) delete life_;
    }

    bool alive() const noexcept { return life_ && life_->alive; }
    /// The same life; an object that was destroyed and created again has another one.
    friend bool operator==(const Lifeline& a, const Lifeline& b) noexcept { return a.life_ == b.life_; }

private:
    friend class Tracked;
    struct Life {
        std::uint32_t holders = 1;
        bool alive = true;
    };
    Life* life_ = nullptr;
};

/// First base of everything that can be named as a receiver or known weakly: plain objects and engine components.
/// Its liveness token is made when somebody first asks for it, which may be inside its own constructor.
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

    /// Somebody knows this object weakly.
    bool known() const noexcept { return lifeline_.life_; }

    /// From now on every reference to this object reads as null and whoever still knows it as receiver skips it.
    /// The next lifeline() begins a new life.
    void endLife() noexcept {
        if (lifeline_.life_) {
            lifeline_.life_->alive = false;
            lifeline_ = Lifeline();
        }
    }

private:
    mutable Lifeline lifeline_;
};

}  // namespace engine
