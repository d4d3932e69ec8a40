import { toFields } from "../../core/rules/cloudValues";
import { readAmount, toNumber } from "../../core/rules/recordAmounts";
import { roundTo } from "../../core/rules/rounding";
import { toText } from "../../core/rules/text";

export interface RestaurantShiftTotals {
  /** What guests have paid in cash, tips included, less what they got back. */
  cashCollected: number;
  /** What was paid by any method, at the tables and at the counter, without tips. */
  paidRevenue: number;
  /** What open orders still owe. */
  pendingRevenue: number;
}

/** Somebody's time at the restaurant's drawer, from the money that it began with until that was counted. */
export interface RestaurantShift {
  id: string;
  status: "open" | "closed";
  /** The day that it belongs to, as "2026-12-25". */
  businessDate: string;
  openingCash: number;
  cashPayIn: number;
  cashPayOut: number;
  totals: RestaurantShiftTotals;
  /** The cash that has to be in the drawer. For a closed shift, what had to be there when it was counted. */
  expectedCash: number;
  /** Counted less expected. 0 while it is open. */
  cashDifference: number;
  /** "required" once something was corrected after the count. */
  reconciliationStatus: "" | "required";
  /** The expected cash with later corrections. */
  latestExpectedCash: number;
  /** Grows whenever the drawer's money changes. */
  revision: number;
  /** How many open orders keep it from being closed without a reason. Missing from an older function. */
  openOrderCount?: number;
}

/** Cards and transfers never lie in the drawer. */
export const getExpectedCash = ({
  openingCash,
  cashCollected,
  cashPayIn,
  cashPayOut,
}: Pick<RestaurantShift, "openingCash" | "cashPayIn" | "cashPayOut"> &
  Pick<RestaurantShiftTotals, "cashCollected">): number =>
  roundTo(openingCash + cashCollected + cashPayIn - cashPayOut, 2);

const readShiftTotals = (stored: unknown): RestaurantShiftTotals => {
  const { cashCollected, paidRevenue, pendingRevenue } = toFields(stored);
  return {
    cashCollected: toNumber(cashCollected),
    paidRevenue: toNumber(paidRevenue),
    pendingRevenue: toNumber(pendingRevenue),
  };
};

/** Reads a shift where it arrives. The totals beside it hold for one that brings none. */
export function readRestaurantShift(stored: unknown, preview?: unknown): RestaurantShift | null {
  const shift = toFields(stored);
  if (shift.status !== "open" && shift.status !== "closed") return null;
  const totals = readShiftTotals(shift.totals ?? preview);
  const cash = {
    openingCash: toNumber(shift.openingCash),
    cashPayIn: toNumber(shift.cashPayIn),
    cashPayOut: toNumber(shift.cashPayOut),
  };
  const expectedCash = toNumber(shift.expectedCash) || getExpectedCash({ ...cash, ...totals });
  return {
    id: toText(shift.id),
    status: shift.status,
    businessDate: toText(shift.businessDate),
    ...cash,
    totals,
    expectedCash,
    cashDifference: toNumber(shift.cashDifference),
    reconciliationStatus: shift.reconciliationStatus === "required" ? "required" : "",
    latestExpectedCash: toNumber(shift.latestExpectedCash ?? expectedCash),
    revision: toNumber(shift.revision),
    openOrderCount: readAmount(shift.openOrderCount),
  };
}

export interface ShiftClosing {
  countedCash: number;
  closingNote: string;
  /** Orders are still open, and go on in the next shift. */
  overrideOpenOrders: boolean;
  overrideReason: string;
}

/** What money is taken out of the drawer for. */
export const PAY_OUT_PURPOSES = [
  {
    value: "expense",
    label: "Gasto del restaurante",
    description: "Gas, sueldos o envíos gratis.",
  },
  {
    value: "couriers",
    label: "Domiciliarios",
    description: "Solo el envío que pagó el cliente.",
  },
  {
    value: "tips",
    label: "Propinas del equipo",
    description: "Son de ellos: la utilidad no baja.",
  },
  {
    value: "purchase",
    label: "Compra a un proveedor",
    description: "Luego va en Compras e insumos.",
  },
  {
    value: "change",
    label: "Cambio o consignación",
    description: "Sigue siendo del restaurante.",
  },
] as const;

export type PayOutPurpose = (typeof PAY_OUT_PURPOSES)[number]["value"];

export interface CashMovement {
  movementType: "pay_in" | "pay_out";
  amount: number;
  reason: string;
  /** Missing from older tills. Money that is put in has one only if it is the change of a purchase. */
  purpose?: PayOutPurpose;
  /** True if the finances have it already: a purchase that was paid out of the drawer changes "Efectivo" once. */
  isBooked?: true;
}

/** "Gas" and "Pan" are reasons. */
export const SHORTEST_MOVEMENT_REASON = 3;
export const SHORTEST_OVERRIDE_REASON = 8;
