/*
 * Puts ready-made designs into the draft, from a single section to a template for the whole store.
 * Templates, packs and page templates keep one order: look the thing up, leave if it is unknown,
 * make a restore point, then edit. An unknown id therefore leaves no point behind, and the point
 * holds the draft as it was before. Style presets and single sections go through `edit` alone.
 */
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import {
  applyPremiumPageTemplate,
  previewPremiumPageTemplate,
} from "../../../store-design/templates/applyPageTemplate";
import { applyPremiumSectionPack, getPremiumSectionPack } from "../../../store-design/templates/sectionPacks";
import { createPremiumSectionFromPreset } from "../../../store-design/templates/sectionPresets";
import { listAddedSections, placeOnActivePage } from "../editingOperations";
import { showPage } from "../editingSession";
import { applyPremiumTemplate } from "../templates/applyTemplate";
import { findPremiumTemplate } from "../templates/storeTemplates";
import { applyPremiumThemePreset } from "../templates/themePresets";
import { type Designer, edit, readBuilder } from "./designer";
import { keepPoint } from "./historyHandlers";

/** Adds a preset to the active page. Returns undefined when the preset doesn't exist any more. */
export function addPreset(designer: Designer, presetId: string): PremiumBuilderSection | undefined {
  // Makes no restore point itself; a caller that wants one has to call `keepPoint` first, as the
  // guidance handlers do. The section is returned so that the caller can select it.
  const builder = readBuilder(designer);
  const section = createPremiumSectionFromPreset(presetId, builder.sections);
  if (section) edit(designer, () => placeOnActivePage(builder, section));
  return section;
}

/** Handlers for templates and presets. The draft before them stays available as a restore point. */
export const createTemplateHandlers = (designer: Designer) => ({
  // Only the session changes here. The design stays as it is until the template is applied, so
  // cancelling just has to clear the preview.
  onPreviewTemplate: (templateId: string) => designer.session.setState({ preview: { templateId, pageId: "home" } }),
  onCancelTemplate: () => designer.session.setState({ preview: undefined }),
  onApplyTemplate(templateId: string) {
    const template = findPremiumTemplate(templateId)?.template;
    if (!template) return;
    keepPoint(designer, `Antes de plantilla: ${template.name}`, "antes-plantilla");
    // Read after the restore point was made, which changes only the list of points, so this is
    // still the draft from before the template.
    const { draft, store } = designer.session.getState();
    edit(designer, (builder) => applyPremiumTemplate(builder, templateId, draft, store), { preview: undefined });
  },
  onStylePreset: (presetId: string) => edit(designer, (builder) => applyPremiumThemePreset(builder, presetId)),
  // `void` drops the returned section, so a caller of this handler gets nothing back.
  onAddPreset: (presetId: string) => void addPreset(designer, presetId),
  onInsertPack(packId: string) {
    const builder = readBuilder(designer);
    const pack = getPremiumSectionPack(builder, packId);
    if (!pack) return;
    keepPoint(designer, `Antes de paquete: ${pack.name}`, "antes-paquete");
    const changed = applyPremiumSectionPack(builder, packId);
    // A pack can bring several sections, of which the first becomes the selected one. If it adds
    // "a" and "b", "a" is selected; if it adds nothing, the selection isn't touched.
    const [selectedId] = listAddedSections(builder, changed);
    edit(designer, () => changed, selectedId ? { selectedId } : {});
  },
  onApplyPagePreset(pageId: string, templateId: string) {
    const builder = readBuilder(designer);
    // The preview serves as a check that this template can be used on this page, and supplies its
    // name for the restore point.
    const template = previewPremiumPageTemplate(builder, pageId, templateId);
    if (!template) return;
    keepPoint(designer, `Antes de plantilla de pagina: ${template.name}`, "antes-plantilla-pagina");
    // Taken from the draft, so a brand name that was changed but not saved yet already appears in
    // the page's texts.
    const { brand } = designer.session.getState().draft;
    edit(designer, () => applyPremiumPageTemplate(builder, pageId, templateId, brand.name));
    designer.session.setState(showPage);
  },
});
