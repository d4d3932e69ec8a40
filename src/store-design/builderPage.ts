import { type Fields, toFields } from "../core/rules/cloudValues";
import { asArray } from "../core/rules/text";
import type { PremiumBuilderSection } from "./builderSection";
import { readPremiumTextSetting, toPremiumId, toPremiumSlug } from "./documentText";
import { pickListed } from "./storedValues";

/** All sections of a store by their ids. Those that no page lists stay available. */
export type PremiumSections = Readonly<Record<string, PremiumBuilderSection>>;

const PAGE_TYPES = ["home", "products", "about", "contact", "policies", "custom"] as const;
export type PremiumPageType = (typeof PAGE_TYPES)[number];

export interface PremiumBuilderPage {
  id: string;
  type: PremiumPageType;
  title: string;
  /** The last segment of the page's address; empty for the first page. */
  slug: string;
  /** A hidden page isn't published, and no link leads to it. */
  visible: boolean;
  locked: boolean;
  /** The ids of the page's sections, in the order in which they are shown. */
  sectionIds: string[];
  seo: { title: string; description: string };
}

/** Normalizes a page. The fallback is the page's former state, or that of a new store. */
export function normalizePremiumBuilderPage(
  stored: unknown,
  fallback: Partial<PremiumBuilderPage>,
  sections: PremiumSections,
  config: object = {},
): PremiumBuilderPage {
  const page = toFields(stored);
  const type = pickListed(PAGE_TYPES, page.type || fallback.type);
  const isHome = type === "home";
  const id = toPremiumId(page.id || fallback.id || type, type);
  return {
    id,
    type,
    title: readPremiumTextSetting(page, "title", fallback.title ?? "Pagina", 90),
    slug: isHome ? "" : toPremiumSlug(page.slug || fallback.slug || id),
    visible: page.visible !== false,
    locked: isHome || Boolean(page.locked),
    sectionIds: listSectionIds(page, fallback, sections, isHome),
    seo: readSeo(toFields(page.seo), fallback.seo, toFields(toFields(config).seo)),
  };
}

function readSeo(seo: Fields, fallback: PremiumBuilderPage["seo"] | undefined, store: Fields) {
  return {
    title: readPremiumTextSetting(seo, "title", fallback?.title || store.title, 140),
    description: readPremiumTextSetting(seo, "description", fallback?.description || store.description, 220),
  };
}

/** Sections that every store has. */
export const CORE_SECTIONS = ["header", "footer", "catalog"];

/** Lists the sections of a page. Every page has the header and the footer, and the first one also has the catalog. */
function listSectionIds(
  page: Fields,
  fallback: Partial<PremiumBuilderPage>,
  sections: PremiumSections,
  isHome: boolean,
): string[] {
  const own = asArray(page.sectionIds);
  const exists = (id: string) => Object.hasOwn(sections, id);
  const listed = (own.length > 0 ? own : asArray(fallback.sectionIds)).map((id) => toPremiumId(id, "")).filter(exists);
  const ids = listed.length > 0 ? listed : ["header", "catalog", "footer"].filter(exists);
  const core = isHome ? CORE_SECTIONS : ["header", "footer"];
  return [...ids, ...core.filter((id) => exists(id) && !ids.includes(id))];
}
