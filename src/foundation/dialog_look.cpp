#include "foundation/dialog_look.h"

#include "platform/registry.h"
#include "platform/text.h"

namespace vexlor {

namespace {

ApplyLook forceWhiteSpaceLook, forceColorTabControlsLook;

}  // namespace

bool SetDialogFont(QWidget& form) {
  QFont font = form.font();
  auto choose = [&](const QString& family, int size) {
    font.setFamily(family);
    if (size > 0) font.setPointSize(size);
    form.setFont(font);
  };

  QString name;
  int size = 0;
  Registry registry;
  if (registry.OpenKey("\\SOFTWARE\\Orvana\\Vexlor\\Desktop\\Font\\Dialog", false)) {
    if (registry.ValueExists("ForceMSPGothic") && registry.ReadInteger("ForceMSPGothic") != 0) {
      choose(QStringLiteral("ＭＳ Ｐゴシック"), 9);
      return false;
    }
    if (registry.ValueExists("Name")) {
      name = ToUnicode(registry.ReadString("Name"));
      if (registry.ValueExists("Size")) size = registry.ReadInteger("Size");
    }
  }

  for (const auto& [family, points] : {std::pair(name, size),
                                       {QStringLiteral("Meiryo UI"), 9},
                                       {QStringLiteral("Yu Gothic UI"), 9},
                                       {QStringLiteral("MeiryoKe_UIGothic"), 9},
                                       {QStringLiteral("MeiryoKe_PGothic"), 9},
                                       {QStringLiteral("メイリオ"), 8},
                                       {QStringLiteral("BIZ UDPゴシック"), 8}}) {
    if (!family.isEmpty() && QFontDatabase::hasFamily(family)) {
      choose(family, points);
      return true;
    }
  }
  return false;
}

QString HintText(const QString& text) {
  return Qt::mightBeRichText(text) ? QLatin1String("<span>") + text.toHtmlEscaped() + QLatin1String("</span>") : text;
}

void SetDialogLook(ApplyLook forceWhiteSpace, ApplyLook forceColorTabControls) {
  forceWhiteSpaceLook = std::move(forceWhiteSpace);
  forceColorTabControlsLook = std::move(forceColorTabControls);
}

void ApplyForceWhiteSpace(QWidget& form, const ExcludedWidgets& excluded) {
  if (forceWhiteSpaceLook) forceWhiteSpaceLook(form, excluded);
}

void ApplyForceColorTabControls(QWidget& form, const ExcludedWidgets& excluded) {
  if (forceColorTabControlsLook) forceColorTabControlsLook(form, excluded);
}

}  // namespace vexlor
