import { createSearchMatcher } from "../../core/rules/search";
import type { PremiumBuilder } from "../builderDocument";
import {
  getPremiumSectionLabel,
  normalizePremiumBuilderSection,
  normalizePremiumSavedSection,
  normalizePremiumSavedSections,
  type PremiumBuilderSection,
  type PremiumSavedSection,
} from "../builderSection";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import { clonePremiumJson, makeUniquePremiumId } from "../documentText";
import { isPremiumPublicSectionType, premiumSavedSectionCategories } from "../sectionTypes";
import { changeActivePageSections, changePremiumBuilder, createPremiumSection } from "./documentChanges";

/*
 * The operations on sections that the owner has saved for use on any page. A section that was made from a saved one
 * follows its changes until it is detached. An operation that isn't possible returns the document unchanged.
 */

interface SavedSectionFilter {
  category?: string;
  favoriteOnly?: boolean;
  query?: string;
}

export function listPremiumSavedSections(
  { blocks }: PremiumBuilder,
  { category = "", favoriteOnly = false, query = "" }: SavedSectionFilter = {},
): PremiumSavedSection[] {
  const matches = createSearchMatcher(query);
  return blocks.savedSections.filter(
    (saved) =>
      (!category || saved.category === category) &&
      (!favoriteOnly || saved.favorite) &&
      matches([saved.label, saved.description, saved.type]),
  );
}

export function listPremiumSavedSectionCategories({ blocks }: PremiumBuilder) {
  return premiumSavedSectionCategories.map((category) => ({
    ...category,
    count: blocks.savedSections.filter((saved) => saved.category === category.id).length,
  }));
}

/**
 * Saves a copy of a section as the first of the saved ones. If there are too many, the last one is dropped. The section
 * itself doesn't follow its copy.
 */
export function savePremiumSectionAsSaved(document: PremiumBuilder, sectionId: string): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section || section.locked || sectionId === "catalog" || !isPremiumPublicSectionType(section.type)) {
    return document;
  }
  const { savedSections } = document.blocks;
  const label = getPremiumSectionLabel(section);
  const saved = {
    id: makeUniquePremiumId(`${sectionId}-component`, new Set(savedSections.map(({ id }) => id)), "component"),
    type: section.type,
    label,
    description: `Guardado desde ${label}.`,
    settings: section.settings,
    responsive: section.responsive,
    savedAt: new Date().toISOString(),
  };
  return changeLibrary(document, [saved, ...savedSections]);
}

function changeLibrary(document: PremiumBuilder, savedSections: readonly object[]): PremiumBuilder {
  const blocks = { ...document.blocks, savedSections: normalizePremiumSavedSections(savedSections) };
  return changePremiumBuilder(document, { blocks });
}

const findSaved = ({ blocks }: PremiumBuilder, id: string | undefined) =>
  blocks.savedSections.find((saved) => saved.id === id);

/** Returns what a section takes over from the saved one that it follows. */
const copyContents = ({ id, revision, label, settings, responsive }: PremiumSavedSection) => ({
  label,
  settings: clonePremiumJson(settings),
  responsive,
  componentRef: { definitionId: id, revision, synced: true, detached: false },
});

export function insertPremiumSavedSection(document: PremiumBuilder, savedId: string): PremiumBuilder {
  const saved = findSaved(document, savedId);
  if (!saved) return document;
  const section = createPremiumSection(saved.type, document.sections, copyContents(saved));
  const { sectionIds } = getPremiumBuilderPage(document);
  const footer = sectionIds.lastIndexOf("footer");
  const place = footer < 0 ? sectionIds.length : footer;
  const sections = { ...document.sections, [section.id]: section };
  return changeActivePageSections(document, sectionIds.toSpliced(place, 0, section.id), sections);
}

export type PremiumSavedSectionChanges = Partial<
  Pick<PremiumSavedSection, "label" | "description" | "category" | "favorite" | "responsive">
> & { settings?: object };

/** Changes a saved section and all sections that follow it. */
export function updatePremiumSavedSection(
  document: PremiumBuilder,
  savedId: string,
  changes: PremiumSavedSectionChanges,
): PremiumBuilder {
  const saved = findSaved(document, savedId);
  if (!saved) return document;
  const hasNewContents = "settings" in changes || "responsive" in changes;
  const updated = normalizePremiumSavedSection(
    {
      ...saved,
      ...changes,
      revision: saved.revision + (hasNewContents ? 1 : 0),
      updatedAt: new Date().toISOString(),
    },
    0,
  );
  if (!updated) return document;
  const follow = (section: PremiumBuilderSection) =>
    section.componentRef?.synced && section.componentRef.definitionId === savedId
      ? normalizePremiumBuilderSection({ ...section, ...copyContents(updated) })
      : section;
  const sections = Object.entries(document.sections).map(([id, section]) => [id, follow(section)] as const);
  const savedSections = document.blocks.savedSections.map((other) => (other === saved ? updated : other));
  return changePremiumBuilder(document, {
    sections: Object.fromEntries(sections),
    blocks: { ...document.blocks, savedSections },
  });
}

/**
 * Replaces the contents of a saved section by those of another one. It keeps its type, for which the contents are
 * normalized.
 */
export function updatePremiumSavedSectionFromSection(
  document: PremiumBuilder,
  savedId: string,
  sectionId: string,
): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section || section.locked) return document;
  const { label, settings, responsive } = section;
  return updatePremiumSavedSection(document, savedId, { label, settings, responsive });
}

/** Makes a section follow its saved one again. Changes that were made only in the section are lost. */
export function relinkPremiumSectionToSaved(document: PremiumBuilder, sectionId: string): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  const saved = findSaved(document, section?.componentRef?.definitionId);
  return section && saved ? changeSection(document, { ...section, ...copyContents(saved) }) : document;
}

export function detachPremiumSection(document: PremiumBuilder, sectionId: string): PremiumBuilder {
  const section = findPremiumSection(document, sectionId);
  if (!section?.componentRef) return document;
  const componentRef = { ...section.componentRef, synced: false, detached: true };
  return changeSection(document, { ...section, componentRef });
}

function changeSection(
  document: PremiumBuilder,
  changed: { [Name in keyof PremiumBuilderSection]: unknown },
): PremiumBuilder {
  const section = normalizePremiumBuilderSection(changed);
  return changePremiumBuilder(document, { sections: { ...document.sections, [section.id]: section } });
}

/** Removes a saved section. Those that followed it stay on their pages. */
export function removePremiumSavedSection(document: PremiumBuilder, savedId: string): PremiumBuilder {
  const saved = findSaved(document, savedId);
  if (!saved) return document;
  return changeLibrary(
    document,
    document.blocks.savedSections.filter((other) => other !== saved),
  );
}
