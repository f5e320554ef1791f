/*
 * Advances through a list of sprites by real time, at most one frame per update. After the last
 * frame it counts down the passes, and either begins again or stops and calls the finish handler.
 */
#include "ui/ZQVSpriteAnim.h"

#include <cmath>

#include "core/ZQCommon.h"
#include "engine/Class.h"
#include "engine/Image.h"
#include "engine/World.h"

static const auto declaration = engine::Class<ZQVSpriteAnim>("ZQVSpriteAnim")
                                    .base<ZQVObject>()
                                    .field("mFPS", &ZQVSpriteAnim::mFPS)
                                    .field("mPrefix", &ZQVSpriteAnim::mPrefix)
                                    .field("mLoop", &ZQVSpriteAnim::mLoop)
                                    .field("mRepeat", &ZQVSpriteAnim::mRepeat)
                                    .field("mSnap", &ZQVSpriteAnim::mSnap)
                                    .inSomeTemplate("mSprite", &ZQVSpriteAnim::mSprite)
                                    .field("mActive", &ZQVSpriteAnim::mActive)
                                    .field("mSpriteNames", &ZQVSpriteAnim::mSpriteNames);

void ZQVSpriteAnim::open(float duration, int irepeat) {
    // Twelve frames in 0.5 seconds give 24 frames per second. A result below 1 makes onFrame()
    // hold the current frame.
    mFPS = ZQCommon::toInt(std::nearbyint(static_cast<float>(FramesCount()) / duration));
    mRepeat = irepeat;
}

void ZQVSpriteAnim::ResetToBeginning() {
    mIndex = 0;
    showFrame();
}

void ZQVSpriteAnim::showFrame() {
    if (mSprite && mIndex < FramesCount()) mSprite->setOverrideSprite(mSpriteNames[static_cast<std::size_t>(mIndex)]);
}

void ZQVSpriteAnim::onFrame() {
    if (!mActive || FramesCount() < 2 || mFPS < 1) return;
    mDelta += engine::world().realDelta();
    if (mDelta <= 1 / static_cast<float>(mFPS)) return;
    mDelta = 0;
    if (++mIndex < FramesCount()) return showFrame();
    mIndex = 0;
    // Starting from 2, the count reaches 1 and another pass follows, then 0 and playing stops.
    // Starting from -1 it never meets 0 on its way down, so only mLoop can end it.
    --mRepeat;
    mActive = mRepeat != 0 && mLoop;
    // The handler is copied first, so it may replace onFinish while it runs. If it calls Play(),
    // the first frame is shown at once. Otherwise the last one stays on the image.
    if (const auto finish = onFinish; !mActive && finish) finish(*this);
    if (mActive) showFrame();
}
