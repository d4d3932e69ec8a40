import { formatAmountInput, formatMoney, getMoneyDecimals } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { firstText, toValidDate } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { type FinancePeriodRange, isInFinancePeriod } from "../panel/periods";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";

/** One line in the history of an account. */
export interface WalletMovement {
  id: string;
  /** Names what it comes from, so that nothing counts twice and a person can leave it out. */
  sourceKey: string;
  sourceType: string;
  /** Money in, or money out. */
  direction: "credit" | "debit";
  /** Above 0. */
  amount: number;
  date: string;
  title: string;
  detail: string;
  walletId?: string;
  customerName?: string;
  orderNumber?: string;
  profileName?: string;
  sourceOrderId?: string;
  /** What of a sale's money is for bringing it to the buyer. */
  internalDeliveryAmount?: number;
  /** What of an order's shipping is settled by it: its guide is paid, or its courier has something to get. */
  settledShipping?: number;
  /** What the last closed year has left, below 0 where it was owed. It has never been earned in this one. */
  carriedOver?: number;
  record?: FinanceSale;
  finance?: FinanceRecord;
  /** Noted by a person, who can delete it; the others follow their sale or order. */
  persisted: boolean;
}

/** What an account has taken in and given out. */
export interface WalletLedger {
  balance: number;
  credits: number;
  debits: number;
  /** What of the orders' shipping is settled here. */
  settledShipping: number;
  /** What of the balance comes from the last closed year. */
  carriedOver: number;
  /** The newest first. They are made when somebody asks: a page shows balances, and few people open a history. */
  movements(): readonly WalletMovement[];
}

/** What a movement does to the balance. */
export type WalletChange = Pick<WalletMovement, "direction" | "amount" | "settledShipping" | "carriedOver">;

export function createWalletLedger(
  changes: readonly WalletChange[],
  listMovements: () => readonly WalletMovement[],
): WalletLedger {
  const sum = (read: (change: WalletChange) => number) =>
    withoutDust(changes.reduce((total, change) => total + read(change), 0));
  const sumWay = (wanted: WalletChange["direction"]) =>
    sum(({ direction, amount }) => (direction === wanted ? amount : 0));
  const [credits, debits] = [sumWay("credit"), sumWay("debit")];
  let movements: readonly WalletMovement[] | undefined;
  return {
    balance: withoutDust(credits - debits),
    credits,
    debits,
    settledShipping: sum(({ settledShipping = 0 }) => settledShipping),
    carriedOver: sum(({ carriedOver = 0 }) => carriedOver),
    movements() {
      movements ??= sortNewestFirst(listMovements());
      return movements;
    },
  };
}

/** Each date is read once: a comparison would read it again and again. */
function sortNewestFirst(movements: readonly WalletMovement[]): WalletMovement[] {
  return movements
    .map((movement) => ({ movement, time: toValidDate(movement.date).getTime() }))
    .sort((a, b) => b.time - a.time)
    .map(({ movement }) => movement);
}

/** What can't be read as a date counts as the beginning of 1970. */
export function filterWalletMovementsByPeriod(
  movements: readonly WalletMovement[],
  range: FinancePeriodRange,
): WalletMovement[] {
  return movements.filter(({ date }) => isInFinancePeriod(toValidDate(date), range));
}

/** Within a line of text. Whole amounts stand there as a field shows them. */
export const formatMoneyInText = (amount: number): string =>
  getMoneyDecimals() > 0 ? formatMoney(amount) : formatAmountInput(amount);

/** The first that is given, also as the cloud's own timestamp. What has no date is taken for new. */
export function readMovementDate(...dates: unknown[]): string {
  for (const date of dates) {
    const time = typeof date === "object" ? toTimestampMs(date) : undefined;
    const text = time === undefined ? typeof date !== "object" && firstText(date) : new Date(time).toISOString();
    if (text) return text;
  }
  return new Date().toISOString();
}
