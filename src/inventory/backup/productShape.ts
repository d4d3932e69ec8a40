import { isRecord, sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { isLocalImageSource, isSafeHttpUrl } from "../../core/rules/safeAddresses";
import { toTimestampMs } from "../../core/rules/timestamps";
import type {
  ComponentItem,
  ComponentRequirement,
  InventoryMediaRef,
  InventoryMediaStorage,
  InventoryProduct,
  MadeToOrderTask,
  ProductAddon,
  ProductAttribute,
  ProductCodeEntry,
  ProductVariant,
  StockLot,
} from "../../goods/model/productRecord";

type KnownField = {
  [Part in keyof KnownParts]: keyof KnownParts[Part];
}[keyof KnownParts];

interface KnownParts {
  product: InventoryProduct;
  variant: ProductVariant;
  addon: ProductAddon;
  attribute: ProductAttribute;
  requirement: ComponentRequirement;
  component: ComponentItem;
  code: ProductCodeEntry;
  lot: StockLot;
  task: MadeToOrderTask;
  media: InventoryMediaStorage;
  photo: InventoryMediaRef;
}

type ReadField = (value: unknown) => unknown;

const readText: ReadField = (value) => (["string", "number"].includes(typeof value) ? String(value) : undefined);
/** Older records hold some as they were typed. */
const readAmount: ReadField = (value) => (["string", "number"].includes(typeof value) ? value : undefined);
/** The cloud's own times go into a file as records. */
const readTime: ReadField = (value) => {
  const time = typeof value === "string" ? undefined : toTimestampMs(value);
  return time === undefined ? readText(value) : new Date(time).toISOString();
};
/** Pages load it: nothing but a picture or an address of the web may stand there. */
const readPhoto: ReadField = (value) =>
  typeof value === "string" && (isLocalImageSource(value) || isSafeHttpUrl(value)) ? value : "";
const readRecord: ReadField = (value) => (isRecord(value) ? readFields(value) : undefined);
const readNamed: ReadField = (value) => (isRecord(value) ? { name: "", ...readFields(value) } : undefined);
const listOf =
  (readItem: ReadField): ReadField =>
  (value) =>
    Array.isArray(value) ? value.map(readItem).filter((item) => item !== undefined) : undefined;

function forFields(read: ReadField, ...fields: KnownField[]): [KnownField, ReadField][] {
  return fields.map((field) => [field, read]);
}

/** What the application takes for granted of a product's fields, wherever in it they stand. All others stay as they are. */
const FIELDS: ReadonlyMap<string, ReadField> = new Map<string, ReadField>([
  ...forFields(readText, "id", "name", "description", "barcode", "code", "sku", "internalQrCode", "weightPricingUnit"),
  ...forFields(readText, "category", "categoryId", "categoryName", "subcategoryId", "subcategoryName", "value", "type"),
  ...forFields(readText, "primarySupplierId", "supplierNameSnapshot", "stockPriceLotActiveId", "stockAuditRevision"),
  ...forFields(readText, "groupId", "componentGroupId", "componentGroupName", "componentGroupNameSnapshot"),
  ...forFields(readText, "componentId", "componentName", "variantId", "path", "thumbPath", "ownerId", "text"),
  ...forFields(readTime, "createdAt", "updatedAt", "receivedAt", "activatedAt", "completedAt"),
  ...forFields(readAmount, "stock", "cost", "price", "wholesalePrice", "quantity", "remaining", "unitCost", "capital"),
  ...forFields(readAmount, "profit", "shippingWeightKg", "shippingLengthCm", "shippingWidthCm", "shippingHeightCm"),
  ...forFields(readPhoto, "image", "url", "thumbUrl", "downloadUrl", "thumbnailUrl", "previewUrl"),
  ...forFields(listOf(readPhoto), "images"),
  ...forFields(listOf(readText), "supplierIds", "componentGroupIds", "hiddenCatalogChannels", "imageStoragePaths"),
  ...forFields(listOf(readNamed), "variants", "addons", "attributes", "componentItems"),
  ...forFields(listOf(readRecord), "barcodes", "componentRequirements", "stockLots", "madeToOrderChecklist", "refs"),
  ...forFields(readRecord, "inventoryMediaStorage", "restaurantMenu"),
]);

function readFields(record: object): object {
  const read = Object.entries(record).map(([field, value]) => {
    const readField = FIELDS.get(field);
    return [field, readField ? readField(value) : value] as const;
  });
  return Object.fromEntries(read.filter(([, value]) => value !== undefined));
}

/**
 * A product from a file that anybody may have written, in the shape that every page relies on: a list where a text belongs
 * would stop the pages of all the store's devices. Undefined for what isn't a record.
 */
export function readStoredProduct(value: unknown): InventoryProduct | undefined {
  return isRecord(value) ? (readFields(sanitizeForCloudWrite(value)) as InventoryProduct) : undefined;
}
