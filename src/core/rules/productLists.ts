import { isRecord } from "./cloudValues";

/** The lists of a product, and of its variants, add-ons and components. */
const LISTS = [
  ...["variants", "addons", "attributes", "barcodes", "images", "supplierIds", "stockLots", "importSources"],
  ...["componentItems", "componentRequirements", "componentGroupIds", "madeToOrderChecklist"],
  ...["hiddenCatalogChannels", "importReceiptReversals", "imageStoragePaths", "servedUnits"],
];

/**
 * The product without what its lists can't hold. Many people write into products, and a single empty place in a list
 * would stop every sale. So products are read by this wherever they come in: from the cloud, from the device's database,
 * and in functions.
 */
export function readProductLists<Product extends object>(product: Product): Product {
  const damaged = LISTS.filter((name) => !isSoundList(Reflect.get(product, name)));
  if (damaged.length === 0) return product;
  const fields = Object.entries(product).flatMap(([name, value]) => {
    if (!damaged.includes(name)) return [[name, value]];
    return Array.isArray(value) ? [[name, value.filter(isThere).map(readEntry)]] : [];
  });
  return Object.fromEntries(fields);
}

const isThere = (entry: unknown) => entry !== null && entry !== undefined;
const readEntry = (entry: unknown) => (isRecord(entry) ? readProductLists(entry) : entry);

const isSoundList = (list: unknown): boolean =>
  list === undefined || (Array.isArray(list) && list.every((entry) => isThere(entry) && readEntry(entry) === entry));
