/*
 * Builds a report of the routes of a design's public pages under `/tienda/<slug>`. One pass over
 * the pages works out each path, compares it with those before it and joins it with the page's
 * checklist; the totals are then counted from the finished routes. A page with problems stays in
 * the list, marked `needs_review`, so callers must look at `ok` before relying on a route.
 */
import type { PremiumBuilder } from "./builderDocument";
import type { PremiumBuilderPage } from "./builderPage";
import { listPremiumPublicPages } from "./documentPages";
import { buildPremiumPageChecklist, type PremiumPageChecklist } from "./pageChecklist";
import { getPremiumPageSegment } from "./storeRoute";

/** The addresses of an online store's pages, which are listed for search engines. */
export type PremiumStorePublicRoutes = ReturnType<typeof buildPremiumStorePublicRoutes>;

export function buildPremiumStorePublicRoutes(document: PremiumBuilder, storeSlug: string) {
  const basePath = `/tienda/${encodeURIComponent(storeSlug)}`;
  const known = new Set<string>();
  const routes = listPremiumPublicPages(document).map((page) => {
    const path = getRelativePath(page);
    // Paths are compared in lower case, so `/Ofertas` after `/ofertas` is a duplicate. The lookup
    // must come before the path is added, or every page would be its own duplicate. Only the later
    // page is marked.
    const isDuplicate = known.has(path.toLowerCase());
    known.add(path.toLowerCase());
    return describeRoute(document, page, { basePath, path, isDuplicate });
  });
  const preparedRouteCount = routes.filter(({ ok }) => ok).length;
  return {
    mode: "public_runtime_seo_enabled",
    routeActivation: "frontend_runtime_and_seo_prerender",
    routesEnabledInHosting: true,
    sitemapEnabled: true,
    prerenderEnabled: true,
    basePath,
    storeSlug,
    homeRoute: routes.find(({ currentPublicRoute }) => currentPublicRoute) ?? null,
    routes,
    routeCount: routes.length,
    preparedRouteCount,
    needsReviewCount: routes.length - preparedRouteCount,
    allPrepared: routes.length > 0 && preparedRouteCount === routes.length,
  };
}

const getRelativePath = (page: PremiumBuilderPage) => (page.type === "home" ? "/" : `/${getPremiumPageSegment(page)}`);

interface RoutePlace {
  basePath: string;
  path: string;
  isDuplicate: boolean;
}

function describeRoute(
  document: PremiumBuilder,
  page: PremiumBuilderPage,
  { basePath, path, isDuplicate }: RoutePlace,
) {
  const checklist = buildPremiumPageChecklist(document, page.id);
  // An empty list counts as every page being included, not as none.
  const { publishedPageIds } = document.publish;
  // The home page's address gets no slash at its end: the slug `luna` gives `/tienda/luna`, and a
  // page with the segment `ofertas` gives `/tienda/luna/ofertas`.
  const publicPath = path === "/" ? basePath : basePath + path;
  const isHome = page.type === "home";
  const evaluation = evaluateRoute(page, checklist, isDuplicate);
  return {
    id: page.id,
    type: page.type,
    title: page.title.trim(),
    slug: page.slug,
    relativePath: path,
    publicPath,
    canonicalPath: publicPath,
    pageId: page.id,
    sectionCount: checklist.visibleSectionCount,
    seoTitle: page.seo.title.trim(),
    seoDescription: page.seo.description.trim(),
    currentPublicRoute: isHome,
    futurePublicRoute: !isHome,
    includedInBuilderPublish: publishedPageIds.length === 0 || publishedPageIds.includes(page.id),
    activeInHosting: evaluation.ok,
    previewOnly: false,
    ...evaluation,
  };
}

function evaluateRoute(page: PremiumBuilderPage, { items }: PremiumPageChecklist, isDuplicate: boolean) {
  // A route is ready only while this list stays empty. Reasons add up, so a page can be reported
  // for its slug, its path and its checklist at once.
  const reasons = [
    ...(page.type !== "home" && !page.slug ? ["missing_slug"] : []),
    ...(isDuplicate ? ["duplicate_path"] : []),
    ...items.filter(({ complete }) => !complete).map(({ id }) => `readiness_${id}`),
  ];
  const ok = reasons.length === 0;
  return { ok, status: ok ? "prepared" : "needs_review", reasons };
}
