import { isVoid } from "../../core/rules/orderState";
import { countSameEnds } from "../../core/rules/sameEnds";
import { getPaymentMethodAmount } from "../../sales/records/mixedPayment";

interface Turn {
  id: string;
  baseAmount?: unknown;
}

interface Sale {
  id: string;
  shiftId?: unknown;
  status?: unknown;
  total?: unknown;
  paymentMethod?: unknown;
  paymentBreakdown?: unknown;
}

interface TurnCash {
  cashSales: number;
  /** Cards, transfers and whatever else isn't in the drawer. */
  otherSales: number;
  /** What the drawer should hold. */
  expectedCash: number;
}

/** What a turn's sales brought in. The money of a voided one went back. */
export function getTurnCash({ id, baseAmount }: Turn, sales: readonly Sale[]): TurnCash {
  const { cash, total } = sumTurnSales(id, sales);
  return { cashSales: cash, otherSales: Math.max(0, total - cash), expectedCash: (Number(baseAmount) || 0) + cash };
}

interface Income {
  cash: number;
  total: number;
}

const knownIncomes = new Map<string, { sales: WeakRef<readonly Sale[]>; income: Income }>();

/**
 * A store has ten thousands of sales, and the amount is on the screen all day: each sale adds itself to what was known
 * before it. Only where the two lists differ are they looked at.
 */
function sumTurnSales(turnId: string, sales: readonly Sale[]): Income {
  const known = knownIncomes.get(turnId);
  const before = known?.sales.deref();
  if (known && before === sales) return known.income;
  const income = known && before ? continueIncome(turnId, known.income, before, sales) : sumIncome(turnId, sales);
  knownIncomes.set(turnId, { sales: new WeakRef(sales), income });
  return income;
}

function continueIncome(turnId: string, income: Income, before: readonly Sale[], sales: readonly Sale[]): Income {
  const [start, end] = countSameEnds(before, sales);
  const gone = sumIncome(turnId, before.slice(start, before.length - end));
  const added = sumIncome(turnId, sales.slice(start, sales.length - end));
  return { cash: income.cash - gone.cash + added.cash, total: income.total - gone.total + added.total };
}

function sumIncome(turnId: string, sales: readonly Sale[]): Income {
  const income = { cash: 0, total: 0 };
  for (const sale of sales) {
    if (sale.shiftId !== turnId || isVoid(sale)) continue;
    income.cash += getPaymentMethodAmount(sale, "Efectivo");
    income.total += Number(sale.total) || 0;
  }
  return income;
}
