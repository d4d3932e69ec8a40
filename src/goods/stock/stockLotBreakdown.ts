import { parseNonNegative } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { InventoryProduct, StockLot } from "../model/productRecord";
import { roundStock } from "./availableStock";
import {
  countUnitsBeforeLots,
  deriveStockLotRemainders,
  findActiveLot,
  getLotCost,
  getLotPrice,
  getStockLotScopes,
  type StockLotScope,
} from "./stockLots";

interface StockLotState {
  id: string;
  variantId: string;
  variantName: string;
  remaining: number;
  cost: number;
  price: number;
  /** True for the lot that is being sold now. */
  active: boolean;
}

/** Units that no lot covers. They are sold before any lot. */
interface UnitsBeforeLots extends StockLotState {
  legacy: true;
  quantity: null;
  consumed: null;
}

/** A lot with what is left of it. */
export interface ReceivedStockLot extends Omit<StockLot, keyof StockLotState>, StockLotState {
  legacy: false;
  quantity: number;
  consumed: number;
  /** False for old lots, which sell for their product's price. */
  priceRecorded: boolean;
}

/** A line of what a product's stock consists of, as somebody sees and corrects it. */
export type StockLotEntry = UnitsBeforeLots | ReceivedStockLot;

/** The lots in the order in which they are sold, variant by variant. */
export function listStockLotEntries(product: InventoryProduct): StockLotEntry[] {
  return getStockLotScopes(product).flatMap((scope) => listScopeEntries(product.stockLots ?? [], scope));
}

export function listReceivedStockLots(product: InventoryProduct): ReceivedStockLot[] {
  return listStockLotEntries(product).filter((entry) => !entry.legacy);
}

function listScopeEntries(lots: readonly StockLot[], scope: StockLotScope): StockLotEntry[] {
  const { variantId, name: variantName, cost, price } = scope;
  const remainders = deriveStockLotRemainders(lots, scope);
  const activeLot = findActiveLot(remainders, scope);
  const entries = [...remainders].map(([lot, remaining]): ReceivedStockLot => {
    const quantity = parseNonNegative(lot.quantity);
    return {
      ...lot,
      legacy: false,
      id: toText(lot.id).trim(),
      variantId,
      variantName,
      quantity,
      remaining,
      consumed: Math.max(0, roundStock(quantity - remaining)),
      cost: getLotCost(lot, scope),
      price: getLotPrice(lot, scope),
      priceRecorded: (lot.price ?? undefined) !== undefined,
      active: lot === activeLot,
    };
  });
  const remaining = countUnitsBeforeLots(remainders, scope);
  if (remaining === 0) return entries;
  const id = `legacy:${variantId}`;
  const before = { id, variantId, variantName, remaining, cost, price, active: true };
  return [{ ...before, legacy: true, quantity: null, consumed: null }, ...entries];
}
