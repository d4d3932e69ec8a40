/*
 * Turns what the owner does with sections into changes of the design, and does the same for theme,
 * brand and device. Most handlers hand their arguments to one operation inside `edit`, which makes
 * the result a step to undo. Two take other ways: the brand goes through `commitBrand` and the
 * device through `look`. Copying and hiding read the design first, because the owner may have to
 * be told something.
 */
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { CORE_SECTIONS } from "../../../store-design/builderPage";
import type { PremiumBreakpointOverride, PremiumBuilderSection } from "../../../store-design/builderSection";
import type { PremiumBreakpoint } from "../../../store-design/designSystem/recipes";
import { findPremiumSection } from "../../../store-design/documentPages";
import {
  duplicatePremiumSection,
  listOtherPagesWith,
  movePremiumSectionByOffset,
  movePremiumSectionRelative,
  removePremiumSectionFromPage,
  setPremiumSectionResponsive,
} from "../../../store-design/editing/sections";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import {
  insertPremiumSectionByType,
  type Patch,
  patchPremiumSection,
  patchPremiumSectionSettings,
  patchPremiumTheme,
  togglePremiumSection,
} from "../editingOperations";
import { commitBrand } from "../editingSession";
import { refusesFunction } from "./codeHandlers";
import { type Designer, edit, look, readBuilder } from "./designer";

/** Handlers for the sections on the pages, and for the look of the whole store. */
export const createSectionHandlers = (designer: Designer) => ({
  onThemePatch: (patch: Patch<PremiumBuilder["theme"]>) =>
    edit(designer, (builder) => patchPremiumTheme(builder, patch)),
  // The brand is part of the store's configuration and not of the builder that `edit` changes, so
  // this works on the session itself.
  onDraftBrandPatch: (patch: Patch<PremiumStoreConfig["brand"]>) =>
    designer.session.setState((session) => commitBrand(session, patch)),
  onSectionPatch: (sectionId: string, patch: Patch<PremiumBuilderSection>) =>
    edit(designer, (builder) => patchPremiumSection(builder, sectionId, patch)),
  onSectionSettingsPatch: (sectionId: string, patch: object) =>
    edit(designer, (builder) => patchPremiumSectionSettings(builder, sectionId, patch)),
  onSectionMove: (sectionId: string, offset: number) =>
    edit(designer, (builder) => movePremiumSectionByOffset(builder, sectionId, offset)),
  onSectionDrop: (sectionId: string, targetId: string, position: "before" | "after") =>
    edit(designer, (builder) => movePremiumSectionRelative(builder, sectionId, targetId, position)),
  onSectionDuplicate(sectionId: string) {
    // A copy of a function counts as another function. When there is no room, the notice is
    // already set and nothing is copied; other types pass, and so does an id that isn't found.
    if (refusesFunction(designer, findPremiumSection(readBuilder(designer), sectionId)?.type)) return;
    edit(designer, (builder) => duplicatePremiumSection(builder, sectionId));
  },
  onSectionRemove: (sectionId: string) => edit(designer, (builder) => removePremiumSectionFromPage(builder, sectionId)),
  // A section can stand on several pages and is hidden on all of them at once, so the owner is
  // told which others are affected. Core sections are left out of this message.
  onSectionToggle(sectionId: string) {
    const builder = readBuilder(designer);
    const others = CORE_SECTIONS.includes(sectionId) ? [] : listOtherPagesWith(builder, sectionId);
    const pages = others.map(({ title }) => title).join(", ");
    // Read before the toggle, so being visible now means that this press hides it. A section that
    // isn't found doesn't count as hidden.
    const isHidden = findPremiumSection(builder, sectionId)?.visible === true;
    // For a visible section that is also on the pages "Ayuda" and "Envíos", this gives "También
    // queda oculta en: Ayuda, Envíos." When the section is shown again the text is empty, which
    // also removes the earlier message.
    const notice = isHidden && pages ? `También queda oculta en: ${pages}.` : "";
    edit(designer, (latest) => togglePremiumSection(latest, sectionId), { notice });
  },
  onResponsivePatch: (sectionId: string, device: PremiumBreakpoint, patch: Patch<PremiumBreakpointOverride>) =>
    edit(designer, (builder) => setPremiumSectionResponsive(builder, sectionId, device, patch)),
  // The device is kept in the builder, yet it only concerns the view. Through `edit` it would
  // become a step that the owner has to undo.
  onDeviceMode: (deviceMode: PremiumBreakpoint) => look(designer, (builder) => ({ ...builder, deviceMode })),
  onInsertSection(type: PremiumSectionType) {
    // Run before the edit because the new section's id comes with the result. The selection, the
    // panel and the end of a preview then arrive together with the section.
    const { document, sectionId } = insertPremiumSectionByType(readBuilder(designer), type);
    edit(designer, () => document, { selectedId: sectionId, panel: "design", preview: undefined });
  },
});
