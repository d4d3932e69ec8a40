import { dropRepeated, extractVariantsAndAddons } from "./catalogOptions";
import { isPriceLine, parseCatalogPrice } from "./catalogPrice";
import type { CatalogImportResult, CatalogImportReviewItem } from "./importResult";
import { collapseText, createImportId } from "./importText";

export interface CatalogPage {
  /** The number of the page, beginning with 1. */
  pageNumber: number;
  /** The lines from top to bottom. */
  lines: readonly string[];
  /** The pictures on the page, as data URLs. */
  images: readonly string[];
}

const MOST_PRODUCTS = 600;
const MOST_IMAGES = 25;
/** How many lines above its price a name can be. */
const LINES_ABOVE = 4;
/** How many lines below its price the last product on a page can have. Whatever follows isn't about it. */
const LINES_BELOW = 6;

const NOTHING_FOUND =
  "Este PDF no tiene texto o precios suficientemente claros para separar sus productos. Puede ser un documento escaneado de baja calidad; prueba con el archivo original o una version con texto seleccionable.";

const HEADER =
  /^(?:(?:precio|total|subtotal|catalogo|p[aá]gina|tel[eé]fono|whatsapp|cantidad|referencia|sku)(?![\p{L}\d_])|www\.[\p{L}\d_])/iu;

/**
 * Returns whether the line can't be a name. Such lines are the headings of tables, and texts at the edges of a page.
 */
export function isNonNameLine(line: string): boolean {
  return line.length < 2 || HEADER.test(line);
}

/** Finds the products on the pages. Each price belongs to the name above it and the description below it. */
export function buildReviewItemsFromPages(
  pages: readonly CatalogPage[],
  sourceName = "Catalogo PDF",
): CatalogImportResult {
  const found = pages.flatMap((page) => shareImages(findPageItems(page, sourceName), page.images));
  const products = dropRepeated(found, ({ name, price }) => `${name}:${price}`);
  return {
    source: { type: "pdf", title: sourceName },
    products: products.slice(0, MOST_PRODUCTS),
    compatible: products.length > 0,
    message: products.length > 0 ? "" : NOTHING_FOUND,
    summary: { detected: products.length, ready: 0, review: products.length },
  };
}

function findPageItems({ pageNumber, lines: rawLines }: CatalogPage, sourceName: string): CatalogImportReviewItem[] {
  const lines = rawLines.map((line) => collapseText(line, 500)).filter(Boolean);
  const priceLines = [...lines.keys()].filter((index) => isPriceLine(lines[index] ?? ""));
  return priceLines.flatMap((index, order) => {
    const priceLine = lines[index] ?? "";
    const price = parseCatalogPrice(priceLine);
    const name = lines[findNameLine(lines, index)];
    if (!name || price.amount <= 0) return [];
    const end = findDescriptionEnd(lines, index, priceLines[order + 1]);
    const description = lines.slice(index + 1, end).filter((line) => line !== name);
    const evidence = `${sourceName}, pagina ${pageNumber}: ${priceLine}`;
    const sourceKey = [pageNumber, index, name].join(":");
    return [
      buildItem({ name, price, description: description.join("\n"), sourcePage: pageNumber, sourceKey, evidence }),
    ];
  });
}

/** Returns -1 if there is no name near the price. */
function findNameLine(lines: readonly string[], priceLine: number): number {
  const highest = Math.max(0, priceLine - LINES_ABOVE);
  for (let index = priceLine - 1; index >= highest; index--) {
    const line = lines[index] ?? "";
    if (!isNonNameLine(line) && !isPriceLine(line)) return index;
  }
  return -1;
}

/** The description of a product ends where the next one is named. */
function findDescriptionEnd(lines: readonly string[], priceLine: number, nextPriceLine: number | undefined): number {
  if (nextPriceLine === undefined) return priceLine + 1 + LINES_BELOW;
  const nextName = findNameLine(lines, nextPriceLine);
  return nextName > priceLine ? nextName : nextPriceLine;
}

interface FoundProduct {
  name: string;
  price: ReturnType<typeof parseCatalogPrice>;
  description: string;
  sourcePage: number;
  sourceKey: string;
  evidence: string;
}

function buildItem({ name, price, description, evidence, ...source }: FoundProduct): CatalogImportReviewItem {
  return {
    importId: createImportId("pdf-product"),
    ...source,
    sourceUrl: "",
    name,
    description,
    price: price.amount,
    currency: price.currency,
    sku: "",
    barcode: "",
    category: "",
    images: [],
    ...extractVariantsAndAddons(`${name}. ${description}`),
    confidence: description ? "medium" : "low",
    selected: true,
    requiresReview: true,
    evidence: [{ source: "pdf", detail: evidence, confidence: "medium" }],
  };
}

/** Distributes the pictures of a page evenly among its products, because nobody can tell which picture shows what. */
function shareImages(items: CatalogImportReviewItem[], images: readonly string[]): CatalogImportReviewItem[] {
  return items.map((item, place) => {
    const own = images.filter((_, index) => index % items.length === place);
    return { ...item, images: own.slice(0, MOST_IMAGES) };
  });
}
