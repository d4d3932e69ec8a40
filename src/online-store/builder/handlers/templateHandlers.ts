import { setPremiumBuilderActivePage } from "../../../store-design/editing/pages";
import {
  applyPremiumPageTemplate,
  previewPremiumPageTemplate,
} from "../../../store-design/templates/applyPageTemplate";
import { applyPremiumSectionPack, getPremiumSectionPack } from "../../../store-design/templates/sectionPacks";
import { createPremiumSectionFromPreset } from "../../../store-design/templates/sectionPresets";
import { listAddedSections, placeOnActivePage } from "../editingOperations";
import type { PremiumGuidancePlace } from "../guidance/designedSite";
import type { PremiumMaturityAction } from "../guidance/maturity";
import { applyPremiumTemplate } from "../templates/applyTemplate";
import { findPremiumTemplate } from "../templates/storeTemplates";
import { applyPremiumThemePreset } from "../templates/themePresets";
import { type Designer, edit, readBuilder } from "./designer";
import { keepPoint } from "./historyHandlers";

/** What comes ready-made. The draft before it stays among the restore points. */
export const createTemplateHandlers = (designer: Designer) => {
  const addPreset = (presetId: string) => {
    const builder = readBuilder(designer);
    const section = createPremiumSectionFromPreset(presetId, builder.sections);
    if (section) edit(designer, () => placeOnActivePage(builder, section));
    return section;
  };
  const goTo = ({ panelId, pageId, targetId }: PremiumGuidancePlace) => {
    if (pageId) edit(designer, (builder) => setPremiumBuilderActivePage(builder, pageId));
    designer.session.setState(({ selectedId }) => ({
      panel: panelId,
      selectedId: targetId || selectedId,
      preview: undefined,
      isReviewOpen: false,
    }));
  };
  return {
    /** To where something is mended. */
    onOpenPlace: goTo,
    onAction(action: PremiumMaturityAction) {
      const { id, label, presetId } = action;
      if (!presetId) {
        goTo(action);
        if (id === "open-mobile-preview") edit(designer, (builder) => ({ ...builder, deviceMode: "mobile" }));
        return;
      }
      keepPoint(designer, `Antes de accion de madurez: ${label}`, "antes-madurez");
      const section = addPreset(presetId);
      if (!section) return;
      const notice = "Accion de madurez aplicada al borrador local.";
      designer.session.setState({ panel: "design", selectedId: section.id, preview: undefined, notice });
    },
    onPreviewTemplate: (templateId: string) =>
      designer.session.setState({ preview: { templateId, pageId: "home" }, selectedId: "" }),
    onCancelTemplate: () => designer.session.setState({ preview: undefined }),
    onApplyTemplate(templateId: string) {
      const template = findPremiumTemplate(templateId)?.template;
      if (!template) return;
      keepPoint(designer, `Antes de plantilla: ${template.name}`, "antes-plantilla");
      const { draft, store } = designer.session.getState();
      edit(designer, (builder) => applyPremiumTemplate(builder, templateId, draft, store), { preview: undefined });
    },
    onStylePreset: (presetId: string) => edit(designer, (builder) => applyPremiumThemePreset(builder, presetId)),
    onAddPreset: (presetId: string) => void addPreset(presetId),
    onInsertPack(packId: string) {
      const builder = readBuilder(designer);
      const pack = getPremiumSectionPack(builder, packId);
      if (!pack) return;
      keepPoint(designer, `Antes de paquete: ${pack.name}`, "antes-paquete");
      const changed = applyPremiumSectionPack(builder, packId);
      const [selectedId] = listAddedSections(builder, changed);
      edit(designer, () => changed, selectedId ? { selectedId } : {});
    },
    onApplyPagePreset(pageId: string, templateId: string) {
      const builder = readBuilder(designer);
      const template = previewPremiumPageTemplate(builder, pageId, templateId);
      if (!template) return;
      keepPoint(designer, `Antes de plantilla de pagina: ${template.name}`, "antes-plantilla-pagina");
      edit(designer, () => applyPremiumPageTemplate(builder, pageId, templateId), { selectedId: "" });
    },
  };
};
