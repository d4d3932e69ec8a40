import type { PremiumBuilder } from "../builderDocument";
import { CORE_SECTIONS, type PremiumBuilderPage } from "../builderPage";
import {
  getPremiumSectionLabel,
  normalizePremiumBreakpointOverride,
  normalizePremiumBuilderSection,
  type PremiumBreakpointOverride,
} from "../builderSection";
import type { PremiumBreakpoint } from "../designSystem/recipes";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import { clonePremiumJson } from "../documentText";
import { addCopyMark, changeActivePageSections, changePremiumBuilder, createPremiumSection } from "./documentChanges";

/*
 * The operations on the sections of the active page. One that isn't possible returns the document unchanged.
 */

const isFrame = (id: string | undefined) => id === "header" || id === "footer";

export function movePremiumSectionByOffset(document: PremiumBuilder, sectionId: string, offset: number) {
  const { sectionIds } = getPremiumBuilderPage(document);
  const from = sectionIds.indexOf(sectionId);
  const to = from + offset;
  if (from < 0 || sectionIds[to] === undefined || isFrame(sectionId) || isFrame(sectionIds[to])) return document;
  return changeActivePageSections(document, sectionIds.toSpliced(from, 1).toSpliced(to, 0, sectionId));
}

export function movePremiumSectionRelative(
  document: PremiumBuilder,
  sectionId: string,
  targetId: string,
  position: "before" | "after" = "before",
): PremiumBuilder {
  const { sectionIds } = getPremiumBuilderPage(document);
  const isMovable = [sectionId, targetId].every((id) => sectionIds.includes(id) && !isFrame(id));
  if (!isMovable || sectionId === targetId) return document;
  const others = sectionIds.toSpliced(sectionIds.indexOf(sectionId), 1);
  const place = others.indexOf(targetId) + (position === "after" ? 1 : 0);
  return changeActivePageSections(document, others.toSpliced(place, 0, sectionId));
}

/** Copies a section. The copy is independent, even when the original follows a saved section. */
export function duplicatePremiumSection(document: PremiumBuilder, sectionId: string): PremiumBuilder {
  const source = findPremiumSection(document, sectionId);
  if (!source || source.locked) return document;
  const copy = createPremiumSection(source.type, document.sections, {
    label: addCopyMark(getPremiumSectionLabel(source), 80),
    settings: clonePremiumJson(source.settings),
    responsive: source.responsive,
  });
  const { sectionIds } = getPremiumBuilderPage(document);
  const place = sectionIds.includes(sectionId) ? sectionIds.indexOf(sectionId) + 1 : sectionIds.length - 1;
  const sections = { ...document.sections, [copy.id]: copy };
  return changeActivePageSections(document, sectionIds.toSpliced(place, 0, copy.id), sections);
}

/**
 * Removes a section from the active page. Other pages that list it keep showing it. If there are none, it is hidden and
 * stays in the document.
 */
export function removePremiumSectionFromPage(document: PremiumBuilder, sectionId: string): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section || section.locked || sectionId === "catalog") return document;
  const sectionIds = getPremiumBuilderPage(document).sectionIds.filter((id) => id !== sectionId);
  if (listOtherPagesWith(document, sectionId).length > 0) return changeActivePageSections(document, sectionIds);
  const hidden = normalizePremiumBuilderSection({ ...section, visible: false });
  return changeActivePageSections(document, sectionIds, { ...document.sections, [sectionId]: hidden });
}

/** Lists the other pages with this section. Changes of the section appear there, too. */
export function listOtherPagesWith(document: PremiumBuilder, sectionId: string): PremiumBuilderPage[] {
  const { id: activeId } = getPremiumBuilderPage(document);
  return document.pages.filter(({ id, sectionIds }) => id !== activeId && sectionIds.includes(sectionId));
}

/** Returns the ids of all sections that are on a page, and of those that every store has. */
export const getListedSectionIds = (pages: readonly PremiumBuilderPage[]): ReadonlySet<string> =>
  new Set([...CORE_SECTIONS, ...pages.flatMap(({ sectionIds }) => sectionIds)]);

/**
 * Returns the document without the sections that are on no page. They usually stay in it, until their space is needed.
 */
export function dropUnlistedPremiumSections(document: PremiumBuilder): PremiumBuilder {
  const listed = getListedSectionIds(document.pages);
  const kept = Object.entries(document.sections).filter(([id]) => listed.has(id));
  if (kept.length === Object.keys(document.sections).length) return document;
  return { ...document, sections: Object.fromEntries(kept) };
}

/** Changes what differs on one kind of screen. An emptied value becomes the same as on the others. */
export function setPremiumSectionResponsive(
  document: PremiumBuilder,
  sectionId: string,
  device: PremiumBreakpoint,
  changes: { [Name in keyof PremiumBreakpointOverride]?: unknown },
): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section) return document;
  const override = normalizePremiumBreakpointOverride({ ...section.responsive[device], ...changes });
  const changed = normalizePremiumBuilderSection({
    ...section,
    responsive: { ...section.responsive, [device]: override },
  });
  return changePremiumBuilder(document, { sections: { ...document.sections, [sectionId]: changed } });
}
