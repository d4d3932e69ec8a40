import { toSafeHttpUrl } from "../core/rules/safeAddresses";
import { toText } from "../core/rules/text";
import { isPremiumDefaultPage } from "./builderDefaults";
import type { PremiumBuilder } from "./builderDocument";
import { keepPremiumLinks } from "./builderNavigation";
import { CORE_SECTIONS, type PremiumBuilderPage } from "./builderPage";
import { normalizePremiumBuilderSection, type PremiumBuilderSection } from "./builderSection";
import { toPortableBuilderTheme } from "./builderTheme";
import { premiumBreakpoints } from "./designSystem/recipes";
import { toPremiumId } from "./documentText";

/**
 * What visitors may read of a designed store. Its file is open to everybody: pages and sections that its owner hides stay
 * out of it, and so does what is only there to be worked with.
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
    navigation: keepPremiumLinks(document.navigation, ({ targetPageId }) => isShown(targetPageId)),
    pages: document.pages.flatMap((page) => {
      if (isShownPage(page)) return { ...page, sectionIds: page.sectionIds.filter(isPublished) };
      return isPremiumDefaultPage(page.id) ? emptyPage(page) : [];
    }),
    sections: byId,
    blocks: { savedSections: [] },
    publish: { ...document.publish, publishedPageIds },
  };
}

/** Somebody always sees the first page. */
const isShownPage = ({ id, visible }: PremiumBuilderPage) => visible || id === "home";

/** On one kind of screen at least. */
export const isPremiumSectionShown = ({ visible, responsive }: PremiumBuilderSection): boolean =>
  visible && premiumBreakpoints.some((device) => !responsive[device].hidden);

/** Without its place, one that every store has would come back visible. */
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

/** To a place on the page, to another page of the store, or to another site. */
export function sanitizePremiumPublicHref(href: unknown): string {
  const text = toText(href).trim();
  return /^(#[a-z][\w:-]{0,79}|\/[a-z\d-]{0,120})$/i.test(text) ? text : toSafeHttpUrl(text);
}

export type PublicPremiumBuilder = ReturnType<typeof buildPublicPremiumBuilder>;

/** The document as it stands in the published catalog, where it is read as a document again. */
export function buildPublicPremiumBuilder(document: PremiumBuilder) {
  const { theme, ...shown } = hidePremiumPrivateParts(document);
  return { ...shown, theme: toPortableBuilderTheme(theme) };
}

/** Sections whose products were chosen one by one also name those that the store hides. */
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
