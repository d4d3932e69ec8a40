import {
  CORE_SECTIONS,
  normalizePremiumBuilderPage,
  type PremiumBuilderPage,
  type PremiumSections,
} from "../../../store-design/builderPage";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";
import { hasOwnContent } from "./keepSectionContent";
import { describeSiteKitPages } from "./siteKitContents";
import type { PremiumTemplate } from "./storeTemplates";

/** Arranges the five pages that every store has in the template's order, and keeps what the owner has added to each. */
export function composeTemplatePages(
  pages: readonly PremiumBuilderPage[],
  { template, kit }: PremiumTemplate,
  sections: PremiumSections,
  { config, storeName }: { config: PremiumStoreConfig; storeName: string },
): PremiumBuilderPage[] {
  const planned = new Map(Object.entries({ home: Object.keys(template.sections), ...kit.contents }));
  const seo = new Map(Object.entries(describeSiteKitPages(storeName)));
  const listed = new Set(pages.flatMap(({ id, sectionIds }) => planned.get(id) ?? sectionIds));
  /**
   * Returns true for a visible section with the owner's contents that has no place in the new order, so that nobody
   * would see it any more.
   */
  const isLeftOut = (id: string) => {
    const section = sections[id];
    return !listed.has(id) && section?.visible === true && hasOwnContent(section, config);
  };
  return pages.map((page) => {
    const contents = planned.get(page.id);
    if (!contents) return page;
    const written = page.sectionIds.filter((id) => USUAL_CONTENTS.includes(id) && isLeftOut(id));
    const own = page.sectionIds.filter((id) => written.includes(id) || isOwnSection(id));
    const texts = seo.get(page.id);
    const composed = {
      ...page,
      sectionIds: [...new Set(["header", ...putInPlace(written, contents, sections), ...own, "footer"])],
      seo: { title: page.seo.title || texts?.title, description: page.seo.description || texts?.description },
    };
    return normalizePremiumBuilderPage(composed, page, sections);
  });
}

/** Replaces the kit's prepared sections by the owner's sections of the same type. */
function putInPlace(written: readonly string[], contents: readonly string[], sections: PremiumSections): string[] {
  const findLike = (id: string) => written.find((other) => sections[other]?.type === sections[id]?.type);
  return contents.map((id) => (isPrepared(id) && findLike(id)) || id);
}

const isPrepared = (id: string) => id.startsWith("sitekit-");

/** Sections that belong at the top of a page or nowhere. */
const COVERS = ["announcement", "hero"];

/** Sections that every store can have. The template decides on which pages they stand. */
const USUAL_CONTENTS = [
  ...["benefits", "categories", "featuredProducts", "gallery", "textImage", "testimonials"],
  ...["faq", "contact", "policies", "newsletter"],
];

const isOwnSection = (id: string) => ![...CORE_SECTIONS, ...COVERS, ...USUAL_CONTENTS].includes(id) && !isPrepared(id);
