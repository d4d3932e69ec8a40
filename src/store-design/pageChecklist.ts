/*
 * Judges whether one page of a store's design is ready for visitors, and reports each point behind
 * that verdict. The page is looked up first, then its sections, which are narrowed to visible
 * contents; the points and counts are derived from these without changing the design. The home
 * page follows its own rules: it needs an empty slug and more contents, but no SEO description.
 */
import type { PremiumBuilder } from "./builderDocument";
import type { PremiumBuilderPage } from "./builderPage";
import type { PremiumBuilderSection } from "./builderSection";
import { getPremiumBuilderPage, listPremiumPageSections } from "./documentPages";
import { isPremiumPublicSectionType } from "./sectionTypes";

export interface PremiumChecklistItem {
  id: string;
  label: string;
  complete: boolean;
}

export interface PremiumPageChecklist {
  ok: boolean;
  page: PremiumBuilderPage;
  path: string;
  items: PremiumChecklistItem[];
  sectionCount: number;
  visibleSectionCount: number;
  publicSectionCount: number;
}

export const MIN_HOME_SECTIONS = 3;

/** Returns true for the visible contents of a page, without its header and footer. */
export const isPublicContent = ({ type, visible }: PremiumBuilderSection): boolean =>
  visible && isPremiumPublicSectionType(type);

/** Lists what a page still needs before visitors can see it. */
export function buildPremiumPageChecklist(document: PremiumBuilder, pageId?: string): PremiumPageChecklist {
  const page = getPremiumBuilderPage(document, pageId);
  const isHome = page.type === "home";
  const sections = listPremiumPageSections(document, page.id);
  const contents = sections.filter(isPublicContent);
  // Looks for the two ids in the page's own list, so whether the header or footer is visible plays
  // no part here.
  const hasFrame = ["header", "footer"].every((id) => page.sectionIds.includes(id));
  // The slug point compares two booleans: a home page with slug "" gives true === true, while
  // another page with slug "" gives false === true and stays incomplete. Two visible contents are
  // too few for the home page (2 >= 3 fails), but one is enough elsewhere.
  const items = [
    { id: "visible", label: "Pagina visible en preview", complete: page.visible },
    {
      id: "safe_slug",
      label: isHome ? "Inicio sin slug publico nuevo" : "Slug preparado",
      complete: isHome === (page.slug === ""),
    },
    { id: "core_layout", label: "Header y footer presentes", complete: hasFrame },
    {
      id: "content_sections",
      label: "Contenido visible",
      complete: contents.length >= (isHome ? MIN_HOME_SECTIONS : 1),
    },
    { id: "seo_title", label: "Titulo SEO preparado", complete: (page.seo.title || page.title).trim() !== "" },
    {
      id: "seo_description",
      label: "Descripcion SEO preparada",
      complete: isHome || page.seo.description.trim() !== "",
    },
  ];
  // The visible count includes sections of every type, so it is never smaller than the public
  // count.
  return {
    ok: items.every(({ complete }) => complete),
    page,
    path: `/${page.slug}`,
    items,
    sectionCount: sections.length,
    visibleSectionCount: sections.filter(({ visible }) => visible).length,
    publicSectionCount: contents.length,
  };
}
