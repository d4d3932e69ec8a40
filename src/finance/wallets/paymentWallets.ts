import { CARD_ACCOUNT_ID, CASH_ACCOUNT_ID } from "../../core/rules/orderState";
import { toLowerText, toText } from "../../core/rules/text";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { FinanceRecord } from "../records/financeRecord";

/** An account with the store's settings for it. */
export interface PaymentAccount extends PaymentWallet {
  /** The id of the record that holds these settings; empty when there is none. */
  configFinanceId: string;
  /** What was in the account before the store used Quorvi. */
  openingBalance: number;
  configurable: boolean;
  /** True for the three accounts that every store has. */
  system: boolean;
  updatedAt: string;
  finance?: FinanceRecord;
}

export const DEFAULT_WALLET_COLOR = "#1d4ed8";

const untouched = {
  imageDataUrl: "",
  imageUrl: "",
  configFinanceId: "",
  openingBalance: 0,
  configurable: false,
  system: true,
  updatedAt: "",
};
export const cashWallet: PaymentAccount = {
  ...untouched,
  id: CASH_ACCOUNT_ID,
  name: "Efectivo",
  method: "Efectivo",
  color: "#047857",
  iconLabel: "$",
  configurable: true,
};
export const transferWallet: PaymentAccount = {
  ...untouched,
  id: "transfer_general",
  name: "Transferencia general",
  method: "Transferencia",
  color: DEFAULT_WALLET_COLOR,
  iconLabel: "TR",
  configurable: true,
};
export const cardWallet: PaymentAccount = {
  ...untouched,
  id: CARD_ACCOUNT_ID,
  name: "Tarjeta / pasarela",
  method: "Tarjeta",
  color: "#111827",
  iconLabel: "TC",
};
/** Every store has these accounts, even if it never set one up. */
export const SYSTEM_PAYMENT_WALLETS: readonly PaymentAccount[] = [cashWallet, transferWallet, cardWallet];

interface WalletChoice<Wallet> {
  wallets: readonly Wallet[];
  preferredWalletId?: string;
}

/** Chooses the account for transfers: the preferred one, as long as it exists. */
export function pickPaymentWallet<Wallet extends PaymentWallet>({
  wallets,
  preferredWalletId = "",
}: WalletChoice<Wallet>): Wallet | null {
  const accounts = wallets.filter(({ method }) => method === "Transferencia");
  const find = (wanted: string) => accounts.find(({ id }) => id === wanted);
  return find(preferredWalletId.trim()) ?? find(transferWallet.id) ?? accounts[0] ?? null;
}

/** The id of the account out of which money is taken unless somebody chooses another: cash, or where most is if there is none. */
export function pickSourceWallet(wallets: readonly { id: string; balance: number }[]): string {
  const holding = wallets.filter(({ balance }) => balance > 0).sort((one, other) => other.balance - one.balance);
  return holding.some(({ id }) => id === cashWallet.id) ? cashWallet.id : (holding[0]?.id ?? cashWallet.id);
}

/**
 * The copy of an account that a sale keeps, since accounts can be renamed or deleted later. Leaves out the logo, which
 * would fill the device if every sale had one.
 */
export function toPaymentWalletSnapshot(wallet: PaymentWallet): PaymentWallet {
  const { id, name, method, color, iconLabel, imageUrl } = wallet;
  return { id, name, method, color, iconLabel, imageDataUrl: "", imageUrl };
}

/** Reads the many spellings in older records. */
export function normalizeWalletMethod(method: unknown): PaymentWallet["method"] {
  const text = toLowerText(method);
  if (text.includes("transfer")) return "Transferencia";
  if (text.includes("tarjeta")) return "Tarjeta";
  if (text.includes("efect")) return "Efectivo";
  return toText(method).trim() || "Transferencia";
}
