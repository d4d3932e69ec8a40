import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import { validatePremiumBuilderForPublish } from "../../../store-design/editing/publication";
import { listPendingChecks } from "./auditScales";
import {
  countLetters,
  countPublicProducts,
  type DesignedStore,
  describeDesignedSite,
  type PremiumGuidancePlace,
  type SitePage,
} from "./designedSite";
import { buildPremiumQualityAudit } from "./qualityAudit";
import { listPremiumSectionFaults } from "./sectionFaults";

/** Something to do before a publication. Only "blocking" ones prevent it. */
export interface PremiumPublishWarning {
  id: string;
  label: string;
  severity: "blocking" | "important";
  place: PremiumGuidancePlace;
}

export type PremiumPublishReview = ReturnType<typeof buildPremiumPublishReview>;

const MAX_LISTED = 8;

/** Describes what the owner reads before "Publicar": what buyers will see, and what is still missing. */
export const buildPremiumPublishReview = rememberPerRecord(
  (designed: Pick<DesignedStore, "builder" | "draft" | "catalog">) => {
    const { builder, draft, catalog } = designed;
    const site = describeDesignedSite(builder);
    const validation = validatePremiumBuilderForPublish(builder);
    const quality = buildPremiumQualityAudit(designed);
    const pages = site.pages.slice(0, MAX_LISTED).map(describePublishedPage);
    const blocking = listPendingChecks(validation.items).map(
      ({ id, label }): PremiumPublishWarning => ({
        id: `validation:${id}`,
        label,
        severity: "blocking",
        place: { panelId: "content", pageId: ABOUT_HOME.includes(id) ? "home" : "", targetId: "" },
      }),
    );
    const important = listPendingChecks(quality.items)
      .filter(({ severity }) => severity === "important")
      .map(
        ({ id, label, place }): PremiumPublishWarning => ({ id: `quality:${id}`, label, severity: "important", place }),
      );
    return {
      ok: validation.ok,
      canPublish: validation.ok,
      validation,
      quality,
      pages,
      warnings: [...blocking, ...important].slice(0, MAX_LISTED),
      faults: listPremiumSectionFaults(designed),
      summary: {
        pageCount: pages.length,
        visibleSectionCount: pages.reduce((sum, { visibleSectionCount }) => sum + visibleSectionCount, 0),
        navigationCount: validation.navigationCount,
        productCount: countPublicProducts(catalog),
        qualityScore: quality.score,
        importantPendingCount: quality.importantPendingCount,
        publishStatus: builder.publish.status,
        indexingMode: draft.noindex
          ? "noindex hasta publicar con gates seguros"
          : "indexable si la tienda cumple gates SEO",
      },
    };
  },
);

const ABOUT_HOME = ["home_page", "home_core_sections", "public_sections"];

function describePublishedPage({ page, path, sections, shown }: SitePage) {
  return {
    id: page.id,
    title: page.title || "Pagina sin titulo",
    path,
    seoTitle: page.seo.title || page.title,
    seoDescriptionReady: page.id === "home" || countLetters(page.seo.description) >= 40,
    sectionCount: sections.length,
    visibleSectionCount: shown.length,
  };
}
