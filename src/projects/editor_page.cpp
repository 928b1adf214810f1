#include "controls/dialog_buttons.h"
#include "controls/option_editor_frame.h"
#include "platform/errors.h"
#include "projects/options_page.h"

namespace vexlor {

namespace {

class EditorPage : public ProjectOptionsPage {
 public:
  explicit EditorPage(const ProjectOptionsHost& host) : host_(host), frame_(new TOptionEditorFrame) {
    QPushButton* reset = MakeButton(u"既定値に戻す(&R)"_s, "", [this] { LoadFrom(nullptr); });
    reset->setToolTip(u"すべてのエディタ設定項目を統合環境の既定値にリセット"_s);
    auto* layout = new QVBoxLayout(this);
    layout->addWidget(frame_);
    layout->addWidget(reset, 0, Qt::AlignRight);
  }

  void Load(TORVConfigElement& options, bool isScheme) override {
    if (!isScheme || options.GetElement("Editor")) LoadFrom(&options);
  }
  void Save(TORVConfigElement& options, unsigned sections) override {
    if (sections & osEditor) frame_->fields.StoreOverrides(options);
  }
  unsigned UsedSections() override { return frame_->fields.Touched() ? osEditor : 0; }

 private:
  void LoadFrom(TORVConfigElement* own) { frame_->fields.LoadOverrides(own, *host_.environment.Top()); }

  const ProjectOptionsHost& host_;
  TOptionEditorFrame* frame_;
};

}  // namespace

std::unique_ptr<ProjectOptionsPage> MakeEditorPage(const ProjectOptionsHost& host) {
  return std::make_unique<EditorPage>(host);
}

}  // namespace vexlor
