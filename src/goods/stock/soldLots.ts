import { toText } from "../../core/rules/text";
import type { StockLot } from "../model/productRecord";
import { countLotUnits, getIntakeTime } from "./stockLots";

/** Each sale works with a product's whole record, so the cloud keeps only this many of its lots that are sold out. */
const MOST_SOLD_LOTS = 100;

const isSoldOut = (lot: StockLot) => lot.status === "depleted" && countLotUnits(lot) === 0;

/** Drops the oldest lots that were sold out when the lots were last settled. */
export function dropOldSoldLots(lots: readonly StockLot[]): readonly StockLot[] {
  const sold = lots.filter(isSoldOut).sort((one, other) => getIntakeTime(other) - getIntakeTime(one));
  const dropped = new Set(sold.slice(MOST_SOLD_LOTS));
  return dropped.size > 0 ? lots.filter((lot) => !dropped.has(lot)) : lots;
}

/** The earlier lots of a product, without those that the cloud has dropped since: nobody has moved or deleted them. */
export function leaveOutDroppedLots(before: readonly StockLot[], after: readonly StockLot[]): readonly StockLot[] {
  if (after.filter(isSoldOut).length < MOST_SOLD_LOTS) return before;
  const kept = new Set(after.map(({ id }) => toText(id)));
  return before.filter((lot) => kept.has(toText(lot.id)) || !isSoldOut(lot));
}
