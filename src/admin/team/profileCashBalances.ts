import { getPaymentMethodAmount } from "../../pos/payment/mixedPayment";

interface ShiftRecord {
  id: string;
  profileId?: unknown;
  status?: unknown;
  baseAmount?: unknown;
}

interface SaleRecord {
  id: string;
  shiftId?: unknown;
  paymentMethod?: unknown;
  paymentBreakdown?: unknown;
  total?: unknown;
}

/** What each open till should hold, by its profile: what it began with, and the cash of its sales. */
export function getProfileCashBalances(
  shifts: readonly ShiftRecord[],
  sales: readonly SaleRecord[],
): Map<string, number> {
  const open = shifts.filter(({ status }) => status === "open");
  const cash = new Map<unknown, number>(open.map(({ id, baseAmount }) => [id, Number(baseAmount) || 0]));
  if (cash.size) {
    for (const sale of sales) {
      const before = cash.get(sale.shiftId);
      if (before !== undefined) cash.set(sale.shiftId, before + getPaymentMethodAmount(sale, "Efectivo"));
    }
  }
  return new Map(open.map(({ id, profileId }) => [String(profileId), cash.get(id) ?? 0]));
}
