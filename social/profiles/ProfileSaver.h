#pragma once
#include <deque>
#include <map>

#include "ui/LateError.h"

/// Saves what the player changes in his profile: one change after the other, and again when the line broke before the
/// answer. It outlives the forms, so that he hears of a failure wherever he is by then.
class ProfileSaver : public LateError {
public:
    /// Of the account, by their names on the line.
    using Values = std::map<std::string, std::string>;
    static ProfileSaver& one();

    /// All others are saved as the account has them by then.
    void save(Values changed);
    bool isBusy() const { return !changes_.empty(); }
    /// What is not saved yet.
    Values coming() const;

    /// A change is saved, or refused.
    static constexpr const char* eventDone = "/event/profile/done";
    /// Which one.
    const Values& done() const { return done_; }

private:
    void send();
    void end(std::int64_t error);
    void onSave(ZQEvent& e);
    void onSessionOpen(ZQEvent& e);
    void onSessionClose(ZQEvent& e);
    bool isAwaited() const override;

    std::deque<Values> changes_;  // the first is on its way
    Values done_;
};
