import type { PremiumBuilder } from "./builderDocument";
import { normalizePremiumBuilderPage, type PremiumBuilderPage } from "./builderPage";
import type { PremiumBuilderSection } from "./builderSection";
import { toPremiumId } from "./documentText";

export const listPremiumPublicPages = ({ pages }: PremiumBuilder): PremiumBuilderPage[] =>
  pages.filter(({ visible }) => visible);

/**
 * Returns the given page, by default the one that the owner is working on. If it no longer exists, the first page is
 * returned.
 */
export function getPremiumBuilderPage(document: PremiumBuilder, pageId: unknown = ""): PremiumBuilderPage {
  const find = (wanted: string) => document.pages.find(({ id }) => id === wanted);
  const page = find(toPremiumId(pageId || document.activePageId, "home")) ?? find("home") ?? document.pages[0];
  return page ?? normalizePremiumBuilderPage({}, {}, {});
}

/** Lists the sections in the order of the page, including hidden ones. */
export function listPremiumPageSections(document: PremiumBuilder, pageId?: unknown): PremiumBuilderSection[] {
  return getPremiumBuilderPage(document, pageId).sectionIds.flatMap((id) => findPremiumSection(document, id) ?? []);
}

/** Checks for an own property, since a section's id can be a word such as "constructor", which every object has. */
export function findPremiumSection({ sections }: PremiumBuilder, id: string): PremiumBuilderSection | undefined {
  return Object.hasOwn(sections, id) ? sections[id] : undefined;
}
