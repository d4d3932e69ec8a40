import type { PremiumBuilder } from "./builderDocument";
import { normalizePremiumBuilderPage, type PremiumBuilderPage } from "./builderPage";
import type { PremiumBuilderSection } from "./builderSection";
import { toPremiumId } from "./documentText";

export const listPremiumPublicPages = ({ pages }: PremiumBuilder): PremiumBuilderPage[] =>
  pages.filter(({ visible }) => visible);

/** The page that its owner is working on, unless another one is named. In place of one that is gone, the first page. */
export function getPremiumBuilderPage(document: PremiumBuilder, pageId: unknown = ""): PremiumBuilderPage {
  const find = (wanted: string) => document.pages.find(({ id }) => id === wanted);
  const page = find(toPremiumId(pageId || document.activePageId, "home")) ?? find("home") ?? document.pages[0];
  return page ?? normalizePremiumBuilderPage({}, {}, {});
}

/** In the order of the page, hidden ones too. */
export function listPremiumPageSections(document: PremiumBuilder, pageId?: unknown): PremiumBuilderSection[] {
  return getPremiumBuilderPage(document, pageId).sectionIds.flatMap((id) => findPremiumSection(document, id) ?? []);
}

/** Its owner may have named a section "constructor", which every object knows. */
export function findPremiumSection({ sections }: PremiumBuilder, id: string): PremiumBuilderSection | undefined {
  return Object.hasOwn(sections, id) ? sections[id] : undefined;
}
