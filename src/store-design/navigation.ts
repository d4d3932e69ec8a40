import type { PremiumBuilder } from "./builderDocument";
import type { PremiumNavigationLink } from "./builderNavigation";
import { getPremiumBuilderPage } from "./documentPages";
import { isPremiumLinkShown } from "./publicBuilder";
import { getPremiumPageSegment, resolvePremiumStorePage } from "./storeRoute";

/** A link of the menu or the footer with its address. */
export interface PremiumShownLink extends PremiumNavigationLink {
  href: string;
}

const MAX_FOOTER_LINKS = 16;

export function buildPremiumPagePath(document: PremiumBuilder, pageId: unknown = "home", basePath = ""): string {
  const page = getPremiumBuilderPage(document, pageId);
  const base = basePath.replace(/\/+$/, "") || "/tienda";
  const segment = page.type === "home" ? "" : getPremiumPageSegment(page);
  return segment ? `${base}/${segment}` : base;
}

/**
 * Completes addresses such as "/contacto", which owners write for a page of their store, with the store's own path.
 * Other addresses are returned unchanged.
 */
export function completePremiumHref(document: PremiumBuilder, href: string, basePath: string): string {
  const [, segment, place = ""] = /^\/([^/?#]*)\/?([?#].*)?$/.exec(href) ?? [];
  if (segment === undefined) return href;
  const { ok, pageId } = resolvePremiumStorePage(document, segment);
  return ok ? buildPremiumPagePath(document, pageId, basePath) + place : href;
}

/** Returns true for a link to a page that the store doesn't have, or hides. */
export const isPremiumHrefLost = (document: PremiumBuilder, href: string): boolean =>
  href.startsWith("/") && completePremiumHref(document, href, "") === href;

/** Places that every store has, also one without designed pages. */
const SHORT_ANCHORS = new Map([
  ["catalog", "#premium-products"],
  ["contact", "#premium-contact"],
  ["policies", "#premium-policies"],
  ["hero", "#premium-store-top"],
  ["header", "#premium-store-top"],
  ["", "#premium-store-top"],
]);

/** Returns the anchor of a section. */
export function getPremiumSectionAnchor(sectionId: string): string {
  const id = sectionId.trim();
  return SHORT_ANCHORS.get(id) ?? `#builder-section-${id.replace(/[^\w-]/g, "")}`;
}

export function buildPremiumNavigationHref(
  document: PremiumBuilder,
  { kind, targetPageId, targetSectionId }: PremiumNavigationLink,
  basePath = "",
): string {
  const path = buildPremiumPagePath(document, targetPageId, basePath);
  return kind === "section" ? path + getPremiumSectionAnchor(targetSectionId) : path;
}

/** Stores that were published earlier may still contain links that lead nowhere, so these are left out here, too. */
function showLinks(document: PremiumBuilder, links: readonly PremiumNavigationLink[], basePath: string) {
  return links
    .filter((link) => isPremiumLinkShown(document, link))
    .map((link): PremiumShownLink => ({ ...link, href: buildPremiumNavigationHref(document, link, basePath) }));
}

export const listPremiumHeaderLinks = (document: PremiumBuilder, basePath = ""): PremiumShownLink[] =>
  showLinks(document, document.navigation.headerLinks, basePath);

export function listPremiumFooterLinks(document: PremiumBuilder, basePath = "") {
  return document.navigation.footerColumns
    .flatMap(({ id, links }) => showLinks(document, links, basePath).map((link) => ({ ...link, columnId: id })))
    .slice(0, MAX_FOOTER_LINKS);
}
