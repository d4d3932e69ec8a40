/*
 * Brings the lines of sales, orders and layaways into one storable shape. Each line is sanitized,
 * read field by field and sanitized again; weighing, shipping package and recipe have helpers of
 * their own, whose results are spread into the line. Text goes through a helper that tries the
 * several names a value may have, and another keeps an absent number apart from 0. Nothing is
 * looked up in today's products, so a line says what was sold and not what the product has become.
 */
import { type Fields, isRecord, sanitizeForCloudWrite, toFields } from "../../core/rules/cloudValues";
import { toAmount, toNumber } from "../../core/rules/recordAmounts";
import { asArray, toText } from "../../core/rules/text";
import type { ComponentRequirement, ServedUnits } from "../../goods/model/productRecord";
import { isManualCartItem, MANUAL_SOURCE } from "../../goods/stock/manualLines";
import type { StoredLine } from "../../goods/stock/missingUnits";
import type { CartLine, CustomOption, SelectedAddon } from "./cartLine";

/** One line of a stored sale, order or layaway: what the customer took, as it was then. */
export interface SaleItem extends CartLine, StoredLine {
  /** The product's id; empty for what was typed by hand. */
  productId: string;
  metadata?: Record<string, unknown>;
}

/** Lines of any age and origin in one shape. What can't be read becomes empty or 0. */
export function normalizeSaleItems(lines: unknown): SaleItem[] {
  return asArray(lines).map(normalizeSaleItem);
}

export function normalizeSaleItem(line: unknown): SaleItem {
  // Anything that is no object has no fields from here on, so null or a plain text becomes an
  // empty line instead of an error.
  const item = toFields(sanitizeForCloudWrite(line));
  const variant = toFields(item.variant);
  const isManual = isManualCartItem(item);
  const madeToOrder = Boolean(item.madeToOrder);
  // Only the fields named here survive, so a new field of a line is lost until it is added here
  // too. Sanitizing the result drops undefined keys, which is why empty text becomes undefined
  // where a field should be absent, as with orderedUnit. Goods typed by hand keep their id but get
  // no productId, and a line that isn't made to order loses allowSaleWithoutStock, whatever it
  // said.
  return sanitizeForCloudWrite({
    id: firstPresent(item.id, item.productId),
    productId: isManual ? "" : firstPresent(item.productId, item.id),
    cartKey: firstPresent(item.cartKey),
    name: firstPresent(item.name),
    price: toNumber(item.price),
    originalUnitPrice: optional(item.originalUnitPrice, toNumber),
    unitDiscountAmount: optional(item.unitDiscountAmount, toAmount),
    promotionCampaignId: firstPresent(item.promotionCampaignId) || undefined,
    cost: toNumber(item.cost),
    quantity: toAmount(item.quantity),
    ...readWeighing(item),
    orderedUnit: firstPresent(item.orderedUnit) || undefined,
    manual: isManual || undefined,
    manualCartItem: isManual || undefined,
    source: firstPresent(item.source, isManual && MANUAL_SOURCE) || undefined,
    image: resolveLineImage(item, firstPresent(item.image, ...asArray(item.images))),
    categoryId: firstPresent(item.categoryId),
    categoryName: firstPresent(item.categoryName),
    ...readPackage(item),
    variantId: firstPresent(item.variantId, variant.id),
    variantName: firstPresent(item.variantName, variant.name),
    barcodeCode: firstPresent(item.barcodeCode, item.scannedBarcode),
    scannedBarcode: firstPresent(item.scannedBarcode, item.barcodeCode),
    barcodeStockManaged: Boolean(item.barcodeStockManaged),
    barcodeScope: firstPresent(item.barcodeScope),
    addonIds: asArray(item.addonIds).filter(Boolean).map(toText),
    addonsSelected: asArray(item.addonsSelected).filter(isRecord).map(normalizeSelectedAddon),
    customOptions: asArray(item.customOptions).filter(isRecord) as Partial<CustomOption>[] as CustomOption[],
    madeToOrder,
    allowSaleWithoutStock: madeToOrder && item.allowSaleWithoutStock !== false,
    ...readRecipe(item),
    availableStockSnapshot: optional(item.availableStockSnapshot, toAmount),
    backorderQuantity: optional(item.backorderQuantity, toAmount),
    servedUnits: Array.isArray(item.servedUnits) ? item.servedUnits.filter(isRecord).map(readServedUnits) : undefined,
    notes: firstPresent(item.notes, item.note),
    seatLabel: firstPresent(item.seatLabel) || undefined,
    metadata: isRecord(item.metadata) && Object.keys(item.metadata).length > 0 ? item.metadata : undefined,
  });
}

function readWeighing(item: Fields) {
  // Only a real true counts; "true" as text leaves the line an ordinary one. The stock to move
  // defaults to the weight: 0.25 kg without a stockQuantity gives 0.25, while a stored 0 stays 0.
  if (item.weightPricingEnabled !== true) return {};
  return {
    weightPricingEnabled: true,
    weightPricingUnit: firstPresent(item.weightPricingUnit, "kg"),
    weightQuantity: toAmount(item.weightQuantity),
    weightUnitPrice: toAmount(item.weightUnitPrice),
    weightUnitCost: toAmount(item.weightUnitCost),
    stockQuantity: toAmount(item.stockQuantity ?? item.weightQuantity),
    weightSaleId: firstPresent(item.weightSaleId),
  };
}

function readPackage(item: Fields) {
  // Any truthy flag is enough here, such as 1, unlike the strict test for weighing.
  if (!item.shippingPackageEnabled) return {};
  return {
    shippingPackageEnabled: true,
    shippingWeightKg: toAmount(item.shippingWeightKg),
    shippingLengthCm: toAmount(item.shippingLengthCm),
    shippingWidthCm: toAmount(item.shippingWidthCm),
    shippingHeightCm: toAmount(item.shippingHeightCm),
  };
}

/** What is made of components remembers its recipe, so that a void returns what the sale took. */
function readRecipe(item: Fields) {
  // Components are filtered after reading, because an id may come from the name and a quantity may
  // be text: "Botón" with "6" stays as 6 pieces, while one with quantity 0 is dropped.
  const componentRequirements = asArray(item.componentRequirements)
    .filter(isRecord)
    .map(normalizeSaleComponentRequirement)
    .filter(({ componentId, quantity }) => componentId && quantity > 0);
  // Any one of the three marks the line as made of components: the flag, a group or a usable
  // component.
  if (!item.componentStockEnabled && !item.componentGroupId && !componentRequirements.length) {
    // The product may be made of components by the time of the void, which would then return some that were never
    // taken.
    return { componentStockEnabled: item.componentStockEnabled === false ? false : undefined };
  }
  return {
    componentStockEnabled: true,
    componentGroupId: firstPresent(item.componentGroupId),
    componentGroupIds: Array.isArray(item.componentGroupIds)
      ? item.componentGroupIds.filter(Boolean).map(toText)
      : undefined,
    componentGroupNameSnapshot: firstPresent(item.componentGroupNameSnapshot),
    componentRequirements,
  };
}

/**
 * Fills the paired keys for group, group name and component name with the same value, whichever of
 * them the record had. A component without an id is identified by its name.
 */
function normalizeSaleComponentRequirement(line: Fields): ComponentRequirement {
  const groupId = firstPresent(line.groupId, line.componentGroupId) || undefined;
  const groupName = firstPresent(line.componentGroupNameSnapshot, line.componentGroupName, line.groupName) || undefined;
  const name = firstPresent(line.componentName, line.name) || undefined;
  return {
    groupId,
    componentGroupId: groupId,
    componentGroupNameSnapshot: groupName,
    componentGroupName: groupName,
    componentId: firstPresent(line.componentId, line.id, name),
    componentName: name,
    name,
    quantity: toAmount(line.quantity),
  };
}

const readServedUnits = (units: Fields): ServedUnits => ({
  productId: firstPresent(units.productId),
  name: firstPresent(units.name),
  quantity: toAmount(units.quantity),
  backorderQuantity: optional(units.backorderQuantity, toAmount),
});

/**
 * An addon without a price gets its capital plus its profit, as 3,000 + 1,000 = 4,000, and its
 * cost falls back to the capital. A stored price of 0 is a price and stays 0.
 */
function normalizeSelectedAddon(addon: Fields): SelectedAddon {
  return {
    id: firstPresent(addon.id, addon.name),
    name: firstPresent(addon.name),
    price: toNumber(addon.price ?? toNumber(addon.capital) + toNumber(addon.profit)),
    cost: toNumber(addon.cost ?? addon.capital),
    capital: optional(addon.capital, toNumber),
    profit: optional(addon.profit, toNumber),
    image: resolveLineImage(addon, firstPresent(addon.image)),
    type: firstPresent(addon.type) as SelectedAddon["type"],
    customDescription: firstPresent(addon.customDescription),
    customValue: optional(addon.customValue, toNumber),
  };
}

/** A picture that lies inside the record, or only on this device, gives way to its uploaded thumbnail. */
function resolveLineImage(record: Fields, image: string): string {
  const thumbnails = asArray(toFields(record.inventoryMediaStorage).refs)
    .map(toFields)
    .map((ref) => firstPresent(ref.thumbUrl, ref.thumbnailUrl, ref.previewUrl, ref.url, ref.downloadUrl));
  // The record's own picture is tried first, then one address of each ref in their order; if none
  // can be stored, the image is empty.
  return [image, ...thumbnails].map((address) => address.trim()).find(isStorableImage) ?? "";
}

const MAX_IMAGE_ADDRESS_LENGTH = 4096;

function isStorableImage(address: string): boolean {
  return address !== "" && address.length <= MAX_IMAGE_ADDRESS_LENGTH && !/^(data:image\/|blob:)/i.test(address);
}

/**
 * Skips empty text, 0, false and null, so it doesn't suit a field where 0 means something. Gives
 * empty text when nothing is left.
 */
function firstPresent(...values: unknown[]): string {
  return toText(values.find(Boolean));
}

/**
 * Null and undefined stay absent while 0 is read as a number, so an unknown backorder remains
 * different from none.
 */
function optional(value: unknown, read: (value: unknown) => number): number | undefined {
  return value === undefined || value === null ? undefined : read(value);
}
