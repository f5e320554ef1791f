#pragma once
#include "engine/Sprite.h"
#include "ui/ZQVObject.h"

namespace engine {
class Image;
}

/// Shows sprites one after the other on an image, in real time: for ever, once or a number of times.
class ZQVSpriteAnim : public ZQVObject {
public:
    int FramesCount() const { return static_cast<int>(mSpriteNames.size()); }
    int FramesPerSecond() const { return mFPS; }
    void FramesPerSecond(int fps) { mFPS = fps; }
    bool Loop() const { return mLoop; }
    void Loop(bool loop) { mLoop = loop; }
    int Repeat() const { return mRepeat; }
    void Repeat(int repeat) { mRepeat = repeat; }
    bool isPlaying() const { return mActive; }

    /// Sets the speed, so that one pass takes `duration` seconds, and the number of passes. Doesn't start or rewind.
    void open(float duration, int irepeat);
    void Play() { mActive = true; }
    void Stop() { mActive = false; }
    void ResetToBeginning();
    virtual void onFrame();

    int mFPS = 30;
    std::string mPrefix;
    bool mLoop = true;
    int mRepeat = -1;  // passes left; 0 and below: no end
    bool mSnap = false;
    std::function<void(ZQVSpriteAnim&)> onFinish;
    engine::WeakRef<engine::Image> mSprite;
    float mDelta = 0;
    int mIndex = 0;
    bool mActive = true;
    std::vector<engine::SpritePtr> mSpriteNames;

protected:
    void engineUpdate() override { onFrame(); }

private:
    void showFrame();
};
