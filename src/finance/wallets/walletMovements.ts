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
  /** The newest first. */
  movements: readonly WalletMovement[];
}
