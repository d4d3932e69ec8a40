import type { PremiumBuilder } from "../builderDocument";
import { normalizePremiumBuilderPage, type PremiumBuilderPage, type PremiumSections } from "../builderPage";
import { getPremiumSectionLabel, normalizePremiumBuilderSection, type PremiumBuilderSection } from "../builderSection";
import { findPremiumSection, getPremiumBuilderPage } from "../documentPages";
import { toPremiumId } from "../documentText";
import { changePremiumBuilder, createPremiumSection, replacePremiumBuilderPage } from "../editing/documentChanges";
import type { PremiumSectionType } from "../sectionTypes";
import { type PremiumPageTemplate, type PremiumPageTemplateSection, premiumPageTemplates } from "./pageTemplates";

export function listPremiumPageTemplates(document: PremiumBuilder, pageId?: string) {
  return listTemplatesFor(getPremiumBuilderPage(document, pageId)).map(
    ({ id, name, description, pageType, sections }) => ({
      id,
      name,
      description,
      pageType,
      sectionCount: sections.length,
      createsSections: sections.filter(isNew).length,
    }),
  );
}

const listTemplatesFor = ({ type }: PremiumBuilderPage): PremiumPageTemplate[] =>
  premiumPageTemplates.filter(({ pageType }) => pageType === type);

const isNew = (section: PremiumPageTemplateSection) => typeof section !== "string";

interface ListedSection {
  id: string;
  type: PremiumSectionType;
  label: string;
  /** The place on the page or in the template, counted from 1. */
  order: number;
}

interface ForeseenSection extends ListedSection {
  mode: "existing" | "new";
}

export type PremiumPageTemplatePreview = NonNullable<ReturnType<typeof previewPremiumPageTemplate>>;

/** Describes what a template would change on a page. Returns undefined when it doesn't suit the page. */
export function previewPremiumPageTemplate(
  document: PremiumBuilder,
  pageId: string | undefined,
  templateId: string,
  storeName = "",
) {
  const page = getPremiumBuilderPage(document, pageId);
  const wantedId = toPremiumId(templateId, "");
  const template = listTemplatesFor(page).find(({ id }) => id === wantedId);
  if (!template) return undefined;
  const { id, name, description } = template;
  const seo = nameStore(template.seo, storeName);
  const sections = template.sections.flatMap((section, place) => foresee(document, section, place + 1));
  const reused = new Set(sections.filter(({ mode }) => mode === "existing").map((section) => section.id));
  const currentSections = page.sectionIds.flatMap((sectionId, place): ListedSection[] => {
    const section = findPremiumSection(document, sectionId);
    return section ? [describe(section, place + 1)] : [];
  });
  const keptSections = currentSections.filter((section) => reused.has(section.id));
  const removedSections = currentSections.filter((section) => !reused.has(section.id));
  const createsSections = sections.length - reused.size;
  return {
    id,
    name,
    description,
    pageId: page.id,
    pageType: page.type,
    current: { sectionCount: currentSections.length, seo: page.seo },
    seo,
    sectionCount: sections.length,
    createsSections,
    reusesSections: reused.size,
    impact: {
      currentSectionCount: currentSections.length,
      finalSectionCount: sections.length,
      keepsFromCurrent: keptSections.length,
      removesFromPage: removedSections.length,
      createsSections,
      reusesSections: reused.size,
      seoTitleChanges: seo.title !== page.seo.title,
      seoDescriptionChanges: seo.description !== page.seo.description,
    },
    currentSections,
    keptSections,
    removedSections,
    sections,
  };
}

const describe = (section: PremiumBuilderSection, order: number): ListedSection => ({
  id: section.id,
  type: section.type,
  label: getPremiumSectionLabel(section),
  order,
});

/**
 * Describes the sections as they will be. A new one only gets its id when the template is applied, so its name is used
 * until then.
 */
function foresee(document: PremiumBuilder, section: PremiumPageTemplateSection, order: number): ForeseenSection[] {
  if (typeof section !== "string") {
    const { type, label } = section;
    return [{ id: toPremiumId(label), type, label, order, mode: "new" }];
  }
  const existing = findPremiumSection(document, section);
  return existing ? [{ ...describe(existing, order), mode: "existing" }] : [];
}

/** Adds the store's name to the title, so that search engines still find the page by it. */
const nameStore = (seo: PremiumPageTemplate["seo"], storeName: string) => ({
  ...seo,
  title: [seo.title, storeName].filter(Boolean).join(" | "),
});

/**
 * Applies a template to a page. Sections that it removes from the page stay in the document, for other pages and later
 * templates.
 */
export function applyPremiumPageTemplate(
  document: PremiumBuilder,
  pageId: string | undefined,
  templateId: string,
  storeName = "",
): PremiumBuilder {
  const page = getPremiumBuilderPage(document, pageId);
  const template = listTemplatesFor(page).find(({ id }) => id === templateId);
  if (!template) return document;
  const sections: Record<string, PremiumBuilderSection> = { ...document.sections };
  const sectionIds = template.sections.flatMap((section) => {
    const placed = placeSection(section, sections);
    if (!placed) return [];
    sections[placed.id] = placed;
    return placed.id;
  });
  const seo = nameStore(template.seo, storeName);
  const changed = normalizePremiumBuilderPage({ ...page, sectionIds, seo }, page, sections);
  return changePremiumBuilder(replacePremiumBuilderPage(document, changed), { sections, activePageId: page.id });
}

/** Returns the section for a template. A hidden one becomes visible on every page that lists it. */
function placeSection(section: PremiumPageTemplateSection, sections: PremiumSections) {
  if (typeof section !== "string") return createPremiumSection(section.type, sections, section);
  const existing = Object.hasOwn(sections, section) ? sections[section] : undefined;
  return existing?.visible === false ? normalizePremiumBuilderSection({ ...existing, visible: true }) : existing;
}
