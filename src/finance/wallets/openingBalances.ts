import type { Fields } from "../../core/rules/cloudValues";
import { isWalletFinanceRecord } from "../../core/rules/financeMovements";
import { toAmount, withoutDust } from "../../core/rules/recordAmounts";
import type { FinanceRecord } from "../records/financeRecord";
import { isOfPaymentWallet } from "./financeMovements";

/** The two balances that somebody has to settle: what carriers hold of the store, and what it owes its couriers. */
export type UnsettledWallet = "cash_on_delivery_wallet" | "store_delivery_wallet";

const OPENING_BALANCE = "opening_balance";

/** What a closed year has left of a wallet, as the new year's first record of it. None where all was settled. */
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

export const isOpeningBalance = ({ movementType }: Fields): boolean => movementType === OPENING_BALANCE;

/** Whether a wallet's opening balance stands for the record from then on. */
export const isOfUnsettledWallet = (finance: Fields): boolean =>
  isWalletFinanceRecord(finance) && !isOfPaymentWallet(finance);

/** What such a record says of itself beyond what any movement does. */
export function describeOpeningBalance(finance: FinanceRecord) {
  if (!isOpeningBalance(finance)) return undefined;
  const amount = toAmount(finance.amount);
  return { title: "Saldo inicial", carriedOver: finance.direction === "credit" ? amount : -amount };
}
