import { parseNonNegative } from "../../core/rules/cloudValues";
import { asArray, firstText, toText } from "../../core/rules/text";
import { isComponentGroupItem } from "../../goods/model/itemKinds";
import type { InventoryProduct, StockLot } from "../../goods/model/productRecord";
import { getVariantKey } from "../../goods/model/selectableVariants";
import { roundStock } from "../../goods/stock/availableStock";
import { readComponentStock } from "../../goods/stock/componentStock";
import { leaveOutDroppedLots } from "../../goods/stock/soldLots";
import { isStockedByComponents, listStockedVariants } from "../../goods/stock/stockLots";
import { getCountedComponentId, getStockCountKey } from "../counts/countedItems";

/** A movement of stock without a sale, an order or a purchase. Those report their own movements. */
export interface HandMovement {
  type: keyof typeof HAND_MOVEMENTS;
  /** The id of the product. For a component it is the id of its group. */
  productId: string;
  productNameSnapshot: string;
  variantId?: string;
  variantNameSnapshot?: string;
  componentId?: string;
  /** What was done, or the document that belongs to it. */
  reference?: string;
  /** The number of units. Negative if they went out. */
  difference: number;
  /**
   * The lots that the movement added, corrected or removed. They tell when units came in, even if the movement that
   * brought them is no longer known.
   */
  lots?: MovedLot[];
  /** For a count: when it was taken, and the sum that all counts up to it have corrected. */
  countedAt?: string;
  correction?: number;
}

export interface MovedLot {
  id: string;
  /** How many more units came in with the lot according to this movement. */
  units: number;
  createdAt: string;
}

/** The names that the report has for each type. */
export const HAND_MOVEMENTS = {
  initial_stock: "Stock inicial",
  import_receipt: "Importacion",
  import_reversal: "Reversión de importación",
  manual_stock_entry: "Entrada manual",
  manual_stock_entry_reversal: "Reversion de entrada",
  invoice_dispatch: "Salida por factura",
  sale_cancellation: "Anulacion de venta",
  inventory_verification_adjustment: "Ajuste de inventario",
  waste: "Merma",
  stock_edit: "Ajuste de inventario",
} as const;

const COUNT = "inventory_verification_adjustment";

/**
 * Lists what somebody has done to a product's stock, by comparing the product before and after. `before` is undefined
 * for a new product.
 */
export function describeHandMovements(
  before: InventoryProduct | undefined,
  after: InventoryProduct,
  type?: HandMovement["type"],
): HandMovement[] {
  const lots = listMovedLots(before, after);
  return comparePlaces(listPlaces(before), listPlaces(after)).flatMap(({ key, names, moved }): HandMovement[] => {
    const place = { productId: after.id, productNameSnapshot: firstText(after.name, "Producto"), ...names };
    const countKey = isComponentGroupItem(after) ? key : getStockCountKey();
    const [markBefore, mark] = [before, after].map((product) => product?.stockCounts?.[countKey]);
    if (mark && mark.countedAt !== markBefore?.countedAt) {
      const { countedAt, correction } = mark;
      return [{ ...place, type: COUNT, reference: "Conteo", difference: moved, countedAt, correction }];
    }
    // Units that a count has accounted for have moved all the same, and the count's correction has changed by as many.
    const difference = roundStock(moved - (mark?.correction ?? 0) + (markBefore?.correction ?? 0));
    const ownLots = lots.filter(({ variantId }) => key === "" || variantId === key);
    if (difference === 0 && ownLots.length === 0) return [];
    const movement = { ...place, ...(type ? { type } : nameMovement(before, after, difference)), difference };
    return [ownLots.length > 0 ? { ...movement, lots: ownLots.map(({ variantId, ...lot }) => lot) } : movement];
  });
}

interface Place {
  /** The id of the component or variant. Empty for the product itself. */
  key: string;
  stock: number;
  names: Partial<HandMovement>;
}

function listPlaces(product: InventoryProduct | undefined): Place[] {
  if (!product) return [];
  if (isComponentGroupItem(product)) {
    return (product.componentItems ?? []).map((item, position) => {
      const componentId = getCountedComponentId(item, position);
      const names = { componentId, productNameSnapshot: firstText(item.name, componentId) };
      return { key: componentId, stock: readComponentStock(item), names };
    });
  }
  if (isStockedByComponents(product)) return [];
  const variants = listStockedVariants(product);
  if (variants.length === 0) return [{ key: "", stock: parseNonNegative(product.stock), names: {} }];
  return variants.map((variant) => {
    const variantId = getVariantKey(variant);
    const names = { variantId, variantNameSnapshot: variant.name };
    return { key: variantId, stock: parseNonNegative(variant.stock), names };
  });
}

/**
 * If a product has just got variants, or has lost them, its units only lie elsewhere. Then just the totals are
 * compared.
 */
function comparePlaces(before: readonly Place[], after: readonly Place[]) {
  const sum = (places: readonly Place[]) => places.reduce((total, { stock }) => total + stock, 0);
  const isRebuilt = before.length > 0 && before.some(({ key }) => key === "") !== after.some(({ key }) => key === "");
  if (isRebuilt) return [{ key: "", names: {}, moved: roundStock(sum(after) - sum(before)) }];
  const places = new Map([...before, ...after].map((place) => [place.key, place]));
  return [...places].map(([key, { names }]) => {
    const [old, now] = [before, after].map((side) => side.find((place) => place.key === key)?.stock ?? 0);
    return { key, names, moved: roundStock(Number(now) - Number(old)) };
  });
}

function listMovedLots(before: InventoryProduct | undefined, after: InventoryProduct) {
  const index = (lots: readonly StockLot[]) => new Map(lots.map((lot) => [lot.id, lot]));
  const [lotsBefore, lotsAfter] = [index(listLotsBefore(before, after)), index(listLots(after))];
  return [...new Map([...lotsBefore, ...lotsAfter])].flatMap(([id, lot]) => {
    const units = roundStock(countIntake(lotsAfter.get(id)) - countIntake(lotsBefore.get(id)));
    const createdAt = firstText(lot.createdAt, lot.receivedAt);
    return units === 0 ? [] : [{ id, units, createdAt, variantId: toText(lot.variantId).trim() }];
  });
}

const listLots = (product: InventoryProduct | undefined) => asArray(product?.stockLots) as StockLot[];

const listLotsBefore = (before: InventoryProduct | undefined, after: InventoryProduct) =>
  leaveOutDroppedLots(listLots(before), listLots(after));

/** Returns how many units came in with a lot, whatever is left of them. */
export const countIntake = (lot: StockLot | undefined): number => parseNonNegative(lot?.quantity ?? lot?.remaining);

/** Names what was done, as far as the product shows it. */
function nameMovement(
  before: InventoryProduct | undefined,
  after: InventoryProduct,
  difference: number,
): Pick<HandMovement, "type" | "reference"> {
  const hasMore = (field: "importSources" | "importReceiptReversals") =>
    asArray(after[field]).length > asArray(before?.[field]).length;
  const nameImport = (product?: InventoryProduct) =>
    firstText(product?.importSources?.at(-1)?.importCode, "Importacion");
  if (hasMore("importReceiptReversals")) return { type: "import_reversal", reference: nameImport(before) };
  if (hasMore("importSources")) return { type: "import_receipt", reference: nameImport(after) };
  if (!before) return { type: "initial_stock", reference: "Producto nuevo" };
  const [lotsBefore, lots] = [listLotsBefore(before, after), listLots(after)];
  const isMissing = (lot: StockLot, others: readonly StockLot[]) => !others.some(({ id }) => id === lot.id);
  if (difference < 0 && lotsBefore.some((lot) => isMissing(lot, lots))) {
    return { type: "manual_stock_entry_reversal", reference: "Ingreso eliminado" };
  }
  const added = lots.find((lot) => isMissing(lot, lotsBefore));
  const isCorrected = lots.some((lot) =>
    lotsBefore.some((old) => old.id === lot.id && countIntake(old) !== countIntake(lot)),
  );
  const isAdded = difference > 0 && (added ? added.source !== "product_editor" : lots.length === 0);
  const edited = isCorrected ? "Corrección de ingreso" : "Edición del producto";
  const reference = isAdded ? "Agregar stock" : edited;
  return { type: difference > 0 ? "manual_stock_entry" : "stock_edit", reference };
}
