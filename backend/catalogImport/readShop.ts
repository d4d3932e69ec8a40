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
  // "Tienda 8.1.0" names itself; its version tells nobody anything.
  const platformLabel = readLine(meta.generator, 60).replace(/[ ;,]v?\d.*$/, "");
  return { type: "web", title: readLine(meta["og:site_name"] || title, 180), url, platformLabel };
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
    for (const entry of listPage(page)) {
      // What earlier batches brought is only counted.
      const isWanted = entries.size >= cursorOffset;
      if (!entries.has(entry.key)) entries.set(entry.key, isWanted ? entry : { key: entry.key });
    }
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
  const known = products.map(({ sourceUrl }) => sourceUrl);
  const described = products.map((product): ListEntry => {
    const { sourceKey, sourceUrl } = product;
    // Some give all that they list the list's own address.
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

/** Null for a page without a product, undefined for one that wasn't read. */
type Reading = CatalogImportReviewItem | null | undefined;

/** In the order of the list, up to the last that could be read: a site that stops answering loses no product. */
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

/** Firestore keeps a million bytes in one row. */
const MOST_BYTES = 900_000;

/** The rest is the next batch's. */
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
  // By the list's key the next batch knows the product again.
  return product ? { ...fillGaps(detailed, product), sourceKey: product.sourceKey } : detailed;
}

/** Lists cut long names. */
function isSameName(name: string, listedName: string): boolean {
  const [whole, listed] = [name, listedName].map(normalizeMatchText);
  return Boolean(listed && whole?.startsWith(listed));
}
