import type { CatalogImportResult, CatalogImportReviewItem } from "../../src/catalog/import/importResult";
import { normalizeMatchText } from "../../src/catalog/import/importText";
import { mapWithConcurrency } from "../../src/core/runtime/mapWithConcurrency";
import { ServiceError } from "../errors";
import type { OpenPage } from "./openPage";
import { findNextPage, findProductPages } from "./pageLinks";
import type { WebPage } from "./readPage";
import { readProducts } from "./readProducts";

/**
 * Reads one batch of somebody's shop:
 *
 *     the list of products, page after page ── until the batch is full, or the list ends
 *       └── the page of each product that the list doesn't describe well enough
 *
 * The next batch walks through the list anew and begins where this one ended, so nothing has to be remembered.
 */
export interface ShopBatch {
  url: string;
  batchSize: number;
  cursorOffset: number;
}

export interface ReadingTools {
  openPage: OpenPage;
  report(stage: ReadingStage, current: number, total: number): void;
  /** What isn't read by then is left to the next batch. */
  isTimeUp(): boolean;
}

export type ReadingStage = "detecting" | "discovering" | "reading_details" | "preparing_review";

/** A product of the list: described there, or only on its own page. */
interface ListEntry {
  key: string;
  product?: CatalogImportReviewItem;
  pageUrl?: string;
}

const PAGES_AT_ONCE = 5;

export async function readShopBatch(batch: ShopBatch, tools: ReadingTools): Promise<CatalogImportResult> {
  const { batchSize, cursorOffset } = batch;
  tools.report("detecting", 0, 0);
  const first = await tools.openPage(batch.url);
  const { entries, isWhole } = await listEntries(first, batch, tools);
  const wanted = entries.slice(cursorOffset, cursorOffset + batchSize);
  const readings = await readEntries(wanted, tools);
  tools.report("preparing_review", readings.length, readings.length);

  const products = readings.flatMap((reading) => reading ?? []);
  const nextOffset = Math.min(cursorOffset, entries.length) + readings.length;
  const remaining = entries.length - nextOffset;
  const review = products.filter(({ requiresReview }) => requiresReview).length;
  return {
    source: describeSource(first),
    products,
    pagination: {
      ...{ batchSize, cursorOffset, nextOffset, processed: nextOffset, remaining },
      ...{ foundCount: entries.length, totalExact: isWhole, hasMore: remaining > 0 || !isWhole },
    },
    message: products.length ? "" : NOTHING_FOUND,
    compatible: products.length > 0,
    summary: { detected: products.length, ready: products.length - review, review },
  };
}

const NOTHING_FOUND =
  "Esta pagina no publica los datos de sus productos de una forma que Quorvi pueda leer. Prueba con el enlace de una categoria, un PDF o una foto.";

function describeSource({ url, title, meta }: WebPage): CatalogImportResult["source"] {
  // "Tienda 8.1.0" names itself; its version tells nobody anything.
  const platformLabel = (meta.generator ?? "").replace(/[\s;,]+v?\d.*$/, "").slice(0, 60);
  return { type: "web", title: (meta["og:site_name"] || title).slice(0, 180), url, platformLabel };
}

/** The list as far as it is needed, and one more, which shows that there are others. */
async function listEntries(first: WebPage, { batchSize, cursorOffset }: ShopBatch, tools: ReadingTools) {
  const needed = cursorOffset + batchSize;
  const entries = new Map<string, ListEntry>();
  const visited = new Set<string>();
  let page: WebPage | undefined = first;
  while (page) {
    visited.add(page.url);
    const countBefore = entries.size;
    for (const entry of listPage(page)) if (!entries.has(entry.key)) entries.set(entry.key, entry);
    tools.report("discovering", Math.min(entries.size, needed), needed);
    const next = findNextPage(page);
    // Past its end many a list shows its last page for ever.
    const isLast = !next || visited.has(next) || entries.size === countBefore;
    if (isLast) return { entries: [...entries.values()], isWhole: true };
    if (entries.size > needed || tools.isTimeUp()) break;
    visited.add(next);
    page = await tools.openPage(next).catch((error: unknown) => {
      if (entries.size > cursorOffset) return undefined;
      throw error;
    });
  }
  if (entries.size <= cursorOffset) throw new ServiceError("DEADLINE_EXCEEDED", TOO_SLOW);
  return { entries: [...entries.values()], isWhole: false };
}

function listPage(page: WebPage): ListEntry[] {
  const { products, pageUrls } = readProducts(page);
  const described = products.map((product) => {
    const pageUrl = product.sourceUrl !== page.url && !isComplete(product) ? product.sourceUrl : undefined;
    return { key: product.sourceKey, product, pageUrl };
  });
  const known = new Set(products.map(({ sourceUrl }) => sourceUrl));
  const urls = pageUrls.length || products.length ? pageUrls : findProductPages(page);
  return [...described, ...urls.filter((url) => !known.has(url)).map((url) => ({ key: url, pageUrl: url }))];
}

const isComplete = ({ price, description, images }: CatalogImportReviewItem) =>
  price > 0 && description !== "" && images.length > 0;

/** In the order of the list, up to the first that there was no time for. Null for a page without a product. */
async function readEntries(entries: ListEntry[], tools: ReadingTools): Promise<(CatalogImportReviewItem | null)[]> {
  let count = 0;
  const readings = await mapWithConcurrency(
    entries,
    async (entry) => {
      if (entry.pageUrl && tools.isTimeUp()) return undefined;
      const reading = await readEntry(entry, tools);
      tools.report("reading_details", ++count, entries.length);
      return reading;
    },
    PAGES_AT_ONCE,
  );
  const unread = readings.indexOf(undefined);
  const inTime = unread < 0 ? readings : readings.slice(0, unread);
  if (entries.length && !inTime.length) throw new ServiceError("DEADLINE_EXCEEDED", TOO_SLOW);
  return inTime.map((reading) => reading ?? null);
}

const TOO_SLOW = "La pagina responde muy despacio. Intenta nuevamente en unos minutos.";

/** A page that doesn't open costs its product only what the list doesn't say. */
async function readEntry(
  { product, pageUrl }: ListEntry,
  tools: ReadingTools,
): Promise<CatalogImportReviewItem | null> {
  if (!pageUrl) return product ?? null;
  const page = await tools.openPage(pageUrl).catch(() => undefined);
  const described = page ? readProducts(page).products : [];
  const name = normalizeMatchText(product?.name);
  const detailed = product ? described.find((each) => normalizeMatchText(each.name) === name) : described[0];
  if (!detailed) return product ?? null;
  return product ? completeProduct(detailed, product) : detailed;
}

/** The key stays the list's: by it the next batch knows the product again. */
function completeProduct(detailed: CatalogImportReviewItem, listed: CatalogImportReviewItem): CatalogImportReviewItem {
  return {
    ...detailed,
    sourceKey: listed.sourceKey,
    price: detailed.price || listed.price,
    category: detailed.category || listed.category,
    ...(detailed.images.length === 0 && { image: listed.image, images: listed.images }),
  };
}
