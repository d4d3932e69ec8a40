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
/** Older records hold some amounts as texts, just as they were typed. */
const readAmount: ReadField = (value) => (["string", "number"].includes(typeof value) ? value : undefined);
/** In a file, the times of the cloud are records. They become texts here. */
const readTime: ReadField = (value) => {
  const time = typeof value === "string" ? undefined : toTimestampMs(value);
  return time === undefined ? readText(value) : new Date(time).toISOString();
};
/** Pages load the photo, so only a picture or a web address is allowed. */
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

/**
 * The fields whose types the application relies on, wherever in a product they occur. All other fields stay as they
 * are.
 */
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
 * Reads a product from a file that anybody may have written, and gives its fields the types that every page relies on.
 * A list in the place of a text would break the pages of all the store's devices. Undefined if the value isn't a
 * record.
 */
export function readStoredProduct(value: unknown): InventoryProduct | undefined {
  return isRecord(value) ? (readFields(sanitizeForCloudWrite(value)) as InventoryProduct) : undefined;
}
