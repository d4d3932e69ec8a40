/*
 * Works out what a template would do to a store's draft, so that the change can be shown before it
 * is made. It applies the template to get a proposed document, then compares that with the current
 * one: sections of the home page, pages and theme. The result holds plain counts, ids and names,
 * not the proposed document itself.
 */
import type { Fields } from "../../../core/rules/cloudValues";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { getPremiumSectionLabel } from "../../../store-design/builderSection";
import type { PremiumBuilderTheme } from "../../../store-design/builderTheme";
import {
  findPremiumSection,
  getPremiumBuilderPage,
  listPremiumPageSections,
} from "../../../store-design/documentPages";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { applyPremiumTemplate } from "./applyTemplate";
import { findPremiumTemplate } from "./storeTemplates";

/**
 * Limits proposedSections alone. With 20 sections to list, 16 are returned, while homeSectionCount
 * is not cut.
 */
const MOST_SECTIONS = 16;

/**
 * Derived from the returned object, so a field added there appears here too.
 */
export type PremiumTemplatePreview = NonNullable<ReturnType<typeof previewPremiumTemplate>>;

/** Describes what a template would change, without changing the draft. Returns null for an unknown id. */
export function previewPremiumTemplate(
  document: PremiumBuilder,
  templateId: string,
  config: PremiumStoreConfig,
  store: Fields = {},
) {
  const chosen = findPremiumTemplate(templateId);
  if (!chosen) return null;
  const { template, kit } = chosen;
  const proposed = applyPremiumTemplate(document, templateId, config, store);
  // Only ids are compared, so a section that stays but gets new texts counts as neither added nor
  // removed. From hero, catalog, faq to hero, catalog, contact, benefits gives 2 added and 1
  // removed.
  const currentIds = listPremiumPageSections(document, "home").map(({ id }) => id);
  const proposedIds = listPremiumPageSections(proposed, "home").map(({ id }) => id);
  return {
    id: template.id,
    name: template.name,
    description: template.description,
    tone: template.tone,
    current: { pageCount: document.pages.length, homeSectionCount: currentIds.length },
    proposed: { pageCount: proposed.pages.length, homeSectionCount: proposedIds.length },
    addsToHome: proposedIds.filter((id) => !currentIds.includes(id)).length,
    removesFromHome: currentIds.filter((id) => !proposedIds.includes(id)).length,
    pagesRecomposed: listRecomposedPages(document, proposed),
    changedLooks: listChangedLooks(document.theme, proposed.theme),
    palette: proposed.theme.palette,
    siteKit: { name: kit.name, version: 2, presentation: kit.presentation },
    pages: proposed.pages.map(({ id, title, sectionIds, seo }) => ({
      id,
      title,
      sectionCount: sectionIds.length,
      seoReady: Boolean(seo.title && seo.description),
    })),
    proposedSections: listHomeSections(proposed).slice(0, MOST_SECTIONS),
  };
}

/** Lists the sections of the first page, numbered from 1. */
function listHomeSections(document: PremiumBuilder) {
  // An id without a section is skipped but still uses up its place: if the second of three is
  // missing, the orders are 1 and 3.
  return getPremiumBuilderPage(document, "home").sectionIds.flatMap((id, place) => {
    const section = findPremiumSection(document, id);
    return section ? [{ id, type: section.type, label: getPremiumSectionLabel(section), order: place + 1 }] : [];
  });
}

const listRecomposedPages = (document: PremiumBuilder, proposed: PremiumBuilder): string[] =>
  proposed.pages
    .filter(({ id, sectionIds }) => {
      const earlier = document.pages.find((page) => page.id === id);
      // The joined ids also reveal a new order: "hero,catalog" differs from "catalog,hero". A
      // change of title alone doesn't count.
      return !earlier || earlier.sectionIds.join() !== sectionIds.join();
    })
    .map(({ id }) => id);

/** Lists what changes, in the order in which the preview names it. */
function listChangedLooks(before: PremiumBuilderTheme, after: PremiumBuilderTheme): string[] {
  // A change in just the secondary or text colour is not reported as "paleta".
  const colors = ["primary", "accent", "background"] as const;
  const changes = {
    paleta: colors.some((color) => before.palette[color] !== after.palette[color]),
    tipografia: before.typography !== after.typography,
    botones: before.buttonStyle !== after.buttonStyle,
    tarjetas: before.cardStyle !== after.cardStyle,
    espaciado: before.spacingScale !== after.spacingScale,
  };
  // The keys keep the order written above, so a new accent and button style give "paleta",
  // "botones".
  return Object.entries(changes).flatMap(([look, isChanged]) => (isChanged ? look : []));
}
