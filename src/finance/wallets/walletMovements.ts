import { formatAmountInput, formatMoney, getMoneyDecimals } from "../../core/rules/money";
import { withoutDust } from "../../core/rules/recordAmounts";
import { firstText, toValidDate } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { type FinancePeriodRange, isInFinancePeriod } from "../panel/periods";
import type { FinanceRecord, FinanceSale } from "../records/financeRecord";

/** One line in the history of an account. */
export interface WalletMovement {
  id: string;
  /** Identifies the source of the movement, so that it never counts twice and a person can exclude it. */
  sourceKey: string;
  sourceType: string;
  /** "credit" brings money in, "debit" takes it out. */
  direction: "credit" | "debit";
  /** Always positive. */
  amount: number;
  date: string;
  title: string;
  detail: string;
  walletId?: string;
  customerName?: string;
  orderNumber?: string;
  profileName?: string;
  sourceOrderId?: string;
  /** The part of a sale's money that is meant for its delivery. */
  internalDeliveryAmount?: number;
  /**
   * The part of an order's shipping that the movement settles: its guide is paid for, or its courier has something to
   * receive.
   */
  settledShipping?: number;
  /** What was carried over from the last closed year, negative if it was owed. It isn't income of this year. */
  carriedOver?: number;
  record?: FinanceSale;
  finance?: FinanceRecord;
  /** True when a person entered it, who can also delete it. Other movements follow from their sale or order. */
  persisted: boolean;
}

/** What came into an account and what went out. */
export interface WalletLedger {
  balance: number;
  credits: number;
  debits: number;
  /** The part of the orders' shipping that this account has settled. */
  settledShipping: number;
  /** The part of the balance that comes from the last closed year. */
  carriedOver: number;
  /** Newest first. Only made on demand, since pages show balances and few people open a history. */
  movements(): readonly WalletMovement[];
}

/** What changes a balance. */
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

/** Parses each date once instead of at every comparison. */
function sortNewestFirst(movements: readonly WalletMovement[]): WalletMovement[] {
  return movements
    .map((movement) => ({ movement, time: toValidDate(movement.date).getTime() }))
    .sort((a, b) => b.time - a.time)
    .map(({ movement }) => movement);
}

/** A movement without a readable date counts as 1970. */
export function filterWalletMovementsByPeriod(
  movements: readonly WalletMovement[],
  range: FinancePeriodRange,
): WalletMovement[] {
  return movements.filter(({ date }) => isInFinancePeriod(toValidDate(date), range));
}

/** Formats money inside a line of text. Whole amounts have no decimals, as in a field. */
export const formatMoneyInText = (amount: number): string =>
  getMoneyDecimals() > 0 ? formatMoney(amount) : formatAmountInput(amount);

/** The first date that is given, also as a timestamp of the cloud. Without any, the record counts as new. */
export function readMovementDate(...dates: unknown[]): string {
  for (const date of dates) {
    const time = typeof date === "object" ? toTimestampMs(date) : undefined;
    const text = time === undefined ? typeof date !== "object" && firstText(date) : new Date(time).toISOString();
    if (text) return text;
  }
  return new Date().toISOString();
}
