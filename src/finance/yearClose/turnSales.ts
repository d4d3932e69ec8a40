import { type Fields, toFields } from "../../core/rules/cloudValues";
import { isFinanceEligibleSale, isVoid } from "../../core/rules/orderState";
import { toNumber, withoutDust } from "../../core/rules/recordAmounts";
import { sum } from "../../core/rules/rounding";
import type { StoreRow } from "../../core/rules/storeRow";
import { toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { type CashChange, listCashChanges } from "../../sales/records/cashChanges";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

/**
 * What an open turn had sold when the books were closed. The sales are deleted, but their cash is still in the drawer.
 */
export interface ClosedTurnSales {
  /** When the books were closed. The cloud had these sales by then. */
  closedAt: string;
  cash: number;
  total: number;
  /**
   * The cash that it had given back for what earlier turns sold, and has since for what a closed year sold. Missing in a
   * year that was closed before it was kept.
   */
  refunds?: number;
}

export interface DrawerTurn {
  id: string;
  profileId?: unknown;
  startTime?: unknown;
  endTime?: unknown;
}

/** One turn among those of the store. */
export interface Drawer<Turn extends DrawerTurn = DrawerTurn> {
  turn: Turn;
  shifts: readonly StoreRow[];
}

/**
 * Whether money that an earlier turn took was given back during this one, out of the same drawer. A turn that wasn't over by
 * then has left nothing there.
 */
export function isGivenBack({ turn, shifts }: Drawer, { canceledAt }: Fields, shiftId: unknown): boolean {
  if (shiftId === turn.id || !isVoidedDuring(turn, canceledAt)) return false;
  const startedAt = toTimestampMs(turn.startTime) ?? 0;
  const isEarlier = ({ id, profileId, endTime }: StoreRow) =>
    id === shiftId && profileId === turn.profileId && (toTimestampMs(endTime) ?? Number.POSITIVE_INFINITY) <= startedAt;
  return shifts.some(isEarlier);
}

/** During a turn that has no beginning, nothing was voided. */
export function isVoidedDuring({ startTime, endTime }: DrawerTurn, canceledAt: unknown): boolean {
  const voidedAt = canceledAt ? (toTimestampMs(canceledAt) ?? 0) : 0;
  return (
    voidedAt > 0 &&
    voidedAt >= (toTimestampMs(startTime) ?? Number.POSITIVE_INFINITY) &&
    voidedAt <= (toTimestampMs(endTime) ?? Number.POSITIVE_INFINITY)
  );
}

/**
 * What a turn took for a sale of an earlier one, or gave back: whoever changes or voids a sale settles the difference out of
 * the drawer that is open then. What another turn gave back of a sale of this one is still in this drawer.
 */
export function settleChangedSale(drawer: Drawer, shiftId: unknown, changes: readonly CashChange[]): TurnSums {
  const { id } = drawer.turn;
  const settled = sum(
    changes.map(({ amount, changedAt, shiftId: giverId }) => {
      if (!giverId) return isGivenBack(drawer, { canceledAt: changedAt }, shiftId) ? amount : 0;
      if (shiftId === id) return giverId === id ? 0 : -amount;
      return giverId === id ? amount : 0;
    }),
  );
  const paid = Math.max(0, settled);
  return { cash: paid, total: paid, refunds: paid - settled };
}

/** The few fields of a sale that its turn needs: a year has tens of thousands of sales. */
export interface TurnSale extends Fields {
  shiftId: unknown;
  updatedAt: unknown;
  isVoid: boolean;
  cash: number;
  total: number;
  /** Also that it was voided. */
  cashChanges: readonly CashChange[];
}

/** True for sales that are deleted with a closed year. One that is still to be collected at the buyer's door stays. */
export const isClosedSale = (sale: Fields): boolean => isFinanceEligibleSale(sale) || isVoid(sale);

export function listTurnSales(sales: readonly Fields[]): TurnSale[] {
  return sales
    .filter(({ shiftId }) => shiftId)
    .map((sale) => ({
      shiftId: sale.shiftId,
      updatedAt: sale.updatedAt || sale.createdAt || sale.date,
      isVoid: isVoid(sale),
      cash: getPaymentMethodAmount(sale, "Efectivo"),
      total: toNumber(sale.total),
      cashChanges: listCashChanges(sale),
    }));
}

export function readClosedTurnSales({ closedYearSales }: Fields): Required<ClosedTurnSales> | undefined {
  const { closedAt, cash, total, refunds } = toFields(closedYearSales);
  if (!closedAt) return undefined;
  return { closedAt: toText(closedAt), cash: toNumber(cash), total: toNumber(total), refunds: toNumber(refunds) };
}

/** Whether the cloud had this version of the sale when the books were closed. Every change updates the time. */
export function hadArrivedBy({ updatedAt, createdAt, date }: Fields, closedAt: unknown): boolean {
  const limit = toTimestampMs(closedAt);
  return limit !== undefined && (toTimestampMs(updatedAt || createdAt || date) ?? 0) <= limit;
}

/** Another device may still have the deleted sale for a while, which would then count twice. */
export const isDeletedTurnSale = ({ closedAt }: Pick<ClosedTurnSales, "closedAt">, sale: Fields): boolean =>
  isClosedSale(sale) && !isLocallyDirtyRecord(sale) && hadArrivedBy(sale, closedAt);

/** Adds cash that the turn gives back for a sale of a closed year. `closedAt` is when that year was closed. */
export function addClosedRefund(turn: Fields, cash: number, closedAt: string): ClosedTurnSales {
  const known = readClosedTurnSales(turn) ?? { closedAt, cash: 0, total: 0, refunds: 0 };
  return { ...known, refunds: withoutDust(known.refunds + cash) };
}

/** Adds to what an earlier closing has left of the turn. */
export function addClosedSales(
  drawer: Drawer<StoreRow>,
  sales: readonly TurnSale[],
  closedAt: string,
): ClosedTurnSales {
  const known = readClosedTurnSales(drawer.turn) ?? { cash: 0, total: 0, refunds: 0, closedAt: "" };
  const news = sales.filter((sale) => !hadArrivedBy(sale, known.closedAt));
  return { ...addSums(known, sumTurnSales(drawer, news)), closedAt };
}

/**
 * Whether an open turn has noted a sale that is still there: its year's close is at work, or was interrupted, and deletes it as
 * it was then.
 */
export function isBeingClosed(turn: Fields, sale: Fields): boolean {
  const closed = turn.status === "open" ? readClosedTurnSales(turn) : undefined;
  return closed !== undefined && isClosedSale(sale) && hadArrivedBy(sale, closed.closedAt);
}

/** Takes such a sale out again, since it was voided: its cash is no longer in the drawer. */
export function takeOutClosedSale(drawer: Drawer<StoreRow>, sale: Fields): ClosedTurnSales {
  const { closedAt, ...known } = readClosedTurnSales(drawer.turn) ?? { cash: 0, total: 0, refunds: 0, closedAt: "" };
  const { cash, total, refunds } = sumTurnSales(drawer, listTurnSales([sale]));
  return { ...addSums(known, { cash: -cash, total: -total, refunds: -refunds }), closedAt };
}

type TurnSums = Required<Omit<ClosedTurnSales, "closedAt">>;

function sumTurnSales(drawer: Drawer<StoreRow>, sales: readonly TurnSale[]): TurnSums {
  const sold = sales.filter((sale) => !sale.isVoid && sale.shiftId === drawer.turn.id);
  const settled = sales.map(({ shiftId, cashChanges }) => settleChangedSale(drawer, shiftId, cashChanges));
  const counted = [...sold, ...settled];
  return {
    cash: sum(counted.map(({ cash }) => cash)),
    total: sum(counted.map(({ total }) => total)),
    refunds: sum(settled.map(({ refunds }) => refunds)),
  };
}

const addSums = (known: TurnSums, added: TurnSums): TurnSums => ({
  cash: withoutDust(known.cash + added.cash),
  total: withoutDust(known.total + added.total),
  refunds: withoutDust(known.refunds + added.refunds),
});
