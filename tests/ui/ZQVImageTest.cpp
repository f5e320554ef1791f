/*
 * Checks the small display parts: pictures, tinted and masked images, the two-column grid, sprite
 * animation and the reading of colours. The tests that need a view build it from markup with
 * put(), change it through its component, and compare what it then shows. The mask test goes as
 * far as the painter's corners, since the cut can only be seen there.
 */
#include "ui/ZQVImage.h"

#include <set>

#include "engine/Class.h"
#include "engine/Painter.h"
#include "engine/Text.h"
#include "tests/support/Stage.h"
#include "ui/ZQVColor.h"
#include "ui/ZQVGrid.h"
#include "ui/ZQVMaskedImage.h"
#include "ui/ZQVSpriteAnim.h"

namespace {

using engine::Object;

// Makes a blank picture with four bytes for each pixel, as only the size matters to the test.
engine::TexturePtr picture(int width, int height) {
    return std::make_shared<engine::Texture>(
        engine::Bitmap{width, height, std::vector<std::uint8_t>(static_cast<std::size_t>(width * height * 4))});
}

struct Views : Stage {};

TEST_F(Views, APictureIsCutToASquareAndATinyOneIsNone) {
    auto* image = put(R"(<use template="Picture" name="p"/>)")->find<ZQVImage>();
    // The side comes from the shorter edge and may be a little less: 301 by 500 gives 300, and 9
    // by 9 gives 8. An edge of 8 is too small, so the default is shown instead. The loader goes
    // away in both cases.
    for (const auto& [width, height, side] : {std::tuple{640, 480, 480}, {301, 500, 300}, {9, 9, 8}, {8, 200, 0}}) {
        image->showIndicator();
        EXPECT_TRUE(image->m_loader->object().active());
        image->setImage(picture(width, height));
        const auto sprite = image->m_mainImage->overrideSprite();
        EXPECT_EQ(sprite ? sprite->part : engine::Rect(), (engine::Rect{0, 0, float(side), float(side)}));
        EXPECT_EQ(image->m_mainImage->object().active(), side > 0);
        EXPECT_EQ(image->m_default->object().active(), side == 0);
        EXPECT_FALSE(image->m_loader->object().active());
    }
}

TEST_F(Views, AnImageWithoutSpriteIsClearAndComesBack) {
    auto* image = put(R"(<object name="i"><ZQVImageBase color="#FFFFFF80"/></object>)")->find<ZQVImageBase>();
    // 0x80 of 255 is about 0.5. This alpha is kept aside while the drawn colour has alpha 0 for
    // want of a sprite.
    const float alpha = image->oldalpha;
    EXPECT_NEAR(alpha, 0.5f, 0.01f);
    image->setTint({1, 0, 0, 1});
    // Neither tint may make the empty image visible, although both are opaque. Only the sprite
    // brings the kept alpha back.
    image->setTint({1, 1, 1, 1});
    EXPECT_EQ(image->color().a, 0);
    image->setSprite(engine::sprites::find("icons/flag"));
    EXPECT_EQ(image->color().a, alpha);
}

TEST_F(Views, AMaskedImageIsCutWhereItsShapeHasBorders) {
    Object* view = put(
        R"(<object name="m" place="0 0 200 100"><ZQVMaskedImage sprite="theme/ui_theme_color_wine" m_SpriteMask="kit/cell_shape"/></object>
                          <object name="plain" place="0 300 200 100"><Image sprite="theme/ui_theme_color_wine"/></object>)");
    const auto edges = [&] {
        engine::Painter painter;
        painter.paint(1000, 1000);
        std::set<int> places;
        for (const auto& corner : painter.corners()) places.insert(static_cast<int>(std::lround(corner.at.x)));
        return places;
    };
    // The view is 200 wide around the middle of 1000, so it spans 400 to 600. The inner edges at
    // 432 and 568 come from borders of 32. The plain image adds only the outer two.
    EXPECT_EQ(edges(), (std::set{400, 432, 568, 600}));
    view->child("m")->transform().setWidth(40);  // too narrow for the borders: both shrink
    // Two borders of 32 don't fit into 40, so each becomes 20 and they meet at 500. The places 400
    // and 600 are now those of the plain image alone.
    EXPECT_EQ(edges(), (std::set{400, 480, 500, 520, 600}));
}

TEST_F(Views, AGridPairsItsCaptionsAnewWhenOneGoes) {
    auto* grid = put(R"(<use template="InfoGrid" name="g"/>)")->find<ZQVGrid>();
    const auto rows = [&] {
        house.frame();
        std::string texts;
        for (Object* row : grid->m_infoPlace->children()) {
            auto* cell = row->get<ZQVGridCellDouble>();
            texts += row->name() + ":" + cell->Caption1->text() + "=" + cell->Caption2->text() + " ";
        }
        return texts;
    };
    grid->addField("bet", "25");
    grid->addField("seats", "6");
    grid->addField("time", "30");
    EXPECT_EQ(rows(), "InfoRowLit:bet=25 InfoRow:seats=6 InfoRowLit:time=30 ");
    grid->removeField("25");
    // Captions form one running list that is cut into pairs. Without "25" each later caption moves
    // up by one place, and the fifth is left with an empty partner. The row styles still alternate
    // from the top.
    EXPECT_EQ(rows(), "InfoRowLit:bet=seats InfoRow:6=time InfoRowLit:30= ");
    grid->clear();
    EXPECT_EQ(rows(), "");
}

TEST_F(Views, FramesRunThroughAsOftenAsAsked) {
    Object* view = put(R"(<object name="die"><Image/><ZQVSpriteAnim mSprite="." mActive="false"><mSpriteNames>
        <item value="icons/flag"/><item value="icons/user"/><item value="icons/dice"/></mSpriteNames></ZQVSpriteAnim></object>)");
    auto* die = view->find<ZQVSpriteAnim>();
    int ends = 0;
    die->onFinish = [&](ZQVSpriteAnim&) { ++ends; };
    die->open(0.6f, 3);
    // Three frames in 0.6 seconds make 5 a second. Three runs take 1.8 seconds, so there is no end
    // at 1.5 and exactly one at 2.5, with the last frame left standing.
    EXPECT_EQ(die->FramesPerSecond(), 5);
    die->Play();
    house.run(1.5);
    EXPECT_EQ(ends, 0);
    house.run(1);
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(die->isPlaying());
    EXPECT_EQ(die->mSprite->overrideSprite(), engine::sprites::find("icons/dice"));
}

TEST(Colors, AreReadWithAndWithoutTheSign) {
    const engine::Color red{1, 0, 0, 1}, white;
    EXPECT_EQ(ZQVColor::Parse("#FF0000"), red);
    EXPECT_EQ(ZQVColor::Parse("FF0000"), red);
    // Text of the wrong length gives the default colour rather than a partly read one.
    EXPECT_EQ(ZQVColor::Parse("FF00"), white);
}

}  // namespace
