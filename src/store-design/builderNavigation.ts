import { isRecord, toFields } from "../core/rules/cloudValues";
import { asArray } from "../core/rules/text";
import { cleanPremiumText, toPremiumId } from "./documentText";

/** A link in the menu or the footer. */
export interface PremiumNavigationLink {
  id: string;
  label: string;
  /** Says whether the link leads to a page or to one of its sections. */
  kind: "page" | "section";
  targetPageId: string;
  /** Empty for a link to a page. */
  targetSectionId: string;
  /** The id of the section, or of the page when there is no section. */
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

/** The menu and the footer of a store that has none of its own yet. */
export const premiumDefaultNavigation: PremiumBuilderNavigation = {
  headerLinks: readLinks([home, products, about, contact], MAX_HEADER_LINKS),
  footerColumns: [normalizePremiumFooterColumn({ id: "enlaces", links: [home, products, contact] }, 0)],
};

/** Normalizes the menu and the footer. If one of them is empty, the fallback is used, since a store always has both. */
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

/** Returns the menu and the footer with only those links that pass the test. */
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

/** Normalizes a link. In older documents, a link can be just its label, and `target` names a page or a section. */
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
