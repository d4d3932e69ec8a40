import { toAmount } from "../../core/rules/recordAmounts";
import { toLowerText } from "../../core/rules/text";
import type { InventoryProduct } from "../../inventory/model/productRecord";
import type { CatalogImportReviewItem, ImportedCode } from "./importResult";
import { collapseText, normalizeMatchText } from "./importText";

/** A product of the store or of an import, by what it is known again. */
interface Traits {
  barcodes: string[];
  skus: string[];
  matchName: string;
  /** Of the name, each once. */
  words: string[];
  price: number;
}

interface StoreProduct extends Traits {
  id: string;
  name: string;
}

const SIMILAR = 0.94;
const SIMILAR_AT_ONE_PRICE = 0.84;
/** Two names that are similar have more than 72 of 100 words in common, so one of any 28 of them is in the other too. */
const SHARE_TO_LOOK_UP = 0.28;

/** Marks and deselects what the store has already: the first of its products that passes for the item. */
export function markInventoryDuplicates(
  items: readonly CatalogImportReviewItem[],
  products: readonly InventoryProduct[],
): CatalogImportReviewItem[] {
  const findDuplicate = indexStore(products);
  return items.map((item) => {
    const duplicate = findDuplicate(item);
    return {
      ...item,
      duplicateProductId: duplicate?.product.id ?? "",
      duplicateProductName: duplicate?.product.name ?? "",
      duplicateMatchReason: duplicate?.reason ?? "",
      selected: !duplicate && item.selected !== false,
    };
  });
}

/** Comparing some hundred items with twenty thousand products takes seconds: codes and rare words lead to the few that may match. */
function indexStore(products: readonly InventoryProduct[]) {
  const store = products.map(
    (product): StoreProduct => ({
      ...readTraits(product),
      id: product.id,
      name: collapseText(product.name, 180),
    }),
  );
  const places = new Map<string, number[]>();
  for (const [place, product] of store.entries()) {
    for (const key of [...listCodeKeys(product), ...product.words.map(toWordKey)]) {
      const known = places.get(key);
      if (known) known.push(place);
      else places.set(key, [place]);
    }
  }
  const findPlaces = (key: string) => places.get(key) ?? [];

  return (item: CatalogImportReviewItem) => {
    const traits = readTraits(item);
    const byRarity = traits.words
      .map((word) => findPlaces(toWordKey(word)))
      .sort((one, other) => one.length - other.length);
    const byName = byRarity.slice(0, Math.floor(SHARE_TO_LOOK_UP * byRarity.length) + 1);
    const candidates = new Set([...listCodeKeys(traits).map(findPlaces), ...byName].flat());
    for (const place of [...candidates].sort((one, other) => one - other)) {
      const product = store[place];
      const reason = product && compareTraits(traits, product);
      if (reason) return { product, reason };
    }
    return undefined;
  };
}

const toWordKey = (word: string) => `word:${word}`;

const listCodeKeys = ({ barcodes, skus }: Traits) => [
  ...barcodes.map((code) => `barcode:${code}`),
  ...skus.map((code) => `sku:${code}`),
];

/** Why they seem to be the same. Empty when they don't. */
function compareTraits(item: Traits, product: Traits): string {
  if (haveCommon(item.barcodes, product.barcodes)) return "Mismo codigo de barras";
  if (haveCommon(item.skus, product.skus)) return "Misma referencia o SKU";
  if (item.matchName && item.matchName === product.matchName) return "Mismo nombre";
  const hasSamePrice = item.price > 0 && item.price === product.price;
  if (compareWords(item.words, product.words) < (hasSamePrice ? SIMILAR_AT_ONE_PRICE : SIMILAR)) return "";
  return hasSamePrice ? "Nombre y precio muy similares" : "Nombre muy similar";
}

const haveCommon = (codes: readonly string[], others: readonly string[]) => codes.some((code) => others.includes(code));

/** 1 for the same words, 0 when they share none. */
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
