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
 * What the designer holds at one moment. Every change makes a new record, and results are cached per record: pass the
 * same record to all audits.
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
  /** The page's address within the store. */
  path: string;
  /** All sections of the page, including hidden ones. */
  sections: PremiumBuilderSection[];
  shown: PremiumBuilderSection[];
}

type DesignedSite = ReturnType<typeof describe>;

/** Describes what visitors would find. The result is cached, since all audits need it. */
export const describeDesignedSite = rememberPerRecord(describe);

function describe(builder: PremiumBuilder) {
  const pages = listPremiumPublicPages(builder).map((page) => describePage(builder, page));
  const home = describePage(builder, getPremiumBuilderPage(builder, "home"));
  return {
    builder,
    pages,
    home,
    /** The sections of all pages. One that stands on several pages is listed once. */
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

/** Sections that show a chosen number of products. */
export const isProductSection = isOfType("featuredProducts", "catalog");
/** Sections whose pictures make a page slow to load. */
export const isPictureSection = isOfType("hero", "gallery", "textImage");

const MAX_SHOWN_PRODUCTS = 12;
export const MAX_HOME_SECTIONS = 12;

export const isOverfull = (section: PremiumBuilderSection): boolean =>
  isProductSection(section) && section.settings.limit > MAX_SHOWN_PRODUCTS;

/** Counts the letters of a text, without the blanks at its ends. */
export const countLetters = (text: unknown): number => toText(text).trim().length;

/** Returns the owner's texts in a section of any type. A text that the section doesn't have is empty. */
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

/** The place in the designer where something can be fixed. */
export interface PremiumGuidancePlace {
  panelId: "insert" | "design" | "seo" | "layers" | "content";
  /** The page to open; empty where that doesn't matter. */
  pageId: string;
  /** The id of a section, "seo" for a page's search texts, "menu" for the store's menu, or empty. */
  targetId: string;
}

type PlaceOnSite = Partial<Pick<PremiumGuidancePlace, "pageId" | "targetId">>;

export const onPage = (sitePage: SitePage | undefined): PlaceOnSite => ({ pageId: sitePage?.page.id ?? "" });

/** Returns the first page that shows the section, and the section. */
export function atSection({ home, pages }: DesignedSite, section: PremiumBuilderSection | undefined): PlaceOnSite {
  if (!section) return {};
  const page = [home, ...pages].find(({ shown }) => shown.includes(section));
  return { pageId: page?.page.id ?? "", targetId: section.id };
}
