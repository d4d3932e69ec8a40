import type { Fields } from "../../core/rules/cloudValues";
import { isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import type { FinanceRecord } from "../records/financeRecord";
import { isDeletedTurnMoney } from "../yearClose/turnSales";
import { isOfPaymentWallet } from "./financeMovements";

/**
 * The two balances that have to be settled with others: what carriers hold for the store, and what the store owes its
 * couriers.
 */
export type UnsettledWallet = "cash_on_delivery_wallet" | "store_delivery_wallet";

const OPENING_BALANCE = "opening_balance";

/** The record that carries a balance over from a closed year. Empty when the balance was settled. */
export function buildOpeningBalance(
  wallet: UnsettledWallet,
  balance: number,
  stamp: { storeId: string; date: string; profileId: string; profileName: string },
): FinanceRecord[] {
  const amount = withoutDust(Math.abs(balance));
  if (!amount) return [];
  return [
    {
      ...stamp,
      id: `${wallet}-${Date.parse(stamp.date)}`,
      type: wallet,
      financeScope: wallet,
      movementType: OPENING_BALANCE,
      direction: balance > 0 ? "credit" : "debit",
      amount,
      note: "Del año anterior",
      createdAt: stamp.date,
    },
  ];
}

interface OpenedAccount {
  openingBalance: number;
  /** The record with its settings. */
  finance?: FinanceRecord;
}

interface OpenedWallets {
  paymentWallets: readonly OpenedAccount[];
  cashOnDeliveryWallet?: { carriedOver: number };
  deliveryWallet?: { carriedOver: number };
  /** When the store's books were last closed. */
  closedAt: string;
}

/**
 * What accounts still begin with since before the books were closed. What was paid from it went with the closed year, so it
 * could be spent once more: it is no capital until the owner writes what the account has now.
 */
export function sumOutdatedOpenings(accounts: readonly OpenedAccount[], closedAt: string): number {
  const isOutdated = ({ finance }: OpenedAccount) => finance !== undefined && isDeletedTurnMoney({ closedAt }, finance);
  return sumOpenings(accounts.filter(isOutdated));
}

const sumOpenings = (accounts: readonly OpenedAccount[]) =>
  withoutDust(accounts.reduce((sum, { openingBalance }) => sum + openingBalance, 0));

/**
 * What the store had before it used Quorvi, or carried over from its last closed year. It is part of the capital: no sale
 * has earned it, and the owner can spend it.
 */
export function sumOpeningBalances(wallets: OpenedWallets): number {
  const { paymentWallets, cashOnDeliveryWallet, deliveryWallet, closedAt } = wallets;
  const inAccounts = sumOpenings(paymentWallets) - sumOutdatedOpenings(paymentWallets, closedAt);
  return withoutDust(inAccounts + (cashOnDeliveryWallet?.carriedOver ?? 0) - (deliveryWallet?.carriedOver ?? 0));
}

export const isOpeningBalance = ({ movementType }: Fields): boolean => movementType === OPENING_BALANCE;

/** True for records that the opening balance replaces when the year is closed. */
export const isOfUnsettledWallet = (finance: Fields): boolean =>
  isWalletFinanceRecord(finance) && !isOfPaymentWallet(finance);

/** The fields that only an opening balance has. */
export function describeOpeningBalance(finance: FinanceRecord) {
  if (!isOpeningBalance(finance)) return undefined;
  const amount = toAmount(finance.amount);
  return { title: "Saldo inicial", carriedOver: finance.direction === "credit" ? amount : -amount };
}
