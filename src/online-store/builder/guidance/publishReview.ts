/*
 * Puts together what stands between a draft and its publication. The validation alone decides
 * whether the store can be published; the quality audit adds advice that never blocks. The pending
 * items of both are brought into one form, each with the place where it can be fixed, and join the
 * visible pages, the section faults and a few totals in one review.
 */
import { rememberPerRecord } from "../../../core/runtime/rememberPerRecord";
import type { PremiumBuilder } from "../../../store-design/builderDocument";
import { MAIN_PAGES, validatePremiumBuilderForPublish } from "../../../store-design/editing/publication";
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

/**
 * Limits the pages and the warnings, each list on its own. Blocking warnings stand first, so
 * important ones are cut before them.
 */
const MAX_LISTED = 8;

/** Describes what the owner reads before "Publicar": what buyers will see, and what is still missing. */
export const buildPremiumPublishReview = rememberPerRecord(
  (designed: Pick<DesignedStore, "builder" | "draft" | "catalog">) => {
    const { builder, draft, catalog } = designed;
    const site = describeDesignedSite(builder);
    const validation = validatePremiumBuilderForPublish(builder);
    // Hands on the record as it came. The audit is cached per record, so a copy with the same
    // fields would be computed anew.
    const quality = buildPremiumQualityAudit(designed);
    const pages = site.pages.slice(0, MAX_LISTED).map(describePublishedPage);
    const blocking = listPendingChecks(validation.items).map(
      ({ id, label }): PremiumPublishWarning => ({
        id: `validation:${id}`,
        label,
        severity: "blocking",
        place: findPlaceToFix(builder, id),
      }),
    );
    // Advisory items don't become warnings; they can still be found in `quality`. The prefixes
    // keep the ids of the two sources apart in the joined list.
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

/** Returns where the owner fixes what prevents the publication. */
function findPlaceToFix({ pages }: PremiumBuilder, checkId: string): PremiumGuidancePlace {
  // The cases are ids of validation items. An id that isn't listed here leads to the content of
  // the home page.
  switch (checkId) {
    case "pages_ready": {
      // Finds the first main page that is hidden, such as "about" after the owner hid it. If none
      // is hidden, the panel opens without a page.
      const hidden = pages.find(({ id, visible }) => !visible && MAIN_PAGES.includes(id));
      return { panelId: "content", pageId: hidden?.id ?? "", targetId: "" };
    }
    case "navigation_safe":
      return { panelId: "content", pageId: "", targetId: "menu" };
    case "public_sections":
      return { panelId: "layers", pageId: "home", targetId: "" };
    default:
      return { panelId: "content", pageId: "home", targetId: "" };
  }
}

/**
 * `sectionCount` includes hidden sections, `visibleSectionCount` doesn't. The home page counts as
 * described whatever its text; other pages need 40 letters.
 */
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
