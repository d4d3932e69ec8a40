import type { PremiumBuilder } from "../builderDocument";
import {
  normalizePremiumBuilderNavigation,
  type PremiumBuilderNavigation,
  type PremiumNavigationLink,
} from "../builderNavigation";
import { getPremiumBuilderPage, listPremiumPageSections } from "../documentPages";
import { isPremiumLinkShown } from "../publicBuilder";
import { changePremiumBuilder } from "./documentChanges";

/** Changes the menu or the footer. An empty menu is refused, and the links stay as they were. */
export function updatePremiumBuilderNavigation(
  document: PremiumBuilder,
  changes: { [Name in keyof PremiumBuilderNavigation]?: unknown },
): PremiumBuilder {
  const navigation = { ...document.navigation, ...changes };
  return changePremiumBuilder(document, {
    navigation: normalizePremiumBuilderNavigation(navigation, document.navigation),
  });
}

/** Describes a page for the editor, with its address within the store. */
export function getPremiumPageRoute(document: PremiumBuilder, pageId?: string) {
  const page = getPremiumBuilderPage(document, pageId);
  const sections = listPremiumPageSections(document, page.id).filter(({ visible }) => visible);
  return {
    page,
    pageId: page.id,
    path: `/${page.slug}`,
    label: page.title || "Inicio",
    sections,
    sectionIds: sections.map(({ id }) => id),
  };
}

interface PremiumNavigationTarget {
  ok: boolean;
  pageId: string;
  /** Empty for a link to a page. */
  sectionId: string;
  path: string;
  hash?: string;
}

/** Returns where a link leads within the editor. One that leads nowhere stays on the current page. */
export function resolvePremiumNavigationLink(
  document: PremiumBuilder,
  link: PremiumNavigationLink | undefined,
  currentPageId?: string,
): PremiumNavigationTarget {
  const lead = (pageId: string, sectionId: string) => ({
    pageId,
    sectionId,
    path: getPremiumPageRoute(document, pageId).path,
  });
  const nowhere = { ok: false, ...lead(getPremiumBuilderPage(document, currentPageId).id, "") };
  if (!link?.label || !isPremiumLinkShown(document, link)) return nowhere;
  const { kind, targetPageId, targetSectionId } = link;
  if (kind === "page") return { ok: true, ...lead(targetPageId, ""), hash: "" };
  return { ok: true, ...lead(targetPageId, targetSectionId), hash: `#builder-section-${targetSectionId}` };
}

/** Returns true when the link leads to one of the visible pages. */
export function isPremiumNavigationLinkSafe(
  { label, kind, targetPageId, targetSectionId }: PremiumNavigationLink,
  { pages, sections }: Pick<PremiumBuilder, "pages" | "sections">,
): boolean {
  const hasSection = kind === "page" || Object.hasOwn(sections, targetSectionId);
  return label !== "" && hasSection && pages.some(({ id, visible }) => visible && id === targetPageId);
}
