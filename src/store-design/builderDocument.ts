/*
 * Turns whatever is stored of a store's design into a complete document. The sections are read
 * first, because the pages keep only ids of sections that exist; the pages come next, because the
 * active page must be one of them. Theme, menu, saved blocks and publishing state are read
 * independently of these. The store's configuration only fills gaps, so a document that has been
 * normalized and stored keeps its contents when the configuration changes later.
 */
import { type Fields, isRecord, toFields } from "../core/rules/cloudValues";
import { asArray, cutText, firstText, toText } from "../core/rules/text";
import { buildDefaultPremiumSections, listDefaultPremiumPages } from "./builderDefaults";
import { normalizePremiumBuilderNavigation, type PremiumBuilderNavigation } from "./builderNavigation";
import {
  CORE_SECTIONS,
  normalizePremiumBuilderPage,
  type PremiumBuilderPage,
  type PremiumSections,
} from "./builderPage";
import {
  normalizePremiumBuilderSection,
  normalizePremiumSavedSections,
  type PremiumSavedSection,
} from "./builderSection";
import { normalizePremiumBuilderTheme, type PremiumBuilderTheme } from "./builderTheme";
import { normalizePremiumComponentRegistry, type PremiumComponentRegistry } from "./components";
import { type PremiumBreakpoint, premiumBreakpoints } from "./designSystem/recipes";
import { toPremiumId } from "./documentText";
import { readOnce } from "./readOnce";
import { unpackPremiumPart } from "./storedDesign";
import { pickListed } from "./storedValues";

/** A designed online store: its look, its menu, its pages and their sections. */
export interface PremiumBuilder {
  /**
   * Written as 1 whatever was stored.
   */
  builderVersion: 1;
  /** The page and the kind of screen that the owner is working on. */
  activePageId: string;
  deviceMode: PremiumBreakpoint;
  theme: PremiumBuilderTheme;
  navigation: PremiumBuilderNavigation;
  pages: PremiumBuilderPage[];
  /**
   * Keyed by each section's own id. The pages hold only these ids, so a change here shows on every
   * page that lists the section.
   */
  sections: PremiumSections;
  /** What the owner has saved for use on any page. */
  blocks: { savedSections: PremiumSavedSection[]; componentRegistry?: PremiumComponentRegistry };
  /** The width of the editor's canvas for each kind of screen. */
  responsive: Record<PremiumBreakpoint, { canvasWidth: number }>;
  publish: PremiumBuilderPublish;
}

/**
 * The state of publication. Dates are kept as text and are empty when neither the document nor the
 * configuration has one.
 */
export interface PremiumBuilderPublish {
  status: "draft" | "published";
  draftUpdatedAt: string;
  publishedAt: string;
  version: string;
  publishedPageIds: string[];
}

/**
 * Limits both the stored pages that are read and the final list. The five usual pages count too,
 * which leaves room for three others.
 */
export const MAX_PAGES = 8;

/**
 * A stored entry replaces the whole entry for its kind of screen. With only `tablet` stored,
 * desktop stays at 1280 and mobile at 390.
 */
const CANVAS_WIDTHS = {
  desktop: { canvasWidth: 1_280 },
  tablet: { canvasWidth: 820 },
  mobile: { canvasWidth: 390 },
};

/**
 * Normalizes a stored document, or creates the first one of a store. Missing parts are taken from the store's
 * configuration; existing ones stay as the owner left them. All other functions expect a normalized document.
 */
export const normalizePremiumBuilder = readOnce((stored, config: object = {}, store: Fields = {}): PremiumBuilder => {
  const builder = toFields(stored);
  const sections = readSections(builder.sections, config);
  const pages = readPages(builder.pages, sections, config, store);
  // Only a candidate: the page may have been removed or cut off by the limit, in which case "home"
  // is used below.
  const activePageId = toPremiumId(builder.activePageId, "home");
  return {
    builderVersion: 1,
    activePageId: pages.some(({ id }) => id === activePageId) ? activePageId : "home",
    deviceMode: pickListed(premiumBreakpoints, builder.deviceMode),
    theme: normalizePremiumBuilderTheme(builder.theme, config),
    navigation: normalizePremiumBuilderNavigation(builder.navigation),
    pages,
    sections,
    blocks: readBlocks(toFields(unpackPremiumPart(builder.blocks))),
    responsive: { ...CANVAS_WIDTHS, ...toFields(builder.responsive) },
    publish: readPublish(toFields(builder.publish), toFields(config)),
  };
});

/** Every document has a header, a footer and the catalog. */
function readSections(stored: unknown, config: object): PremiumSections {
  // Only a missing or unusable value gives the full set of default sections. An empty record
  // counts as a design and gets just the three core sections.
  if (!isRecord(stored)) return buildDefaultPremiumSections(config);
  const sections = Object.entries(stored).map(([name, section]) => {
    // Unpacking has to come before the look at `id`, which decides whether the key is needed as a
    // name.
    const own = toFields(unpackPremiumPart(section));
    return normalizePremiumBuilderSection(own.id ? own : { ...own, id: name }, config);
  });
  // The key is the normalized id, which can differ from the stored key. If two sections end up
  // with the same id, the later one stays.
  const byId: PremiumSections = Object.fromEntries(sections.map((section) => [section.id, section]));
  if (CORE_SECTIONS.every((id) => Object.hasOwn(byId, id))) return byId;
  const usual = Object.entries(buildDefaultPremiumSections(config)).filter(([id]) => CORE_SECTIONS.includes(id));
  // The stored sections are spread last, so they win. If only the header was stored, it stays as
  // the owner left it, and the footer and the catalog are the default ones.
  return { ...Object.fromEntries(usual), ...byId };
}

/** Normalizes the pages. The five that every store has come first, whatever was stored. */
function readPages(stored: unknown, sections: PremiumSections, config: object, store: Fields): PremiumBuilderPage[] {
  const read = (page: unknown, fallback: Partial<PremiumBuilderPage>) =>
    normalizePremiumBuilderPage(page, fallback, sections, config);
  const defaults = listDefaultPremiumPages(config, store).map((page) => read(page, {}));
  // A `Map` keeps a key in its first place when its value is replaced. This is what holds the
  // usual pages in front, whatever the stored order.
  const pages = new Map(defaults.map((page) => [page.id, page]));
  for (const page of asArray(stored).slice(0, MAX_PAGES).map(toFields)) {
    // The former state is looked up by id, then by type, then the first page serves. A page stored
    // with only a type thus takes the id of the usual page of that type and replaces it. A new
    // page "bodas" without a section list starts with the sections of the first page.
    const fallback =
      pages.get(toPremiumId(page.id || page.type, "home")) ??
      defaults.find(({ type }) => type === page.type) ??
      defaults[0];
    const result = read(page, fallback ?? {});
    pages.set(result.id, result);
  }
  // Eight stored pages, all new, would make thirteen with the usual five. The cut drops the last
  // five, never a usual page.
  return [...pages.values()].slice(0, MAX_PAGES);
}

function readBlocks({ savedSections, componentRegistry, components }: Fields): PremiumBuilder["blocks"] {
  // `components` is another accepted name for the registry, read only when the first one is
  // absent. An empty registry is left out of the result.
  const registry = normalizePremiumComponentRegistry(componentRegistry || components);
  return {
    savedSections: normalizePremiumSavedSections(savedSections),
    ...(registry.components.length > 0 && { componentRegistry: registry }),
  };
}

function readPublish(publish: Fields, { published, audit }: Fields): PremiumBuilderPublish {
  const { updatedAt, approvedAt } = toFields(audit);
  // Strictly `true`, so a text such as "true" doesn't count. It matters only for gaps: a stored
  // status "draft" stays, and the approval date is used only if no publishing date is stored.
  const isPublished = published === true;
  return {
    status: STATUSES.find((status) => status === publish.status) ?? (isPublished ? "published" : "draft"),
    draftUpdatedAt: firstText(publish.draftUpdatedAt, updatedAt),
    publishedAt: firstText(publish.publishedAt, isPublished ? approvedAt : ""),
    version: cutText(toText(publish.version), 80),
    publishedPageIds: asArray(publish.publishedPageIds)
      .slice(0, MAX_PAGES)
      .map((id) => toPremiumId(id)),
  };
}

/**
 * `readPublish` needs this only when it is called, so it can stand below. `as const` gives the
 * found status its exact type.
 */
const STATUSES = ["draft", "published"] as const;
