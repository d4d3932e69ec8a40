import { isRecord, toFields } from "../core/rules/cloudValues";
import { asArray } from "../core/rules/text";
import { cleanPremiumText, toPremiumId } from "./documentText";

/** A word of the menu or the footer, and where it leads. */
export interface PremiumNavigationLink {
  id: string;
  label: string;
  /** To a page, or to one of its sections. */
  kind: "page" | "section";
  targetPageId: string;
  /** Empty for a link to a page. */
  targetSectionId: string;
  /** The section, or else the page. */
  target: string;
}

export interface PremiumFooterColumn {
  id: string;
  title: string;
  links: PremiumNavigationLink[];
}

export interface PremiumBuilderNavigation {
  headerLinks: PremiumNavigationLink[];
  footerColumns: PremiumFooterColumn[];
}

export const MAX_HEADER_LINKS = 8;
export const MAX_FOOTER_COLUMNS = 4;
export const MAX_COLUMN_LINKS = 8;

const home = { id: "inicio", label: "Inicio", kind: "page", targetPageId: "home" };
const products = {
  id: "productos",
  label: "Productos",
  kind: "section",
  targetPageId: "home",
  targetSectionId: "catalog",
};
const contact = { id: "contacto", label: "Contacto", kind: "page", targetPageId: "contact-page" };
const about = { id: "nosotros", label: "Nosotros", kind: "page", targetPageId: "about" };

/** Of a store that has none of its own yet. */
export const premiumDefaultNavigation: PremiumBuilderNavigation = {
  headerLinks: readLinks([home, products, about, contact], MAX_HEADER_LINKS),
  footerColumns: [normalizePremiumFooterColumn({ id: "enlaces", links: [home, products, contact] }, 0)],
};

/** A store is never without a menu: one that was emptied is as it was before. */
export function normalizePremiumBuilderNavigation(
  stored: unknown,
  fallback: PremiumBuilderNavigation = premiumDefaultNavigation,
): PremiumBuilderNavigation {
  const navigation = toFields(stored);
  const headerLinks = readLinks(navigation.headerLinks, MAX_HEADER_LINKS);
  const footerColumns = asArray(navigation.footerColumns)
    .slice(0, MAX_FOOTER_COLUMNS)
    .map(normalizePremiumFooterColumn)
    .filter(({ title, links }) => title || links.length > 0);
  return {
    headerLinks: headerLinks.length > 0 ? headerLinks : fallback.headerLinks,
    footerColumns: footerColumns.length > 0 ? footerColumns : fallback.footerColumns,
  };
}

/** The menu and the footer without the words that lead elsewhere. */
export const keepPremiumLinks = (
  { headerLinks, footerColumns }: PremiumBuilderNavigation,
  isKept: (link: PremiumNavigationLink) => boolean,
): PremiumBuilderNavigation => ({
  headerLinks: headerLinks.filter(isKept),
  footerColumns: footerColumns.map((column) => ({ ...column, links: column.links.filter(isKept) })),
});

function readLinks(stored: unknown, maxLength: number): PremiumNavigationLink[] {
  return asArray(stored)
    .slice(0, maxLength)
    .map((link, position) => normalizePremiumNavigationLink(link, position))
    .filter(({ label }) => label);
}

/** Older documents have a link as its word alone, and its place under one name for both kinds. */
export function normalizePremiumNavigationLink(
  stored: unknown,
  position: number,
  defaultPageId = "home",
): PremiumNavigationLink {
  const link = isRecord(stored) ? stored : { label: stored, kind: "page" };
  const kind = link.kind === "page" || link.kind === "section" ? link.kind : guessKind(link);
  const isPage = kind === "page";
  const targetPageId = toPremiumId(link.targetPageId || (isPage && link.target) || defaultPageId, defaultPageId);
  const targetSectionId = isPage ? "" : toPremiumId(link.targetSectionId || link.target, "");
  return {
    id: toPremiumId(link.id || `nav-${position + 1}`),
    label: cleanPremiumText(link.label, 40),
    kind,
    targetPageId,
    targetSectionId,
    target: targetSectionId || targetPageId,
  };
}

const guessKind = ({ targetSectionId, target }: Record<string, unknown>) =>
  targetSectionId || target ? "section" : "page";

export function normalizePremiumFooterColumn(stored: unknown, position: number): PremiumFooterColumn {
  const column = toFields(stored);
  return {
    id: toPremiumId(column.id || `footer-${position + 1}`),
    title: cleanPremiumText(column.title ?? "Enlaces", 40),
    links: readLinks(column.links, MAX_COLUMN_LINKS),
  };
}
