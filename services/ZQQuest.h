#pragma once
#include "core/Names.h"
#include "core/ZQObjectUpdate.h"
#include "services/ZQQuestDatas.h"

namespace ZQ::Common::Quest {

/// Something in a quest that begins and ends once, at times of the common clock.
class ZQQuestObject : public ZQObjectUpdate {
public:
    const std::string& name() const { return m_name; }
    void name(std::string name) { m_name = std::move(name); }
    std::int64_t beginTime() const { return m_timeBegin; }
    std::int64_t endTime() const { return m_timeEnd; }
    bool isBegin() const { return m_timeBegin > 0; }
    bool isEnd() const { return isBegin() && m_timeEnd >= m_timeBegin; }
    bool isWork() const { return isBegin() && !isEnd(); }
    bool begin(std::int64_t time);
    bool end(std::int64_t time);

    bool contextAdd(const std::string& name, std::shared_ptr<ZQQuestContext> context);
    bool contextSave(const std::string& name, std::shared_ptr<ZQQuestContext> context);
    std::shared_ptr<ZQQuestContext> contextLoad(const std::string& name) const;

    void onDestroy() override;
    virtual bool fromData(const ZQDataPtr& data);
    virtual ZQDataPtr toData() const;
    virtual bool tryBegin() { return !isBegin(); }
    virtual bool onBegin(std::int64_t time) { return true; }
    virtual bool tryEnd() { return isWork(); }
    virtual bool onEnd(std::int64_t time) { return true; }

    std::string m_name;
    std::int64_t m_timeBegin = 0, m_timeEnd = 0;
    ZQQuestContexts m_contexts;

protected:
    /// The name of its element in a data tree.
    virtual const char* element() const = 0;
};

class ZQQuestStage : public ZQQuestObject {
protected:
    const char* element() const override { return "stage"; }
};

class ZQQuestStep : public ZQQuestObject {
protected:
    const char* element() const override { return "step"; }
};

class ZQQuestPath : public ZQQuestObject {
public:
    bool fromData(const ZQDataPtr& data) override;
    ZQDataPtr toData() const override;
    const std::optional<std::string>& steps() const { return m_steps; }

    /// The steps as the state machine reads them: "a;b,c". A path without steps has none set; an empty text is a
    /// mistake.
    std::optional<std::string> m_steps = "";

protected:
    const char* element() const override { return "path"; }
};

/// Where a path leads from a stage.
class ZQQuestMove : public ZQQuestObject {
public:
    bool fromData(const ZQDataPtr& data) override;
    ZQDataPtr toData() const override;
    const std::string& path() const { return m_path; }
    const std::string& from() const { return m_from; }
    const std::string& to() const { return m_to; }

    std::string m_path, m_from, m_to;

protected:
    const char* element() const override { return "move"; }
};

using ZQQuestSteps = ZQQuestDatas<std::string, std::shared_ptr<ZQQuestStep>>;
using ZQQuestStages = ZQQuestDatas<std::string, std::shared_ptr<ZQQuestStage>>;
using ZQQuestPathes = ZQQuestDatas<std::string, std::shared_ptr<ZQQuestPath>>;
using ZQQuestMoves = ZQQuestDatas<std::string, std::shared_ptr<ZQQuestMove>>;

/// A chain of stages joined by paths. Each path is a list of steps that the player completes. The first stage, the last
/// but one and the last are passed automatically when the quest begins and ends.
///
/// A game derives its own quest, fills it and calls create(). Then it reports all progress. After each step it calls
/// stepEnd(), and then stepBegin() for the next one. If that step was the last of its path, it calls stageEnd()
/// instead, and then stageBegin() and stepBegin() for the new stage, or end() if that is the last but one.
class ZQQuest : public ZQQuestObject {
public:
    static constexpr const char* eventStageBegin = "/event/quest/stage/begin";
    static constexpr const char* eventStageEnd = "/event/quest/stage/end";
    static constexpr const char* eventStepBegin = "/event/quest/step/begin";
    static constexpr const char* eventStepEnd = "/event/quest/step/end";

    explicit ZQQuest(const std::string& name);
    ~ZQQuest() override;

    const ZQQuestSteps& steps() const { return m_steps; }
    const ZQQuestStages& stages() const { return m_stages; }
    const ZQQuestPathes& pathes() const { return m_pathes; }
    const ZQQuestMoves& moves() const { return m_moves; }
    int stepCount() const { return m_steps.count(); }
    int stageCount() const { return m_stages.count(); }
    int pathCount() const { return m_pathes.count(); }
    int moveCount() const { return m_moves.count(); }
    std::shared_ptr<ZQQuestStep> step(const std::string& name) const { return m_steps.find(name); }
    std::shared_ptr<ZQQuestStage> stage(const std::string& name) const { return m_stages.find(name); }
    std::shared_ptr<ZQQuestPath> path(const std::string& name) const { return m_pathes.find(name); }
    std::shared_ptr<ZQQuestMove> move(const std::string& name) const { return m_moves.find(name); }
    std::shared_ptr<ZQQuestStep> step(int i) const { return m_steps.get(i); }
    std::shared_ptr<ZQQuestStage> stage(int i) const { return m_stages.get(i); }
    std::shared_ptr<ZQQuestPath> path(int i) const { return m_pathes.get(i); }
    std::shared_ptr<ZQQuestMove> move(int i) const { return m_moves.get(i); }

    // Create objects without adding them to the quest. A quest with classes of its own overrides the virtual functions.
    virtual std::shared_ptr<ZQQuestStep> stepNew() { return std::make_shared<ZQQuestStep>(); }
    virtual std::shared_ptr<ZQQuestStage> stageNew() { return std::make_shared<ZQQuestStage>(); }
    virtual std::shared_ptr<ZQQuestPath> pathNew() { return std::make_shared<ZQQuestPath>(); }
    virtual std::shared_ptr<ZQQuestMove> moveNew() { return std::make_shared<ZQQuestMove>(); }
    std::shared_ptr<ZQQuestStep> stepNew(const std::string& name) { return named(stepNew(), name); }
    std::shared_ptr<ZQQuestStage> stageNew(const std::string& name) { return named(stageNew(), name); }
    std::shared_ptr<ZQQuestPath> pathNew(const std::string& name) { return named(pathNew(), name); }
    std::shared_ptr<ZQQuestMove> moveNew(const std::string& name) { return named(moveNew(), name); }
    std::shared_ptr<ZQQuestStep> stepNew(const ZQDataPtr& step) { return filled(stepNew(), step); }
    std::shared_ptr<ZQQuestStage> stageNew(const ZQDataPtr& stage) { return filled(stageNew(), stage); }
    std::shared_ptr<ZQQuestPath> pathNew(const ZQDataPtr& path) { return filled(pathNew(), path); }
    std::shared_ptr<ZQQuestMove> moveNew(const ZQDataPtr& move) { return filled(moveNew(), move); }

    /// Builds the state machine from the collections.
    virtual bool machineCreate();
    bool load() { return onLoad(); }
    bool save() { return onSave(); }
    void sleep() { onSleep(); }
    void wake() { onWake(); }
    virtual bool onLoad() { return true; }
    virtual bool onSave() { return true; }
    virtual void onSleep() {}
    virtual void onWake() {}
    /// For a derived quest that subscribes to the client's sleep and wake.
    void onSleep(ZQEvent& e);
    void onWake(ZQEvent& e);

    // These report progress. They return false if it isn't the time for it.
    bool stageBegin();
    bool stepBegin();
    bool stepEnd();
    bool stageEnd();
    /// Restores the progress of a quest: its stage, the path from there, and the steps under way.
    bool progress(const std::string& stage, const std::string& path, const std::string& step);

    std::optional<std::string> stageCurrent() const;
    std::optional<std::string> stepCurrent() const;
    std::optional<std::string> pathCurrent() const;
    bool stageIsWork() const { return stageCurrent().has_value(); }
    bool stepIsWork() const { return stepCurrent().has_value(); }

    bool onCreate() override;
    void onDestroy() override;
    bool fromData(const ZQDataPtr& data) override;
    ZQDataPtr toData() const override;
    bool tryBegin() override;
    bool onBegin(std::int64_t time) override;
    bool tryEnd() override;
    bool onEnd(std::int64_t time) override;

    std::shared_ptr<ZQStateMachine2> m_machine;
    ZQQuestSteps m_steps;
    ZQQuestStages m_stages;
    ZQQuestPathes m_pathes;
    ZQQuestMoves m_moves;

protected:
    const char* element() const override { return "quest"; }

private:
    template <class T>
    static std::shared_ptr<T> named(std::shared_ptr<T> object, const std::string& name) {
        object->name(name);
        return object;
    }
    template <class T>
    static std::shared_ptr<T> filled(std::shared_ptr<T> object, const ZQDataPtr& data) {
        object->fromData(data);
        return object;
    }
    std::shared_ptr<ZQQuestStage> stageHere() const;
    std::shared_ptr<ZQQuestStage> stageBefore() const;
    std::shared_ptr<ZQQuestStep> stepHere() const;
    bool leave();
    bool passThrough(ZQQuestStage& stage, std::int64_t time);
    void notify(const char* event, const char* what, const std::shared_ptr<ZQQuestObject>& object);
};

}  // namespace ZQ::Common::Quest
