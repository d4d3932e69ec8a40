/*
 * Audits a store for search engines, accessibility, speed and selling. Each category has a
 * function that lists its rows from the shared site description, and a row may leave out its
 * finding and parts of its place. The builder function completes the rows with the defaults of
 * their category, then scores every category and the whole. Rows are written even when they pass,
 * so their places must also work when nothing was found to fix. The result is cached per record
 * and is used by the publish review as well.
 */
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { measurePremiumColorContrast } from "../../../store-design/designSystem/contrast";
import { gradePremiumQuality, listPendingChecks, scorePremiumChecks } from "./auditScales";
import {
  atSection,
  countLetters,
  countPublicProducts,
  type DesignedStore,
  describeDesignedSite,
  isOfType,
  isOverfull,
  isPictureSection,
  MAX_HOME_SECTIONS,
  onPage,
  type PremiumGuidancePlace,
  readSectionWords,
  type SitePage,
} from "./designedSite";

/** The categories of what makes a good online store. None of it prevents the publication. */
const premiumQualityCategoryLabels = {
  seo: "SEO",
  accessibility: "Accesibilidad",
  performance: "Rendimiento",
  commerce: "Venta",
} as const;

export type PremiumQualityCategory = keyof typeof premiumQualityCategoryLabels;

export interface PremiumQualityItem {
  id: string;
  category: PremiumQualityCategory;
  label: string;
  complete: boolean;
  /**
   * Pending "important" items are counted separately and become warnings before a publication;
   * "advisory" ones stay within the audit.
   */
  severity: "important" | "advisory";
  /** The finding; often empty. */
  detail: string;
  /**
   * Always complete here, although a row may give only a part of it or none.
   */
  place: PremiumGuidancePlace;
}

export type PremiumQualityAudit = ReturnType<typeof buildPremiumQualityAudit>;

export const buildPremiumQualityAudit = rememberPerRecord((designed: Pick<DesignedStore, "builder" | "catalog">) => {
  const site = describeDesignedSite(designed.builder);
  const rows = {
    seo: listSeoRows(site),
    accessibility: listAccessibilityRows(site),
    performance: listPerformanceRows(site),
    commerce: listCommerceRows(site, countPublicProducts(designed.catalog)),
  };
  // The order of the keys in `rows` is the order of the categories and of the joined items.
  const categories = (Object.keys(rows) as PremiumQualityCategory[]).map((id) => {
    const items = rows[id].map(({ place, ...row }): PremiumQualityItem => {
      // A row's own panel goes before the usual one of its category.
      const panelId = place?.panelId ?? PANELS[id];
      // The search texts are the default target in the SEO panel only. A row that switches to
      // another panel, like the one for slugs, must not inherit it.
      const targetId = panelId === "seo" ? "seo" : "";
      // Defaults stand before the spreads, so whatever a row gives wins. Example: the row for the
      // home title gives only its page id and ends up with the panel "seo", that page and the
      // target "seo". The menu row gives the panel "content" and the target "menu", and its page
      // stays empty.
      return { detail: "", ...row, category: id, place: { panelId, pageId: "", targetId, ...place } };
    });
    const pendingCount = listPendingChecks(items).length;
    return { id, label: premiumQualityCategoryLabels[id], items, score: scorePremiumChecks(items), pendingCount };
  });
  const items = categories.flatMap((category) => category.items);
  const pending = listPendingChecks(items);
  // Scored over the items themselves, not as a mean of the category scores: performance has four
  // rows and the others five, so the categories don't weigh quite the same.
  const score = scorePremiumChecks(items);
  const { status: level, text: summary } = gradePremiumQuality(score);
  return {
    score,
    level,
    summary,
    categories,
    items,
    pendingCount: pending.length,
    importantPendingCount: pending.filter(({ severity }) => severity === "important").length,
  };
});

type Site = ReturnType<typeof describeDesignedSite>;

/** The tool in which most items of a category can be fixed. */
const PANELS = { seo: "seo", accessibility: "design", performance: "layers", commerce: "content" } as const;

/**
 * What a category writes down; the builder function adds the missing parts.
 */
interface Row extends Omit<PremiumQualityItem, "category" | "detail" | "place"> {
  detail?: string;
  place?: Partial<PremiumGuidancePlace>;
}

const isHero = isOfType("hero");

function listSeoRows({ builder, pages, home }: Site): Row[] {
  const { title, description } = home.page.seo;
  // The home page is left out because it has a stricter row of its own. Only the first page found
  // is offered as the place; once it is described, the next one follows. If there is none,
  // `onPage` returns an empty page id.
  const undescribed = pages.find(({ page }) => page.type !== "home" && countLetters(page.seo.description) < 60);
  const unaddressed = findWithoutOwnAddress(pages);
  return [
    {
      id: "home_seo_title",
      label: "Home con titulo SEO entre 20 y 70 caracteres",
      complete: isWithin(countLetters(title), 20, 70),
      severity: "important",
      place: onPage(home),
    },
    {
      id: "home_seo_description",
      label: "Home con descripcion SEO entre 80 y 170 caracteres",
      complete: isWithin(countLetters(description), 80, 170),
      severity: "important",
      place: onPage(home),
    },
    {
      id: "visible_page_descriptions",
      label: "Paginas visibles con descripcion SEO",
      complete: !undescribed,
      severity: "advisory",
      place: onPage(undescribed),
    },
    {
      id: "unique_slugs",
      label: "Slugs visibles sin duplicados",
      complete: !unaddressed,
      severity: "important",
      place: { panelId: "content", ...onPage(unaddressed) },
    },
    {
      id: "internal_navigation",
      label: "Menu con al menos 3 enlaces internos",
      complete: builder.navigation.headerLinks.length >= 3,
      severity: "advisory",
      place: { panelId: "content", targetId: "menu" },
    },
  ];
}

/**
 * Both ends belong to the range: a title of 20 or 70 letters passes, one of 19 or 71 doesn't.
 */
const isWithin = (value: number, from: number, to: number) => value >= from && value <= to;

/** Finds a page that can't be reached: one without an address, or the second of two with the same address. */
function findWithoutOwnAddress(pages: readonly SitePage[]): SitePage | undefined {
  // Starting with the empty text makes a missing slug look taken, so one test covers both cases.
  const known = new Set([""]);
  return pages.find(({ page }) => {
    // The home page is known as "home" whatever its slug, so another page with that slug is
    // reported.
    const slug = page.type === "home" ? "home" : page.slug;
    const isTaken = known.has(slug);
    // Must come after the test, or each page would clash with itself. For home, "contacto" and
    // "contacto", the third page is returned.
    known.add(slug);
    return isTaken;
  });
}

function listAccessibilityRows(site: Site): Row[] {
  const { text, primary, background } = site.builder.theme.palette;
  const textContrast = measurePremiumColorContrast(text, background);
  const primaryContrast = measurePremiumColorContrast(primary, background);
  const heroes = site.home.shown.filter(isHero);
  // Every hero on the home page needs a button text of 3 letters or more, whereas one good title
  // is enough for the row above it. Without a hero nothing is found here, and only the title row
  // is pending.
  const unnamedButton = heroes.find(({ settings }) => countLetters(settings.primaryCta) < 3);
  // Leads to the first hero, in the usual panel of the category, or to the insert panel if there
  // is no hero to edit yet.
  const cover = heroes[0] ? atSection(site, heroes[0]) : { panelId: "insert" as const, ...onPage(site.home) };
  // The contrast limits are inclusive, so exactly 4.5 passes for text. In the last row, the longer
  // of text and subtitle must reach 40 letters within one section: two texts of 25 don't add up,
  // and titles aren't counted.
  return [
    {
      id: "hero_title",
      label: "Hero con titulo claro",
      complete: heroes.some(({ settings }) => countLetters(settings.title) >= 12),
      severity: "important",
      place: cover,
    },
    {
      id: "cta_labels",
      label: "Botones principales con texto humano",
      complete: !unnamedButton,
      severity: "important",
      place: atSection(site, unnamedButton),
    },
    {
      id: "text_contrast",
      label: "Contraste de texto suficiente",
      complete: textContrast >= 4.5,
      severity: "important",
      detail: `Contraste actual ${textContrast}:1`,
    },
    {
      id: "primary_contrast",
      label: "Color principal legible sobre fondo",
      complete: primaryContrast >= 3,
      severity: "advisory",
      detail: `Contraste actual ${primaryContrast}:1`,
    },
    {
      id: "not_only_images",
      label: "La pagina no depende solo de imagenes",
      complete: site.sections
        .map(readSectionWords)
        .some((words) => Math.max(words.text.length, words.subtitle.length) >= 40),
      severity: "advisory",
      place: cover,
    },
  ];
}

function listPerformanceRows(site: Site): Row[] {
  const overfull = site.sections.find(isOverfull);
  const countPictures = ({ shown }: SitePage) => shown.filter(isPictureSection).length;
  // `toSorted` works on a copy. The pages belong to a cached description that other audits share,
  // and sorting them in place would change the order for all of them. Where pages have equally
  // many pictures, the earlier one is taken.
  const [fullest] = site.pages.toSorted((one, other) => countPictures(other) - countPictures(one));
  // Reads the questions of any section type, not just of a FAQ. Eight questions pass, the ninth
  // makes the row pending.
  const longQuestions = site.sections.find((section) => readSectionWords(section).questions.length > 8);
  return [
    {
      id: "section_budget",
      label: "Home con 12 secciones visibles o menos",
      complete: site.home.shown.length <= MAX_HOME_SECTIONS,
      severity: "important",
      detail: `${site.home.shown.length} secciones visibles`,
      place: onPage(site.home),
    },
    {
      id: "product_limit_budget",
      label: "Grids de producto con limite controlado",
      complete: !overfull,
      severity: "important",
      place: { panelId: "design", ...atSection(site, overfull) },
    },
    {
      id: "image_section_budget",
      label: "Maximo 6 secciones visuales pesadas",
      complete: site.sections.filter(isPictureSection).length <= 6,
      severity: "advisory",
      place: onPage(fullest),
    },
    {
      id: "faq_budget",
      label: "FAQ con maximo 8 preguntas",
      complete: !longQuestions,
      severity: "advisory",
      place: { panelId: "design", ...atSection(site, longQuestions) },
    },
  ];
}

function listCommerceRows(site: Site, productCount: number): Row[] {
  const { home, sections } = site;
  // One catalog that stands on several pages counts once. From the third on, the row leads to the
  // last one, the likeliest to be superfluous.
  const catalogs = sections.filter(isOfType("catalog"));
  // The catalog must be shown on the home page itself, while contact, policies and FAQ may stand
  // on any visible page. The row for the inventory gives no place and so opens the content panel
  // without a page.
  return [
    {
      id: "catalog_visible",
      label: "Catalogo visible en Home",
      complete: home.shown.some(isOfType("catalog")),
      severity: "important",
      place: { panelId: "layers", ...onPage(home), targetId: "catalog" },
    },
    {
      id: "products_available",
      label: "Inventario publico con productos disponibles",
      complete: productCount > 0,
      severity: "important",
      detail: `${productCount} productos visibles`,
    },
    {
      id: "contact_visible",
      label: "Contacto visible para resolver dudas",
      complete: sections.some(isOfType("contact")),
      severity: "advisory",
      place: { panelId: "insert" },
    },
    {
      id: "policies_present",
      label: "Politicas o FAQ disponibles antes de comprar",
      complete: sections.some(isOfType("policies", "faq")),
      severity: "advisory",
      place: { panelId: "insert" },
    },
    {
      id: "not_overcrowded_products",
      label: "No hay demasiados bloques de producto repetidos",
      complete: catalogs.length <= 2,
      severity: "advisory",
      place: { panelId: "layers", ...atSection(site, catalogs.at(-1)) },
    },
  ];
}
