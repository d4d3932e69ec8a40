import { type SplitPaymentMethod, splitPaymentMethods } from "../../core/rules/methodNames";
import { formatMoney, getMoneyDecimals, parseAmount, roundMoney } from "../../core/rules/money";
import { toAmount, toNumber } from "../../core/rules/recordAmounts";
import { asArray, removeAccents, toLowerText } from "../../core/rules/text";

/** One part of a payment that is split among methods, as it is typed. */
export interface SplitPaymentRow {
  method: string;
  baseAmount: string;
}

/** One method's share of a sale, as it can be paid. Only cards carry a surcharge. */
export interface PaymentAllocation {
  method: SplitPaymentMethod;
  baseAmount: number;
  surchargePercent: number;
  surchargeAmount: number;
  amount: number;
}

/** A share as a form or any version has written it. */
interface StoredAllocation {
  method?: unknown;
  paymentMethod?: unknown;
  name?: unknown;
  baseAmount?: unknown;
  surchargePercent?: unknown;
  surchargeAmount?: unknown;
  amount?: unknown;
}

interface MixedPaymentInput {
  allocations?: readonly StoredAllocation[];
  /** The amount before any surcharge. */
  baseTotal?: number;
  cardSurchargeEnabled?: boolean;
  cardSurchargePercent?: number;
}

export type MixedPayment = ReturnType<typeof computeMixedPaymentAllocation>;

/** What a sale costs when it is split among methods, and whether the split is complete. */
export function computeMixedPaymentAllocation({
  allocations = [],
  baseTotal: exactTotal = 0,
  cardSurchargeEnabled = false,
  cardSurchargePercent = 0,
}: MixedPaymentInput) {
  const baseTotal = toPayable(exactTotal);
  const cardPercent = cardSurchargeEnabled ? toAmount(cardSurchargePercent) : 0;
  const rows = toSplitPaymentDraftRows(allocations);
  const breakdown = rows.map(({ method, baseAmount: typed }): PaymentAllocation => {
    const baseAmount = toPayable(typed);
    const surchargePercent = method === "Tarjeta" ? cardPercent : 0;
    const surchargeAmount = roundMoney((surchargePercent / 100) * baseAmount);
    return { method, baseAmount, surchargePercent, surchargeAmount, amount: roundMoney(baseAmount + surchargeAmount) };
  });
  const allocatedBase = roundMoney(breakdown.reduce((sum, { baseAmount }) => sum + baseAmount, 0));
  const cardSurchargeAmount = roundMoney(breakdown.reduce((sum, { surchargeAmount }) => sum + surchargeAmount, 0));
  const remainingBase = roundMoney(baseTotal - allocatedBase);
  const validationMessage = findSplitProblem(breakdown, remainingBase);
  return {
    allocations: rows,
    breakdown,
    baseTotal,
    allocatedBase,
    remainingBase,
    cardSurchargeAmount,
    total: roundMoney(baseTotal + cardSurchargeAmount),
    isValid: baseTotal > 0 && !validationMessage,
    validationMessage,
  };
}

function findSplitProblem(breakdown: readonly PaymentAllocation[], remainingBase: number): string {
  if (breakdown.length < 2) return "Agrega al menos dos métodos de pago.";
  if (breakdown.some(({ baseAmount }) => !baseAmount)) return "Ingresa un valor mayor a cero para cada método.";
  if (remainingBase > 0) return `Falta asignar ${describeRest(remainingBase)}.`;
  return remainingBase < 0 ? `Los valores exceden el total por ${describeRest(-remainingBase)}.` : "";
}

/** Whole amounts stand there as plain numbers; "12.5" would be none in most shops. */
const describeRest = (amount: number) => (getMoneyDecimals() > 0 ? formatMoney(amount) : String(amount));

/** The rows that a person edits: one for each method, in the order given. */
export function toSplitPaymentDraftRows(allocations: unknown): (SplitPaymentRow & { method: SplitPaymentMethod })[] {
  return readAllocations(allocations).map(({ method, base }) => ({ method, baseAmount: base ? String(base) : "" }));
}

/** A stored breakdown, or that of a stored record, without what was never paid. */
export function normalizePaymentBreakdown(source: unknown): PaymentAllocation[] {
  const stored = Array.isArray(source) ? source : (source as { paymentBreakdown?: unknown } | null)?.paymentBreakdown;
  return readAllocations(stored)
    .map(({ method, base: baseAmount, row }) => {
      const surchargeAmount = toPayable(row.surchargeAmount);
      const amount = toPayable(row.amount) || roundMoney(baseAmount + surchargeAmount);
      const surchargePercent = toAmount(row.surchargePercent);
      return { method, baseAmount, surchargePercent, surchargeAmount, amount };
    })
    .filter(({ amount }) => amount > 0);
}

interface PaidRecord {
  paymentBreakdown?: unknown;
  paymentMethod?: unknown;
  total?: unknown;
}

/** How much of a sale was paid with one method. */
export function getPaymentMethodAmount(paid: PaidRecord | readonly PaymentAllocation[], methodName: string): number {
  const method = normalizeSplitPaymentMethod(methodName);
  const breakdown = normalizePaymentBreakdown(paid);
  if (!method) return 0;
  if (breakdown.length) return breakdown.find((allocation) => allocation.method === method)?.amount ?? 0;
  const { paymentMethod, total } = paid as PaidRecord;
  return normalizeSplitPaymentMethod(paymentMethod) === method ? toPayable(total) : 0;
}

function readAllocations(allocations: unknown) {
  const seen = new Set<SplitPaymentMethod>();
  return (asArray(allocations) as StoredAllocation[]).flatMap((row) => {
    const method = normalizeSplitPaymentMethod(row.method || row.paymentMethod || row.name);
    if (!method || seen.has(method)) return [];
    seen.add(method);
    const base = toPayable(row.baseAmount ?? toPayable(row.amount) - toPayable(row.surchargeAmount));
    return [{ method, base, row }];
  });
}

function normalizeSplitPaymentMethod(name: unknown): SplitPaymentMethod | undefined {
  const plain = removeAccents(toLowerText(name).trim());
  return splitPaymentMethods.find((method) => method.toLowerCase() === plain);
}

const toPayable = (value: unknown): number => parseAmount(typeof value === "number" ? toNumber(value) : value);
