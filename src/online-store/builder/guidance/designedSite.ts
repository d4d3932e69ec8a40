import { getPublicVisibleProducts } from "../../../catalog/publicProducts";
import type { StorefrontCatalog } from "../../../catalog/snapshot/storefrontCatalog";
import type { StoreRecord } from "../../../core/rules/accountRecords";
import { toFields } from "../../../core/rules/cloudValues";
import { asArray, toText } from "../../../core/rules/text";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import type { PremiumBuilderPage } from "../../../store-design/builderPage";
import type { PremiumBuilderSection } from "../../../store-design/builderSection";
import {
  getPremiumBuilderPage,
  listPremiumPageSections,
  listPremiumPublicPages,
} from "../../../store-design/documentPages";
import type { PremiumSectionType } from "../../../store-design/sectionTypes";
import type { PremiumStoreConfig } from "../../../store-design/storeConfig";

/**
 * What the designer holds at one moment. A change makes another such record, and what is worked out of one is kept with it:
 * pass the same record to whoever judges it.
 */
export interface DesignedStore {
  builder: PremiumBuilder;
  draft: PremiumStoreConfig;
  store: StoreRecord;
  catalog: StorefrontCatalog;
}

export interface SitePage {
  page: PremiumBuilderPage;
  isHome: boolean;
  /** Its address within the store. */
  path: string;
  /** Hidden ones too. */
  sections: PremiumBuilderSection[];
  shown: PremiumBuilderSection[];
}

type DesignedSite = ReturnType<typeof describe>;

/** What visitors would find, counted once for all who judge it. */
export const describeDesignedSite = rememberPerRecord(describe);

function describe(builder: PremiumBuilder) {
  const pages = listPremiumPublicPages(builder).map((page) => describePage(builder, page));
  const home = describePage(builder, getPremiumBuilderPage(builder, "home"));
  return {
    builder,
    pages,
    home,
    /** Each once, also one that stands on several pages. */
    sections: [...new Set(pages.flatMap(({ shown }) => shown))],
  };
}

function describePage(builder: PremiumBuilder, page: PremiumBuilderPage): SitePage {
  const isHome = page.type === "home" || page.id === "home";
  const sections = listPremiumPageSections(builder, page.id);
  const slugPath = page.slug ? `/${page.slug}` : "/sin-slug";
  return { page, isHome, path: isHome ? "/" : slugPath, sections, shown: sections.filter(({ visible }) => visible) };
}

export const countPublicProducts = rememberPerRecord(
  (catalog: StorefrontCatalog) => getPublicVisibleProducts(catalog.items).length,
);

type SectionOf<Type extends PremiumSectionType> = Extract<PremiumBuilderSection, { type: Type }>;

export function isOfType<const Type extends PremiumSectionType>(...types: Type[]) {
  return (section: PremiumBuilderSection): section is SectionOf<Type> =>
    (types as PremiumSectionType[]).includes(section.type);
}

/** Those that show products, with how many. */
export const isProductSection = isOfType("featuredProducts", "catalog");
/** Those that weigh on a page. */
export const isPictureSection = isOfType("hero", "gallery", "textImage");

const MAX_SHOWN_PRODUCTS = 12;
export const MAX_HOME_SECTIONS = 12;

export const isOverfull = (section: PremiumBuilderSection): boolean =>
  isProductSection(section) && section.settings.limit > MAX_SHOWN_PRODUCTS;

/** Without the blanks at its ends, which nobody reads. */
export const countLetters = (text: unknown): number => toText(text).trim().length;

/** What its owner wrote in a section, whatever its type; empty where it has no such text. */
export const readSectionWords = rememberPerRecord(({ settings }: PremiumBuilderSection) => {
  const { title, subtitle, text, items, questions } = toFields(settings);
  return {
    title: toText(title).trim(),
    subtitle: toText(subtitle).trim(),
    text: toText(text).trim(),
    items: asArray(items).map(toFields),
    questions: asArray(questions).map(toFields),
  };
});

/** Where the designer shows what is to be mended. */
export interface PremiumGuidancePlace {
  panelId: "design" | "seo" | "layers" | "content";
  /** Becomes the page at hand; empty where that doesn't matter. */
  pageId: string;
  /** A section, "seo" for a page's search texts, or empty. */
  targetId: string;
}

type PlaceOnSite = Partial<Pick<PremiumGuidancePlace, "pageId" | "targetId">>;

export const onPage = (sitePage: SitePage | undefined): PlaceOnSite => ({ pageId: sitePage?.page.id ?? "" });

/** On the first page that shows the section. */
export function atSection({ home, pages }: DesignedSite, section: PremiumBuilderSection | undefined): PlaceOnSite {
  if (!section) return {};
  const page = [home, ...pages].find(({ shown }) => shown.includes(section));
  return { pageId: page?.page.id ?? "", targetId: section.id };
}
