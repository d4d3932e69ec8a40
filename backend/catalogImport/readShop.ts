import { mapWithConcurrency } from "../../src/core/runtime/mapWithConcurrency";
import type { CatalogImportResult, CatalogImportReviewItem } from "../../src/inventory/import/importResult";
import { normalizeMatchText } from "../../src/inventory/import/importText";
import { ServiceError } from "../errors";
import type { OpenPage } from "./openPage";
import { findNextPage, findProductPages, isOnSameSite } from "./pageLinks";
import type { WebPage } from "./readPage";
import { fillGaps, readProducts } from "./readProducts";
import { readLine } from "./schemaValues";

/**
 * A part of somebody's shop, which is read in batches:
 *
 *     the list of products, page after page ── until the batch is full, or the list ends
 *       └── the page of each product that the list doesn't describe well enough
 *
 * The next batch goes through the list again and begins where this one ended, so nothing has to be remembered.
 */
export interface ShopBatch {
  url: string;
  batchSize: number;
  cursorOffset: number;
}

export interface ReadingTools {
  openPage: OpenPage;
  report(stage: ReadingStage, current: number, total: number): void;
  /** Returns whether the time is over. What isn't read by then is left to the next batch. */
  isTimeUp(): boolean;
}

export type ReadingStage = "detecting" | "discovering" | "reading_details" | "preparing_review";

/** A product in the list. It is described there, or only on its own page. */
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
  const readings = takeFitting(await readEntries(wanted, tools));
  tools.report("preparing_review", readings.length, readings.length);

  const products = readings.flatMap((reading) => reading ?? []);
  const nextOffset = Math.min(cursorOffset, entries.length) + readings.length;
  const remaining = entries.length - nextOffset;
  const review = products.filter(({ requiresReview }) => requiresReview).length;
  return {
    source: describeSource(first),
    products,
    pagination: {
      batchSize,
      cursorOffset,
      nextOffset,
      processed: nextOffset,
      remaining,
      foundCount: entries.length,
      totalExact: isWhole,
      hasMore: remaining > 0 || !isWhole,
    },
    message: products.length ? "" : NOTHING_FOUND,
    compatible: products.length > 0,
    summary: { detected: products.length, ready: products.length - review, review },
  };
}

const NOTHING_FOUND =
  "Esta página no publica los datos de sus productos de una forma que Quorvi pueda leer. Prueba con el enlace de una categoría, un PDF o una foto.";

function describeSource({ url, title, meta }: WebPage): CatalogImportResult["source"] {
  // "Tienda 8.1.0" becomes "Tienda", since the version tells nobody anything.
  const platformLabel = readLine(meta.generator, 60).replace(/[ ;,]v?\d.*$/, "");
  return { type: "web", title: readLine(meta["og:site_name"] || title, 180), url, platformLabel };
}

/** Reads the list as far as it is needed, and one entry more, which shows that there are others. */
async function listEntries(first: WebPage, { batchSize, cursorOffset }: ShopBatch, tools: ReadingTools) {
  const needed = cursorOffset + batchSize;
  const entries = new Map<string, ListEntry>();
  const visited = new Set<string>();
  let page: WebPage | undefined = first;
  while (page) {
    visited.add(page.url);
    const countBefore = entries.size;
    for (const entry of listPage(page)) {
      // Products of earlier batches are only counted.
      const isWanted = entries.size >= cursorOffset;
      if (!entries.has(entry.key)) entries.set(entry.key, isWanted ? entry : { key: entry.key });
    }
    tools.report("discovering", Math.min(entries.size, needed), needed);
    const next = findNextPage(page);
    // Many lists go on showing their last page after their end.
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
  const known = products.map(({ sourceUrl }) => sourceUrl);
  const described = products.map((product): ListEntry => {
    const { sourceKey, sourceUrl } = product;
    // Some pages give all their products the address of the list.
    const hasOwnPage = sourceUrl !== page.url && known.indexOf(sourceUrl) === known.lastIndexOf(sourceUrl);
    const pageUrl = hasOwnPage && !isComplete(product) && isOnSameSite(sourceUrl, page.url) ? sourceUrl : undefined;
    return { key: sourceKey, product, pageUrl };
  });
  const urls = pageUrls.length || products.length ? pageUrls : findProductPages(page);
  const linked = urls.filter((url) => !known.includes(url) && isOnSameSite(url, page.url));
  return [...described, ...linked.map((url) => ({ key: url, pageUrl: url }))];
}

const isComplete = ({ price, description, images }: CatalogImportReviewItem) =>
  price > 0 && description !== "" && images.length > 0;

/** A product that was read, null for a page without a product, or undefined for a page that wasn't read. */
type Reading = CatalogImportReviewItem | null | undefined;

/**
 * Reads products in the order of the list, up to the last one that could be read. The next batch continues there, so
 * that nothing is lost when a site stops answering.
 */
async function readEntries(entries: ListEntry[], tools: ReadingTools): Promise<Reading[]> {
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
  const read = readings.slice(0, readings.findLastIndex((reading) => reading !== undefined) + 1);
  if (entries.length && !read.length) throw new ServiceError("DEADLINE_EXCEEDED", TOO_SLOW);
  return read;
}

/** The most bytes of products in one batch. Firestore keeps a million in one row. */
const MOST_BYTES = 900_000;

/** Returns the products that fit into one batch. The next batch reads the rest. */
function takeFitting(readings: Reading[]): Reading[] {
  let left = MOST_BYTES;
  const end = readings.findIndex((reading) => {
    left -= Buffer.byteLength(JSON.stringify(reading ?? null));
    return left < 0;
  });
  return end < 0 ? readings : readings.slice(0, Math.max(1, end));
}

const TOO_SLOW = "La página responde muy despacio. Intenta nuevamente en unos minutos.";

async function readEntry({ product, pageUrl }: ListEntry, tools: ReadingTools): Promise<Reading> {
  if (!pageUrl) return product;
  const page = await tools.openPage(pageUrl).catch((error: unknown) => error as ServiceError);
  if (page instanceof Error) return product ?? (page.status === "UNAVAILABLE" ? undefined : null);
  const described = readProducts(page).products;
  const detailed = product ? described.find((each) => isSameName(each.name, product.name)) : described[0];
  if (!detailed) return product ?? null;
  // The next batch recognises the product by the key that it has in the list.
  return product ? { ...fillGaps(detailed, product), sourceKey: product.sourceKey } : detailed;
}

/** Returns whether both names mean the same product. Lists cut long names. */
function isSameName(name: string, listedName: string): boolean {
  const [whole, listed] = [name, listedName].map(normalizeMatchText);
  return Boolean(listed && whole?.startsWith(listed));
}
