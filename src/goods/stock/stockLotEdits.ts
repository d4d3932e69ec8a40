/*
 * Turns the correction or deletion of one stock entry into a patch for its product. Both edits
 * look the entry up again in the current product and stop if its amounts differ from those that
 * were opened, then work out the new stock of its holder, a variant or the product itself. Stock
 * and lots are changed together on a copy before the lots are settled, because settling reads the
 * stock to decide how much each lot still has.
 */
import { parseNonNegative } from "../../core/rules/cloudValues";
import { getProductBarcodeEntries, sumQuantities } from "../../core/rules/productCodes";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, ProductPatch, ProductVariant, StockLot } from "../model/productRecord";
import { getSelectableVariants, getVariantKey } from "../model/selectableVariants";
import { roundStock, sumStock } from "./availableStock";
import { raiseStockEditConflict } from "./stockEditConflict";
import { listStockLotEntries, type StockLotEntry } from "./stockLotBreakdown";
import { reconcileStockLotPricing } from "./stockLotPricing";
import { isLotOf, isStockedByComponents } from "./stockLots";

/** The values as somebody typed them. */
export interface StockLotValues {
  quantity?: string | number;
  cost?: string | number;
  price?: string | number;
}

/** Corrects what came in, or the units that no lot covers. Past sales keep the cost that they were recorded with. */
export function editStockLot(product: InventoryProduct, opened: StockLotEntry, values: StockLotValues): ProductPatch {
  if (isStockedByComponents(product)) throw new Error("Este saldo no tiene un ingreso editable.");
  const entry = requireUnchangedEntry(product, opened);
  const quantity = readTypedAmount(values.quantity);
  const cost = readTypedAmount(values.cost);
  const price = readTypedAmount(values.price);
  if (!entry.legacy && quantity < entry.consumed) {
    throw new Error(
      `Ya se consumieron ${entry.consumed} unidades. No puedes reducir el ingreso por debajo de esa cantidad.`,
    );
  }

  const holder = findStockHolder(product, entry);
  // Units sold from a lot have already left the stock, so it moves by the difference in what came
  // in: 10 corrected to 12 adds 2, however many were sold. Units outside lots have no intake to
  // compare with, so what remains of them is used.
  const change = roundStock(quantity - (entry.legacy ? entry.remaining : entry.quantity));
  const stock = roundStock(parseNonNegative(holder.stock) + change);
  // Checked just when stock goes down, so a correction of the price alone still passes where codes
  // already outnumber the stock.
  if (change < 0 && roundStock(stock - countCodedUnits(holder)) < 0) {
    throw new Error(
      "Este ajuste dejaría más unidades con código que stock disponible. No se puede guardar esa cantidad.",
    );
  }
  if (entry.legacy) {
    // Unchanged amounts are left out, since passing a price on would mark a variant as priced
    // apart from its product.
    const isPriceChanged = cost !== entry.cost || price !== entry.price;
    return settle(changeStockHolder(product, entry, { stock, ...(isPriceChanged && { cost, price }) }));
  }
  const remaining = roundStock(quantity - entry.consumed);
  const stockLots = product.stockLots?.map((lot): StockLot => {
    if (!isEntryLot(lot, entry)) return lot;
    // A unitCost is rewritten where the lot has one, so that its two costs can't disagree.
    return { ...lot, quantity, remaining, cost, price, ...("unitCost" in lot && { unitCost: cost }) };
  });
  return settle({ ...changeStockHolder(product, entry, { stock }), stockLots });
}

/** Takes what is left of a lot out of the stock. Units under codes stay. */
export function deleteStockLot(product: InventoryProduct, opened: StockLotEntry): ProductPatch {
  if (opened.legacy || isStockedByComponents(product)) {
    throw new Error("Este saldo no corresponde a un ingreso eliminable.");
  }
  const entry = requireUnchangedEntry(product, opened);
  const holder = findStockHolder(product, entry);
  const stock = parseNonNegative(holder.stock);
  const codedUnits = countCodedUnits(holder);
  if (roundStock(stock - codedUnits) < 0) {
    throw new Error("No se puede eliminar este ingreso porque dejaría más unidades con código que stock disponible.");
  }
  // A stock of 8 less the lot's 6 is 2, but with 5 units under codes it stays at 5; the 3 kept
  // units then belong to no lot.
  const left = roundStock(Math.max(stock - entry.remaining, codedUnits));
  const stockLots = product.stockLots?.filter((lot) => !isEntryLot(lot, entry));
  return settle({ ...changeStockHolder(product, entry, { stock: left }), stockLots });
}

const SHOWN_AMOUNTS = ["quantity", "remaining", "cost", "price"] as const;

function requireUnchangedEntry(product: InventoryProduct, opened: StockLotEntry): StockLotEntry {
  const entry = listStockLotEntries(product).find(
    ({ id, variantId }) => id === opened.id && variantId === opened.variantId,
  );
  if (!entry || SHOWN_AMOUNTS.some((name) => entry[name] !== opened[name])) return raiseStockEditConflict();
  return entry;
}

function readTypedAmount(typed: string | number | undefined): number {
  // Number turns blank text into 0, so an empty field is made NaN to be refused. "1,5" is refused
  // too, as Number can't read the comma.
  const amount = toText(typed).trim() ? Number(typed) : Number.NaN;
  if (Number.isFinite(amount) && amount >= 0) return amount;
  throw new Error("Ingresa cantidades y precios válidos, iguales o mayores a cero.");
}

function isEntryLot(lot: StockLot, entry: StockLotEntry): boolean {
  return toText(lot.id).trim() === entry.id && isLotOf(lot, entry);
}

type StockHolder = InventoryProduct | ProductVariant;

function findStockHolder(product: InventoryProduct, { variantId }: StockLotEntry): StockHolder {
  // An empty variantId stands for the product itself, so it must not be matched against a
  // variant's key.
  return getSelectableVariants(product).find((variant) => variantId && getVariantKey(variant) === variantId) ?? product;
}

function countCodedUnits(holder: StockHolder): number {
  return sumQuantities(getProductBarcodeEntries(holder));
}

/** The stock of a product with variants is the sum of theirs. */
function changeStockHolder(
  product: InventoryProduct,
  { variantId }: StockLotEntry,
  changes: { stock: number; cost?: number; price?: number },
): InventoryProduct {
  if (!variantId) return { ...product, ...changes };
  const ownPrice = changes.price === undefined ? {} : { hasDifferentCost: true };
  const variants = product.variants?.map((variant) =>
    getVariantKey(variant) === variantId ? { ...variant, ...changes, ...ownPrice } : variant,
  );
  return { ...product, variants, stock: sumStock(getSelectableVariants({ variants })) };
}

/**
 * The stock is added here because the pricing patch doesn't carry it. That patch brings the
 * variants where they have their own units, and otherwise the product's cost and price.
 */
function settle(product: InventoryProduct): ProductPatch {
  return { stock: product.stock, ...reconcileStockLotPricing(product) };
}
