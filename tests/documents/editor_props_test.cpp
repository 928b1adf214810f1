/*
 * Checks how the editor properties find a fountain by file extension, and when the style options
 * of a fountain apply. Each Kind is created with the properties as its owner and can be looked up
 * from then on, until it is deleted.
 */
#include "documents/editor_props.h"

#include <gmock/gmock.h>

#include "documents/vx_fountain.h"
#include "editor/editor_fountain.h"
#include "editor/settings_set.h"

namespace vexlor {
namespace {

using testing::ElementsAre;

class Kind : public TVXFountain {
 public:
  Kind(TEditorProps& props, std::string caption, std::vector<std::string> extensions) : TVXFountain(&props) {
    Initialise();
    Caption = std::move(caption);
    FileExtList.Assign(std::move(extensions));
  }

 protected:
  // The lookups need no parser, so none is supplied.
  std::unique_ptr<TFountainParser> NewParser() override { return nullptr; }
};

TEST(EditorProps, FindFountainsOfFileKinds) {
  TEditorProps props;
  auto* pascal = new Kind(props, "pascal", {".pas", ".inc"});
  auto* c = new Kind(props, "C", {".c", ".h", ".inc"});
  EXPECT_EQ(props.FountainByExt(".PAS"), pascal);
  // Both kinds claim ".inc" and the one created first wins. Letter case does not matter, as ".PAS"
  // shows.
  EXPECT_EQ(props.FountainByExt(".inc"), pascal);
  EXPECT_EQ(props.FountainByExt(".txt"), nullptr);
  // This order is not that of creation: c comes first here.
  EXPECT_THAT(EnumerateFountains(props), ElementsAre(c, pascal));

  props.CollectFileExts();
  const SortedStrings& extensions = props.CoderProp.FileExtList;
  // The shared ".inc" appears once.
  EXPECT_THAT(std::vector(extensions.begin(), extensions.end()), ElementsAre(".c", ".h", ".inc", ".pas"));

  c->ArtisticStyleOptions = "-A2";
  EXPECT_EQ(GetArtisticStyleOptions(c), "");
  c->ArtisticStyleEnabled = true;
  EXPECT_EQ(GetArtisticStyleOptions(c), "-A2");
  // A plain TEditorFountain has no such options and gives an empty text.
  EXPECT_EQ(GetArtisticStyleOptions(MakeFountain<TEditorFountain>().get()), "");
  delete pascal;
  // Deletion also takes a fountain out of the lookup, so ".inc" falls to the other claimant.
  EXPECT_EQ(props.FountainByExt(".inc"), c);
}

}  // namespace
}  // namespace vexlor
