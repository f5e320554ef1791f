#pragma once
#include "game/boards/ZQVBoard.h"
#include "game/table/ZQVGame.h"

namespace ZQ::Game::Common::Board {

/// Base of cells and pieces on screen. Each shows a model, and is destroyed when it is given another or none.
template <class View, class Model>
class ZQVBoardPart : public ZQVActiveObject, public View {
public:
    Model* m_model() const override { return model_.get(); }
    void m_model(Model* model) override {
        if (model == model_.get()) return;
        if (model_) destroy();
        if (!model || object().destroying()) return;
        model_ = model->shared_from_this();
        model->m_view(this);
        create();
    }
    void onCreate() override {
        ZQVActiveObject::onCreate();
        m_active = true;
    }
    void destroy() {
        clear();
        onDestroy();
        const auto model = std::exchange(model_, nullptr);
        if (model && model->m_view() == this) model->m_view(nullptr);
        if (auto* board = m_owner ? object().template findAbove<ZQVBoard>() : nullptr) {
            board->activeDel(this);
            board->removeChild(this);
        }
        m_owner = nullptr;
    }

    /// For games. onFrame() is called when the model has changed, onDestroy() when the view is destroyed.
    virtual void onFrame() {}
    virtual void onDestroy() {}

protected:
    /// Creates a cell or a piece from the template, as a child of the board. The table becomes its owner.
    template <class T>
    static T* make(const engine::Template<T>& prefab, ZQVBoard& board, ZQVGame& game) {
        T* part = prefab.object()->clone(&board.object())->template get<T>();
        part->m_owner = &game;
        board.activeAdd(part);
        return part;
    }

private:
    std::shared_ptr<Model> model_;
};

}  // namespace ZQ::Game::Common::Board
