import { toAmount } from "../../core/rules/recordAmounts";
import { toLowerText } from "../../core/rules/text";
import type { InventoryProduct } from "../../goods/model/productRecord";
import type { CatalogImportReviewItem, ImportedCode } from "./importResult";
import { collapseText, normalizeMatchText } from "./importText";

/** The features by which a product of the store or of an import is recognised. */
interface Traits {
  barcodes: string[];
  skus: string[];
  matchName: string;
  /** The words of the name, each once. */
  words: string[];
  price: number;
}

const SIMILAR = 0.94;
const SIMILAR_AT_ONE_PRICE = 0.84;
/** The share of a name's words that every similar name has too. */
const LEAST_SHARED = 0.72;

/**
 * Marks and deselects the items that the store already has. The first of its products that matches an item is taken.
 */
export function markInventoryDuplicates(
  items: readonly CatalogImportReviewItem[],
  products: readonly InventoryProduct[],
): CatalogImportReviewItem[] {
  const findDuplicate = indexStore(products);
  return items.map((item) => {
    const duplicate = findDuplicate(item);
    return {
      ...item,
      duplicateProductId: duplicate?.id ?? "",
      duplicateProductName: duplicate?.name ?? "",
      duplicateMatchReason: duplicate?.reason ?? "",
      selected: !duplicate && item.selected !== false,
    };
  });
}

/**
 * Builds indexes of the store's products. Comparing some hundred items with twenty thousand products would take
 * seconds, so codes and words lead to the few that may match.
 */
function indexStore(products: readonly InventoryProduct[]) {
  const store = products.map(readTraits);
  const byCode = groupPlaces(store, listCodeKeys);
  const byWord = groupPlaces(store, ({ words }) => words);
  const sharedWords = new Uint8Array(store.length);

  const findSimilarNames = (words: readonly string[]): number[] => {
    const least = Math.ceil(LEAST_SHARED * words.length);
    const similar: number[] = [];
    sharedWords.fill(0);
    for (const word of words) {
      for (const place of byWord.get(word) ?? []) {
        const shared = (sharedWords[place] ?? 0) + 1;
        sharedWords[place] = shared;
        if (shared === least) similar.push(place);
      }
    }
    return similar;
  };

  return (item: CatalogImportReviewItem) => {
    const traits = readTraits(item);
    const withCode = listCodeKeys(traits).flatMap((key) => byCode.get(key) ?? []);
    const candidates = [...withCode, ...findSimilarNames(traits.words)];
    for (const place of candidates.sort((one, other) => one - other)) {
      const [product, known] = [products[place], store[place]];
      const reason = known && compareTraits(traits, known);
      if (product && reason) return { id: product.id, name: collapseText(product.name, 180), reason };
    }
    return undefined;
  };
}

function groupPlaces(store: readonly Traits[], listKeys: (product: Traits) => string[]) {
  const places = new Map<string, number[]>();
  for (const [place, product] of store.entries()) {
    for (const key of listKeys(product)) {
      const known = places.get(key);
      if (known) known.push(place);
      else places.set(key, [place]);
    }
  }
  return places;
}

const listCodeKeys = ({ barcodes, skus }: Traits) => [
  ...barcodes.map((code) => `barcode:${code}`),
  ...skus.map((code) => `sku:${code}`),
];

/** Returns why they seem to be the same product. Empty if they don't. */
function compareTraits(item: Traits, product: Traits): string {
  if (haveCommon(item.barcodes, product.barcodes)) return "Mismo codigo de barras";
  if (haveCommon(item.skus, product.skus)) return "Misma referencia o SKU";
  if (item.matchName && item.matchName === product.matchName) return "Mismo nombre";
  const hasSamePrice = item.price > 0 && item.price === product.price;
  if (compareWords(item.words, product.words) < (hasSamePrice ? SIMILAR_AT_ONE_PRICE : SIMILAR)) return "";
  return hasSamePrice ? "Nombre y precio muy similares" : "Nombre muy similar";
}

const haveCommon = (codes: readonly string[], others: readonly string[]) => codes.some((code) => others.includes(code));

/** Returns 1 for the same words, and 0 if they have none in common. */
function compareWords(words: readonly string[], others: readonly string[]): number {
  const shared = words.filter((word) => others.includes(word)).length;
  return shared && (2 * shared) / (words.length + others.length);
}

interface CodedRecord {
  barcode?: string;
  barcodes?: readonly ImportedCode[];
  sku?: string;
  skus?: readonly ImportedCode[];
}

interface NamedRecord extends CodedRecord {
  name: string;
  price?: number;
  reference?: string;
  variants?: readonly CodedRecord[];
}

function readTraits(record: NamedRecord): Traits {
  const carriers: CodedRecord[] = [{ ...record, sku: record.sku || record.reference }, ...(record.variants ?? [])];
  const matchName = normalizeMatchText(record.name);
  return {
    barcodes: readCodes(carriers.flatMap(({ barcode, barcodes = [] }) => [barcode, ...barcodes])),
    skus: readCodes(carriers.flatMap(({ sku, skus = [] }) => [sku, ...skus])),
    matchName,
    words: [...new Set(matchName.split(" ").filter(Boolean))],
    price: toAmount(record.price),
  };
}

function readCodes(codes: readonly (ImportedCode | undefined)[]): string[] {
  const texts = codes.map((code) => toLowerText(collapseText(typeof code === "object" ? code.code : code, 120)));
  return [...new Set(texts.filter(Boolean))];
}
