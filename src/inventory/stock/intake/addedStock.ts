import { parseNonNegative } from "../../../core/rules/cloudValues";
import { readCodeEntry, sumQuantities } from "../../../core/rules/productCodes";
import { firstText, toText } from "../../../core/rules/text";
import { getCodeEntriesWithLegacyBarcode, listStoredCodeEntries } from "../../../goods/model/productCodeEntries";
import type {
  InventoryProduct,
  ProductCodeEntry,
  ProductPatch,
  ProductVariant,
  StockLot,
} from "../../../goods/model/productRecord";
import { getSelectableVariants, getVariantKey } from "../../../goods/model/selectableVariants";
import { getVariantAmount } from "../../../goods/model/variantAmount";
import { moveStock, roundStock, sumStock } from "../../../goods/stock/availableStock";
import { type AddStockForm, findChosenVariant } from "./addStockForm";

/** A question that the person has to answer before the units can come in. */
export type IntakeQuestion = "price" | "codes" | "uncodedStock";

/** Units that came in together. */
export interface AddedStock extends Pick<AddStockForm, "codes"> {
  variantId: string;
  quantity: number;
  /** What a unit costs and sells for. Missing for a restaurant's portions, which have no price of their own. */
  pricing?: { cost: number; price: number };
}

export const INVALID_PRICE = "Ingresa un costo y un precio de venta válidos para este lote.";

/** Returns the message that says why the form can't be submitted, or undefined. */
export function findIntakeFault(
  product: InventoryProduct,
  form: AddStockForm,
  restaurantMode: boolean,
): string | undefined {
  const quantity = Number(form.quantity);
  if (listCountedCodes(form).length === 0 && !(Number.isFinite(quantity) && quantity > 0)) {
    return restaurantMode
      ? "Ingresa una cantidad válida para actualizar la disponibilidad."
      : "Ingresa una cantidad valida para sumar stock.";
  }
  if (getSelectableVariants(product).length > 0 && !findChosenVariant(product, form.variantId)) {
    return "Selecciona una variable válida antes de ingresar stock.";
  }
}

/**
 * Finds the next open question: the price first, then the code of the units, then whether others stay without a code.
 */
export function findIntakeQuestion(product: InventoryProduct, form: AddStockForm): IntakeQuestion | undefined {
  if (!form.priceMode || !readPricing(product, form)) return "price";
  const holder = findChosenVariant(product, form.variantId) ?? product;
  const codedUnits = sumQuantities(listTakingCodes(holder));
  const hasCode = listGivenCodes(form).length > 0;
  if (!hasCode && codedUnits > 0 && !form.forceUncoded) return "codes";
  const hasUncodedUnits = roundStock(parseNonNegative(holder.stock) - codedUnits) > 0;
  return hasCode && hasUncodedUnits && !form.acceptsUncodedStock ? "uncodedStock" : undefined;
}

/** Lists the codes that have units. New units can be added to them. */
export function listTakingCodes(holder: InventoryProduct | ProductVariant): { code: string; quantity: number }[] {
  return getCodeEntriesWithLegacyBarcode(holder)
    .map(readCodeEntry)
    .filter(({ quantity }) => quantity > 0);
}

/** Returns what a unit costs and sells for now. */
export function getCurrentPricing(product: InventoryProduct, variantId: string): { cost: number; price: number } {
  const variant = findChosenVariant(product, variantId);
  return { cost: getVariantAmount("cost", product, variant), price: getVariantAmount("price", product, variant) };
}

/** Returns undefined while the typed amounts aren't valid. */
function readPricing(product: InventoryProduct, form: AddStockForm): AddedStock["pricing"] {
  if (form.priceMode !== "change") return getCurrentPricing(product, form.variantId);
  const [cost, price] = [form.nextCost, form.nextPrice].map((typed) => (typed.trim() ? Number(typed) : Number.NaN));
  const isValid = (amount: number | undefined): amount is number => Number.isFinite(amount) && Number(amount) >= 0;
  return isValid(cost) && isValid(price) ? { cost, price } : undefined;
}

export function readAddedStock(product: InventoryProduct, form: AddStockForm, restaurantMode: boolean): AddedStock {
  const { variantId } = form;
  const codes = listGivenCodes(form);
  const quantity = codes.length > 0 ? roundStock(sumQuantities(codes)) : Number(form.quantity);
  return { variantId, quantity, codes, pricing: restaurantMode ? undefined : readPricing(product, form) };
}

/**
 * Lists the codes with their units. Codes that were scanned one after the other each have their own; a typed one gets
 * all.
 */
export function listGivenCodes(form: AddStockForm): AddStockForm["codes"] {
  const counted = listCountedCodes(form);
  const code = form.code.trim();
  return counted.length > 0 || !code ? counted : [{ code, quantity: Number(form.quantity) }];
}

function listCountedCodes({ codes }: AddStockForm): AddStockForm["codes"] {
  return codes.filter(({ code, quantity }) => code.trim() && quantity > 0);
}

/**
 * Adds the units to a product. If it was sold out, the new lot sets its price. That is decided when the patch is
 * applied, by the stock of that moment, on the device and again in the cloud.
 */
export function buildAddedStockPatch(
  current: InventoryProduct,
  added: AddedStock,
  { lotId, createdAt }: { lotId: string; createdAt: string },
): ProductPatch {
  const { variantId, quantity, pricing } = added;
  const lot: StockLot = { id: lotId, variantId, quantity, remaining: quantity, ...pricing, createdAt };
  const lots = pricing && {
    stockLots: [...(current.stockLots ?? []), { ...lot, activatedAt: "", status: "pending_price_activation" as const }],
  };
  if (!variantId) return { ...receiveUnits(current, added, createdAt), ...lots };
  const variants = getSelectableVariants(current).map((variant) =>
    getVariantKey(variant) === variantId
      ? { ...variant, ...receiveUnits(variant, added, createdAt), updatedAt: createdAt }
      : variant,
  );
  return { variants, stock: sumStock(variants), ...lots };
}

function receiveUnits(
  holder: InventoryProduct | ProductVariant,
  { quantity, codes }: AddedStock,
  receivedAt: string,
): Pick<ProductVariant, "barcode" | "barcodes" | "stock"> {
  // In old records the codes can have more units than the stock. The new units are added to both figures.
  const stock = moveStock(holder, quantity);
  const barcode = toText(holder.barcode).trim();
  if (codes.length === 0) return { stock, barcode, barcodes: holder.barcodes ?? [] };
  const barcodes = codes.reduce(
    (entries, given) => raiseCode(entries, given, receivedAt),
    listStoredCodeEntries(holder),
  );
  return { stock, barcode: firstText(barcode, codes[0]?.code), barcodes };
}

export function raiseCode(
  entries: readonly ProductCodeEntry[],
  { code, quantity }: { code: string; quantity: number },
  receivedAt: string,
): ProductCodeEntry[] {
  const added = { active: true, updatedAt: receivedAt };
  if (!entries.some((entry) => readCodeEntry(entry).code === code)) {
    return [...entries, { code, quantity, createdAt: receivedAt, ...added }];
  }
  return entries.map((entry) => {
    const known = readCodeEntry(entry);
    return known.code === code ? { ...entry, quantity: roundStock(known.quantity + quantity), ...added } : entry;
  });
}

/**
 * Builds the patch that takes the units out again. `before` is the product without them, `added` the patch that brought
 * them.
 */
export function buildUndoPatch(before: InventoryProduct, added: ProductPatch): ProductPatch {
  const { barcode = "", barcodes = [], variants, stock, stockLots = [], cost, price, stockPriceLotActiveId } = before;
  const units = { stock, ...(added.variants ? { variants } : { barcode, barcodes }) };
  return added.stockLots ? { ...units, stockLots, cost, price, stockPriceLotActiveId } : units;
}
