import type { PremiumBuilder } from "../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../store-design/builderPage";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "../../store-design/builderSection";
import { normalizePremiumBuilderTheme } from "../../store-design/builderTheme";
import {
  detachPremiumComponentInstance,
  type PremiumComponentInstance,
  type PremiumDetachedInstance,
  resolvePremiumComponentInstance,
} from "../../store-design/componentInstances";
import type { PremiumComponentDefinition, PremiumComponentRegistry } from "../../store-design/components";
import { findPremiumSection, getPremiumBuilderPage } from "../../store-design/documentPages";
import {
  changeActivePageSections,
  changePremiumBuilder,
  createPremiumSection,
} from "../../store-design/editing/documentChanges";
import { isPremiumPublicSectionType, type PremiumSectionType } from "../../store-design/sectionTypes";

/*
 * The designer's operations on a document, besides those in `store-design/editing`. One that isn't possible returns the
 * document unchanged.
 */

/** Values as they were typed. The document brings each one within its limits. */
export type Patch<Record> = { [Name in keyof Record]?: unknown };

export function patchPremiumTheme(document: PremiumBuilder, patch: Patch<PremiumBuilder["theme"]>): PremiumBuilder {
  return changePremiumBuilder(document, { theme: normalizePremiumBuilderTheme({ ...document.theme, ...patch }) });
}

export function patchPremiumSection(
  document: PremiumBuilder,
  sectionId: string,
  patch: Patch<PremiumBuilderSection>,
): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section) return document;
  // Pages and links refer to the section by its id and its type, so these never change.
  return putSection(document, { ...section, ...patch, id: section.id, type: section.type });
}

export function patchPremiumSectionSettings(document: PremiumBuilder, sectionId: string, patch: object) {
  const section = findPremiumSection(document, sectionId);
  return patchPremiumSection(document, sectionId, { settings: { ...section?.settings, ...patch } });
}

function putSection(document: PremiumBuilder, changed: Patch<PremiumBuilderSection>): PremiumBuilder {
  const section = normalizePremiumBuilderSection(changed);
  return changePremiumBuilder(document, { sections: { ...document.sections, [section.id]: section } });
}

export const togglePremiumSection = (document: PremiumBuilder, sectionId: string): PremiumBuilder =>
  patchPremiumSection(document, sectionId, { visible: !findPremiumSection(document, sectionId)?.visible });

/** A document after something was added to it, and the id of the new section. */
interface Insertion {
  document: PremiumBuilder;
  sectionId: string;
}

/** Adds a section at the end of the page that the owner is working on. One that is already there keeps its place. */
export function placeOnActivePage(document: PremiumBuilder, section: PremiumBuilderSection): PremiumBuilder {
  const { sectionIds } = getPremiumBuilderPage(document);
  const contents = sectionIds.filter((id) => id !== "footer");
  const placed = sectionIds.includes(section.id) ? sectionIds : [...contents, section.id, "footer"];
  return changeActivePageSections(document, placed, { ...document.sections, [section.id]: section });
}

/**
 * Shows a hidden section of this type again, or creates one if there is none. All pages share one header and one footer,
 * so a second one is never created.
 */
export function insertPremiumSectionByType(document: PremiumBuilder, type: PremiumSectionType): Insertion {
  const frame = isPremiumPublicSectionType(type) ? undefined : findPremiumSection(document, type);
  if (frame?.visible) return { document, sectionId: frame.id };
  const hidden = frame ?? findHiddenSection(document, type);
  const section = hidden
    ? normalizePremiumBuilderSection({ ...hidden, visible: true })
    : createPremiumSection(type, document.sections);
  return { document: placeOnActivePage(document, section), sectionId: section.id };
}

/**
 * Finds a section that can be shown again: one that is hidden on the active page, or one that is on no page any more. A
 * section that only another page lists is left alone, since it would appear there too.
 */
function findHiddenSection(document: PremiumBuilder, type: PremiumSectionType): PremiumBuilderSection | undefined {
  const activePage = getPremiumBuilderPage(document);
  const lists = (id: string) => (page: PremiumBuilderPage) => page.sectionIds.includes(id);
  return Object.values(document.sections).find(
    ({ id, type: kind, visible }) =>
      kind === type && (document.pages.some(lists(id)) ? !visible && lists(id)(activePage) : true),
  );
}

/** Lists the sections that an operation has added to the active page, in their order. */
export function listAddedSections(before: PremiumBuilder, after: PremiumBuilder): string[] {
  const known = new Set([...getPremiumBuilderPage(before).sectionIds, "header", "footer"]);
  return getPremiumBuilderPage(after).sectionIds.filter((id) => !known.has(id));
}

export function setPremiumComponentRegistry(document: PremiumBuilder, componentRegistry: PremiumComponentRegistry) {
  return changePremiumBuilder(document, { blocks: { ...document.blocks, componentRegistry } });
}

/** Adds a section that uses a global component. */
export function insertPremiumGlobalComponent(
  document: PremiumBuilder,
  instance: PremiumComponentInstance,
  definition: Pick<PremiumComponentDefinition, "name">,
): Insertion {
  const resolved = resolvePremiumComponentInstance(document.blocks.componentRegistry, instance);
  const { name } = definition;
  const section = createPremiumSection("layout", document.sections, {
    ...(name && { label: name }),
    settings: { ...(name && { title: name }), layoutTree: resolved.layout, componentInstance: instance },
  });
  const isKnown = resolved.status === "resolved";
  return { document: isKnown ? placeOnActivePage(document, section) : document, sectionId: section.id };
}

/** Updates the section to what its use of the component sets now. */
export function changePremiumGlobalInstance(
  document: PremiumBuilder,
  sectionId: string,
  componentInstance: PremiumComponentInstance,
): PremiumBuilder {
  const resolved = resolvePremiumComponentInstance(document.blocks.componentRegistry, componentInstance);
  if (findPremiumSection(document, sectionId)?.type !== "layout" || resolved.status !== "resolved") return document;
  return patchPremiumSectionSettings(document, sectionId, { componentInstance, layoutTree: resolved.layout });
}

/** Makes a section independent of its component. It keeps the layout that it shows, even when the component is gone. */
export function detachPremiumGlobalInstance(
  document: PremiumBuilder,
  sectionId: string,
  result?: PremiumDetachedInstance,
): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (section?.type !== "layout") return document;
  const { layoutTree: layout, componentInstance: instance } = section.settings;
  if (!result && (!instance || instance.detached === true)) return document;
  const detached = result ?? detachPremiumComponentInstance(document.blocks.componentRegistry, instance);
  const source = {
    instanceId: instance?.instanceId ?? "detached-instance",
    sourceComponentId: instance?.componentId ?? "",
    sourceComponentRevision: instance?.componentRevision ?? 1,
  };
  const componentInstance = { ...source, ...detached, status: "detached", detached: true, layout };
  return patchPremiumSectionSettings(document, sectionId, { componentInstance, layoutTree: layout });
}
