/*
 * Handles the contents of a Value that need construction and destruction: text, kept objects and
 * weak references. `kind_` tells which member of the union lives, so it has to change together
 * with that member. The functions that construct one expect that none of these three lives there
 * yet.
 */
#include "engine/Value.h"

namespace engine {

Value::Value(std::string value) noexcept : kind_(Kind::text) {
    std::construct_at(&text_, std::move(value));
}

Value::Value(std::string_view value) : Value(std::string(value)) {}

Value::Value(const char* value) : Value(std::string(value)) {}

void Value::copyMore(const Value& other) {
    if (other.kind_ == Kind::text)
        std::construct_at(&text_, other.text_);
    else if (other.kind_ == Kind::kept)
        std::construct_at(&kept_, other.kept_);
    else
        std::construct_at(&known_, other.known_);
    kind_ = other.kind_;
}

void Value::takeMore(Value& other) noexcept {
    if (other.kind_ == Kind::text)
        std::construct_at(&text_, std::move(other.text_));
    else if (other.kind_ == Kind::kept)
        std::construct_at(&kept_, std::move(other.kept_));
    else
        std::construct_at(&known_, std::move(other.known_));
    kind_ = other.kind_;
    // A member that was moved from still has to be destroyed; this also leaves the source holding
    // nothing.
    other.clear();
}

void Value::clear() noexcept {
    if (kind_ == Kind::text)
        std::destroy_at(&text_);
    else if (kind_ == Kind::kept)
        std::destroy_at(&kept_);
    else
        std::destroy_at(&known_);
    kind_ = Kind::nothing;
}

void Value::keep(std::shared_ptr<Tracked> object) noexcept {
    std::construct_at(&kept_, std::move(object));
    kind_ = Kind::kept;
}

void Value::know(Tracked* object) {
    std::construct_at(&known_, object);
    kind_ = Kind::known;
}

bool Value::equals(const Value& other) const {
    // Comes before the kinds are compared, so that a kept object equals a weak reference to the
    // same one.
    if (object() || other.object()) return object() == other.object();
    // A reference whose object is gone equals nothing at all, but a whole 1 does not equal a
    // number 1.0.
    if (kind_ != other.kind_) return empty() && other.empty();
    switch (kind_) {
        case Kind::truth: return truth_ == other.truth_;
        case Kind::whole: return whole_ == other.whole_;
        case Kind::number: return number_ == other.number_;
        case Kind::text: return text_ == other.text_;
        default: return true;
    }
}

}  // namespace engine
