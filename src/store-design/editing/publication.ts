/*
 * Decides whether a designed store may go online, marks its document as published, and carries its
 * look and texts over to the rest of the store configuration. Publishing runs the validation first
 * and changes the document only if every requirement is met. The sync is a separate step that
 * doesn't validate, so it works on drafts as well. Nothing is stored here: the functions return
 * new values, and the caller has to keep them.
 */
import type { PremiumBuilder } from "../builderDocument";
import { CORE_SECTIONS } from "../builderPage";
import type { PremiumBuilderSection } from "../builderSection";
import {
  findPremiumSection,
  getPremiumBuilderPage,
  listPremiumPageSections,
  listPremiumPublicPages,
} from "../documentPages";
import { toPremiumId } from "../documentText";
import { isPublicContent, MIN_HOME_SECTIONS, type PremiumChecklistItem } from "../pageChecklist";
import { isPremiumSectionShown } from "../publicBuilder";
import { normalizePremiumStoreConfig, type PremiumStoreConfig } from "../storeConfig";
import { isPremiumNavigationLinkSafe } from "./navigation";

/** The result of checking what an online store needs before it can be published. */
export interface PremiumBuilderPublishValidation {
  ok: boolean;
  items: PremiumChecklistItem[];
  pageCount: number;
  /**
   * Counts all header links, including those that fail the link check.
   */
  navigationCount: number;
  /**
   * Counts the home page only, without the contents of other pages.
   */
  publicSectionCount: number;
  /**
   * Filled in even when ok is false. Publishing copies this list into the document.
   */
  publishedPageIds: string[];
  homeSectionIds: string[];
}

/** The pages without which no online store is published. */
export const MAIN_PAGES: readonly string[] = ["home", "products", "about", "contact-page"];

export function validatePremiumBuilderForPublish(document: PremiumBuilder): PremiumBuilderPublishValidation {
  const publicIds = listPremiumPublicPages(document).map(({ id }) => id);
  // The first item compares the id of the returned page, so a lookup that yields another page than
  // "home" doesn't pass.
  const home = getPremiumBuilderPage(document, "home");
  const contents = listPremiumPageSections(document, home.id).filter(isPublicContent);
  const { headerLinks } = document.navigation;
  // every is true for an empty list, so the length is checked as well: a store without menu links
  // isn't ready.
  const areLinksSafe =
    headerLinks.length > 0 && headerLinks.every((link) => isPremiumNavigationLinkSafe(link, document));
  // Neither the order nor additional ids matter, only that each wanted one is there.
  const lists = (wanted: readonly string[], ids: readonly string[]) => wanted.every((id) => ids.includes(id));
  // All requirements are evaluated, even after one has failed, so the owner sees everything that
  // is missing at once.
  const items = [
    { id: "home_page", label: "Pagina Inicio preparada", complete: home.id === "home" },
    {
      id: "home_core_sections",
      label: "Inicio conserva header, catalogo y footer",
      complete: lists(CORE_SECTIONS, home.sectionIds),
    },
    {
      id: "public_sections",
      label: "Inicio tiene secciones publicas visibles",
      complete: contents.length >= MIN_HOME_SECTIONS,
    },
    {
      id: "pages_ready",
      label: "Paginas principales preparadas",
      complete: lists(MAIN_PAGES, publicIds),
    },
    { id: "navigation_safe", label: "Menu usa enlaces internos seguros", complete: areLinksSafe },
  ];
  return {
    ok: items.every(({ complete }) => complete),
    items,
    pageCount: publicIds.length,
    navigationCount: headerLinks.length,
    publicSectionCount: contents.length,
    publishedPageIds: publicIds,
    homeSectionIds: home.sectionIds,
  };
}

interface PremiumBuilderPublication {
  ok: boolean;
  /** The published document, or the former one when something is still missing. */
  builder: PremiumBuilder;
  validation: PremiumBuilderPublishValidation;
}

/**
 * Marks a valid document as published at the given time. An empty version is replaced by one made
 * from that time.
 */
export function publishPremiumBuilder(
  document: PremiumBuilder,
  { publishedAt = new Date().toISOString(), version = "" } = {},
): PremiumBuilderPublication {
  const validation = validatePremiumBuilderForPublish(document);
  if (!validation.ok) return { ok: false, builder: document, validation };
  // Date.parse gives NaN for an unreadable time, which would end up in the version. The current
  // time is used instead.
  const time = Date.parse(publishedAt) || Date.now();
  // keepPublicPremiumDesign compares this version with the stored one to recognize a new
  // publication. If both are equal, the design is treated as a draft and the former public one is
  // kept.
  const publish = {
    status: "published" as const,
    draftUpdatedAt: document.publish.draftUpdatedAt || publishedAt,
    publishedAt,
    version: toPremiumId(version || `builder-${time}`, "builder-version"),
    publishedPageIds: validation.publishedPageIds,
  };
  return { ok: true, builder: { ...document, activePageId: "home", publish }, validation };
}

/**
 * Copies the document's look and texts into the rest of the configuration, which catalogs, links and stores without
 * designed pages read. This includes texts that the owner has emptied: otherwise a deleted sentence would stay public.
 */
export function syncPremiumConfigFromBuilder(config: PremiumStoreConfig, document: PremiumBuilder): PremiumStoreConfig {
  const { palette, typography, buttonStyle, cardStyle, sectionWidth, shadowStyle } = document.theme;
  const { seo } = getPremiumBuilderPage(document, "home");
  // Only what counts as public content on the home page decides which parts of the store are
  // switched on.
  const types = listPremiumPageSections(document, "home")
    .filter(isPublicContent)
    .map(({ type }) => type);
  // The set keeps the first place of each type, and the catalog is added at the end if it is
  // absent: hero, faq, hero becomes hero, faq, catalog.
  const shownTypes = [...new Set([...types, "catalog"])];
  const shows = (type: PremiumBuilderSection["type"]) => shownTypes.includes(type);
  // May come from a cover that is hidden or no longer on the home page. Its texts are then still
  // copied, while shows("hero") is false.
  const cover = findCover(document)?.settings;
  // In brand, hero and sections the former values are spread first, so the document's values win,
  // even when empty. The cover's asset is kept only if its url equals imageUrl: with a new address
  // and the asset of the former photo, coverAsset becomes null. Without any cover, the former hero
  // and cover image stay.
  return normalizePremiumStoreConfig({
    ...config,
    builder: document,
    brand: {
      ...config.brand,
      primaryColor: palette.primary,
      secondaryColor: palette.secondary,
      accentColor: palette.accent,
      colors: { ...config.brand.colors, ...palette },
      typography,
      buttonStyle,
      cardStyle,
      sectionWidth,
      shadowStyle,
      ...(cover && {
        coverImageUrl: cover.imageUrl,
        coverAsset: cover.imageAsset?.url === cover.imageUrl ? cover.imageAsset : null,
        coverImageFit: cover.imageFit,
        coverImageFocalPoint: cover.imageFocalPoint,
      }),
    },
    hero: cover
      ? { ...config.hero, ...cover, ctaPrimaryLabel: cover.primaryCta, ctaSecondaryLabel: cover.secondaryCta }
      : config.hero,
    sections: {
      ...config.sections,
      sectionOrder: shownTypes,
      enabledSections: shownTypes,
      hero: shows("hero"),
      categories: shows("categories"),
      featuredProducts: shows("featuredProducts"),
      testimonials: shows("testimonials"),
      policies: shows("policies"),
      contact: shows("contact"),
      socialCarousel: false,
    },
    seo: {
      ...config.seo,
      title: seo.title || config.seo.title,
      description: seo.description || config.seo.description,
    },
  });
}

/**
 * Accepts undefined so that findCover can pass on a lookup without a result. The narrowed type
 * gives access to the settings that only covers have.
 */
const isCover = (section: PremiumBuilderSection | undefined): section is PremiumBuilderSection<"hero"> =>
  section?.type === "hero";

/** Returns the cover that visitors see first. Some home pages have none. */
export const findPremiumHomeCover = (document: PremiumBuilder): PremiumBuilderSection<"hero"> | undefined =>
  listPremiumPageSections(document, "home").filter(isCover).find(isPremiumSectionShown);

/** Returns the cover that visitors see first, or the one that every store begins with. */
function findCover(document: PremiumBuilder): PremiumBuilderSection<"hero"> | undefined {
  // The fallback ignores visibility and page. It gives undefined if there is no section "hero" or
  // if it has another type.
  return findPremiumHomeCover(document) ?? [findPremiumSection(document, "hero")].find(isCover);
}
