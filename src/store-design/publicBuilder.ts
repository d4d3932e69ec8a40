import { toSafeHttpUrl } from "../core/rules/safeAddresses";
import { toText } from "../core/rules/text";
import { isPremiumDefaultPage } from "./builderDefaults";
import type { PremiumBuilder } from "./builderDocument";
import { keepPremiumLinks, type PremiumNavigationLink } from "./builderNavigation";
import { CORE_SECTIONS, type PremiumBuilderPage } from "./builderPage";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "./builderSection";
import { toPortableBuilderTheme } from "./builderTheme";
import { premiumBreakpoints } from "./designSystem/recipes";
import { findPremiumSection } from "./documentPages";
import { toPremiumId } from "./documentText";

/**
 * Returns the part of a document that visitors may read. The published file is open to everybody, so it contains
 * neither hidden pages and sections nor what only the designer needs.
 */
export function hidePremiumPrivateParts(document: PremiumBuilder): PremiumBuilder {
  const shown = document.pages.filter(isShownPage);
  const listed = new Set(shown.flatMap(({ sectionIds }) => sectionIds));
  const sections = Object.values(document.sections).flatMap((section) => {
    if (listed.has(section.id) && isPremiumSectionShown(section)) return showSection(section);
    return CORE_SECTIONS.includes(section.id) ? emptySection(section) : [];
  });
  const byId = Object.fromEntries(sections.map((section) => [section.id, section]));
  const isPublished = (id: string) => Object.hasOwn(byId, id);
  const isShown = (pageId: string) => shown.some(({ id }) => id === pageId);
  const publishedPageIds = document.publish.publishedPageIds.filter(isShown);
  return {
    ...document,
    activePageId: "home",
    deviceMode: "desktop",
    navigation: keepPremiumLinks(document.navigation, (link) => isPremiumLinkShown(document, link)),
    pages: document.pages.flatMap((page) => {
      if (isShownPage(page)) return { ...page, sectionIds: page.sectionIds.filter(isPublished) };
      return isPremiumDefaultPage(page.id) ? emptyPage(page) : [];
    }),
    sections: byId,
    blocks: { savedSections: [] },
    publish: { ...document.publish, publishedPageIds },
  };
}

/** The first page is always visible. */
const isShownPage = ({ id, visible }: PremiumBuilderPage) => visible || id === "home";

/** Returns true when a section is visible on at least one kind of screen. */
export const isPremiumSectionShown = ({ visible, responsive }: PremiumBuilderSection): boolean =>
  visible && premiumBreakpoints.some((device) => !responsive[device].hidden);

/**
 * Returns true when visitors see what a link of the menu or the footer leads to. Other links aren't published. They stay
 * in the draft, for when their page or section is shown again.
 */
export function isPremiumLinkShown(
  document: PremiumBuilder,
  { kind, targetPageId, targetSectionId }: PremiumNavigationLink,
): boolean {
  const page = document.pages.find(({ id }) => id === targetPageId);
  if (!page || !isShownPage(page)) return false;
  if (kind === "page") return true;
  const section = findPremiumSection(document, targetSectionId);
  return section !== undefined && page.sectionIds.includes(section.id) && isPremiumSectionShown(section);
}

/**
 * Keeps the place of a hidden section that every store has. If it were missing, it would be restored as a visible one.
 */
const emptySection = ({ id, type, locked }: PremiumBuilderSection) =>
  normalizePremiumBuilderSection({ id, type, locked, visible: false });

const emptyPage = (page: PremiumBuilderPage): PremiumBuilderPage => ({
  ...page,
  title: "",
  slug: "",
  sectionIds: [],
  seo: { title: "", description: "" },
});

function showSection(section: PremiumBuilderSection): PremiumBuilderSection {
  if (section.type === "layout") {
    const { componentInstance, ...settings } = section.settings;
    return { ...section, settings };
  }
  if (section.type === "button" || section.type === "link") {
    return { ...section, settings: { ...section.settings, href: sanitizePremiumPublicHref(section.settings.href) } };
  }
  return section;
}

/** Accepts an anchor on the page, another page of the store, or another site. */
export function sanitizePremiumPublicHref(href: unknown): string {
  const text = toText(href).trim();
  return /^(#[a-z][\w:-]{0,79}|\/[a-z\d-]{0,120})$/i.test(text) ? text : toSafeHttpUrl(text);
}

export type PublicPremiumBuilder = ReturnType<typeof buildPublicPremiumBuilder>;

/** Returns the document for the published catalog, from which it is later read as a document again. */
export function buildPublicPremiumBuilder(document: PremiumBuilder) {
  const { theme, ...shown } = hidePremiumPrivateParts(document);
  return { ...shown, theme: toPortableBuilderTheme(theme) };
}

/** Removes the ids of hidden products from sections whose products were chosen one by one. */
export function omitUnpublishedPremiumProducts(
  builder: PublicPremiumBuilder,
  products: readonly { id: string }[],
): PublicPremiumBuilder {
  const published = new Set(products.map(({ id }) => toPremiumId(id, "")));
  const sections = Object.entries(builder.sections).map(([id, section]): [string, PremiumBuilderSection] => {
    if (section.type !== "catalog" && section.type !== "featuredProducts") return [id, section];
    const productIds = section.settings.productIds.filter((productId) => published.has(productId));
    return [id, { ...section, settings: { ...section.settings, productIds } }];
  });
  return { ...builder, sections: Object.fromEntries(sections) };
}
