/*
 * Rates how heavy and how well linked a designed store is, through checks that are either complete
 * or pending. The site's description and the number of public products are first reduced to shared
 * counts, from which the weight checks and the structure checks are drawn up. Both lists are then
 * scored together, and the score decides the status and the label. The report also carries the
 * plain counts and one line per page, so that a screen can show them without looking at the
 * builder again. A failed check is only reported here; it stops nothing.
 */
import { countOf } from "../../../core/rules/text";
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import {
  countHighRisks,
  gradePremiumHealth,
  listPendingChecks,
  type PremiumWeightedCheck,
  scorePremiumWeightedChecks,
} from "./auditScales";
import {
  countLetters,
  countPublicProducts,
  type DesignedStore,
  describeDesignedSite,
  isOfType,
  isOverfull,
  isProductSection,
  MAX_HOME_SECTIONS,
  type SitePage,
} from "./designedSite";

export type PremiumHealthCheck = ReturnType<typeof buildPremiumHealthCheck>;

/** Checks how heavy the pages are, and whether their addresses and the menu work. */
export const buildPremiumHealthCheck = rememberPerRecord((designed: Pick<DesignedStore, "builder" | "catalog">) => {
  const site = describeDesignedSite(designed.builder);
  const counted = countParts(site, countPublicProducts(designed.catalog));
  const checks = [...listWeightChecks(counted), ...listStructureChecks(site, counted)];
  const pending = listPendingChecks(checks);
  const score = scorePremiumWeightedChecks(checks);
  // The label follows from the score, while the summary below follows from the number of pending
  // checks. A single open check is enough to change the summary, even where the grade stays the
  // same.
  const { status, text: label } = gradePremiumHealth(score);
  return {
    score,
    status,
    label,
    summary:
      pending.length > 0
        ? `${countOf(pending.length, "punto tecnico", "puntos tecnicos")} por revisar antes de una publicacion premium.`
        : "La estructura local del sitio esta dentro del presupuesto tecnico.",
    metrics: {
      pageCount: site.pages.length,
      homeSectionCount: counted.home.length,
      visualSectionCount: counted.visual.length,
      productSectionCount: counted.products.length,
      productCount: counted.productCount,
      navigationCount: site.builder.navigation.headerLinks.length,
    },
    pages: site.pages.map(({ page, path, shown }) => ({
      id: page.id,
      title: page.title || "Pagina sin titulo",
      path,
      seoReady: page.type === "home" || isDescribed({ page }),
      sectionCount: shown.length,
    })),
    checks,
    pending,
    highRiskCount: countHighRisks(checks),
  };
});

type Site = ReturnType<typeof describeDesignedSite>;
type Counted = ReturnType<typeof countParts>;

/** Counts a section once for each page that shows it, since it makes each of them heavier. */
function countParts({ pages }: Site, productCount: number) {
  // Unlike `site.sections`, this list keeps repetitions: a gallery that stands on 3 pages takes 3
  // of the 8 places in the visual budget.
  const shown = pages.flatMap((page) => page.shown);
  // The home page is looked up among the public pages. If none has that type, the first public
  // page stands in for it, and without any page the list is empty: the section budget then passes
  // with 0, and the hero check fails. Product sections count as visual ones too, so one catalog
  // raises both numbers.
  return {
    home: (pages.find(({ page }) => page.type === "home") ?? pages[0])?.shown ?? [],
    visual: shown.filter(isOfType("hero", "gallery", "textImage", "featuredProducts", "catalog")),
    products: shown.filter(isProductSection),
    hasAnswers: shown.some(isOfType("contact", "policies", "faq")),
    productCount,
  };
}

/**
 * Takes just the `page` part, so that it serves both as a filter over whole site pages and for a
 * bare page. Blanks at the ends don't count: 59 letters fail, 60 pass.
 */
const isDescribed = ({ page }: Pick<SitePage, "page">) => countLetters(page.seo.description) >= 60;

/**
 * Not comparable with the limit of 6 in the quality audit, which leaves out product sections and
 * counts a repeated section once.
 */
const MAX_VISUAL_SECTIONS = 8;

/**
 * Limits are inclusive, so a home page with "12/12 secciones" still passes. In the product row,
 * `value` counts the blocks but `complete` looks at the limit of each: five blocks of 12 products
 * pass, a single one of 24 fails.
 */
function listWeightChecks({ home, visual, products, productCount }: Counted): PremiumWeightedCheck[] {
  return [
    {
      id: "visible-home-sections-budget",
      label: "Home con presupuesto visual controlado",
      category: "performance",
      severity: "high",
      complete: home.length <= MAX_HOME_SECTIONS,
      value: `${home.length}/${MAX_HOME_SECTIONS} secciones`,
      recommendation: "Reduce u oculta secciones desde Capas para evitar una tienda pesada.",
    },
    {
      id: "visual-weight-budget",
      label: "Secciones visuales pesadas dentro del limite",
      category: "performance",
      severity: "medium",
      complete: visual.length <= MAX_VISUAL_SECTIONS,
      value: `${visual.length}/${MAX_VISUAL_SECTIONS} secciones`,
      recommendation: "Alterna contenido editorial con bloques livianos para mejorar lectura y velocidad.",
    },
    {
      id: "product-grid-budget",
      label: "Bloques de producto con limite razonable",
      category: "performance",
      severity: "high",
      complete: !products.some(isOverfull),
      value: `${products.length} bloques de producto`,
      recommendation: "Mantén cada grid en 12 productos o menos; el inventario completo vive en el catalogo.",
    },
    {
      id: "products-available",
      label: "Productos visibles conectados a Quorvi",
      category: "commerce",
      severity: "high",
      complete: productCount > 0,
      value: `${productCount} productos`,
      recommendation: "Activa productos del inventario antes de publicar una tienda comercial.",
    },
  ];
}

function listStructureChecks({ builder, pages }: Site, { home, hasAnswers }: Counted): PremiumWeightedCheck[] {
  const { headerLinks } = builder.navigation;
  // Empty slugs are dropped and equal ones merge, so the set is as large as the list of pages only
  // if each page has its own address. The home page counts as "home" whatever its slug says, which
  // means that another page with the slug "home" clashes with it. Example: home, "contacto" and
  // "contacto" give 2 addresses for 3 pages, and the check fails.
  const slugs = new Set(pages.map(({ page }) => (page.type === "home" ? "home" : page.slug)).filter(Boolean));
  // Only heroes shown on the home page count. One title of 16 letters or more among them is
  // enough; without a hero, `some` is false and the check stays pending.
  const heroes = home.filter(isOfType("hero"));
  return [
    {
      id: "internal-navigation",
      label: "Navegacion interna suficiente",
      category: "seo",
      severity: "medium",
      complete: headerLinks.length >= 3,
      value: `${headerLinks.length} enlaces`,
      recommendation: "Usa enlaces internos a Inicio, Productos, Contacto o Politicas.",
    },
    {
      id: "page-slugs-ready",
      label: "Paginas visibles con slugs unicos",
      category: "seo",
      severity: "high",
      complete: slugs.size === pages.length && pages.every(({ page }) => page.type === "home" || page.slug.length >= 2),
      value: `${pages.length} paginas visibles`,
      recommendation: "Corrige slugs duplicados o vacios antes de publicar rutas premium.",
    },
    {
      id: "page-seo-descriptions",
      label: "Paginas visibles con descripcion SEO",
      category: "seo",
      severity: "medium",
      complete: pages.every(({ page }) => page.type === "home" || isDescribed({ page })),
      value: `${pages.filter(isDescribed).length}/${pages.length}`,
      recommendation: "Completa descripcion SEO en paginas visibles para preview y prerender futuro.",
    },
    {
      id: "main-hero-readable",
      label: "Hero principal con mensaje legible",
      category: "accessibility",
      severity: "high",
      complete: heroes.some(({ settings }) => countLetters(settings.title) >= 16),
      value: heroes[0]?.settings.title || "Sin hero",
      recommendation: "El hero debe decir claramente que vende la tienda y por que comprar.",
    },
    {
      id: "contact-or-policy-present",
      label: "Confianza antes de comprar",
      category: "commerce",
      severity: "medium",
      complete: hasAnswers,
      value: "Contacto, politicas o FAQ",
      recommendation: "Incluye contacto, FAQ o politicas para reducir dudas del comprador.",
    },
  ];
}
