import { toLowerText, toText } from "../../core/rules/text";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { FinanceRecord } from "../records/financeRecord";

/** A wallet with what the store has set up for it. */
export interface PaymentAccount extends PaymentWallet {
  /** Of the record that set it up; empty where none has. */
  configFinanceId: string;
  /** What was in it before Quorvi knew it. */
  openingBalance: number;
  configurable: boolean;
  /** One of the three that every store has. */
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
  id: "cash",
  name: "Efectivo",
  method: "Efectivo",
  color: "#047857",
  iconLabel: "$",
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
  id: "card",
  name: "Tarjeta / pasarela",
  method: "Tarjeta",
  color: "#111827",
  iconLabel: "TC",
};
/** Every store has them, also one that never set up an account. */
export const SYSTEM_PAYMENT_WALLETS: readonly PaymentAccount[] = [cashWallet, transferWallet, cardWallet];

interface WalletChoice<Wallet> {
  wallets: readonly Wallet[];
  preferredWalletId?: string;
}

/** The account that transfers go to: the preferred one, as long as it exists. */
export function pickPaymentWallet<Wallet extends PaymentWallet>({
  wallets,
  preferredWalletId = "",
}: WalletChoice<Wallet>): Wallet | null {
  const accounts = wallets.filter(({ method }) => method === "Transferencia");
  const find = (wanted: string) => accounts.find(({ id }) => id === wanted);
  return find(preferredWalletId.trim()) ?? find(transferWallet.id) ?? accounts[0] ?? null;
}

/**
 * What a sale keeps of the account that it was paid to: accounts can be renamed or removed later. The logo itself stays with
 * the account: copied into every sale it would fill the device.
 */
export function toPaymentWalletSnapshot(wallet: PaymentWallet): PaymentWallet {
  const { id, name, method, color, iconLabel, imageUrl } = wallet;
  return { id, name, method, color, iconLabel, imageDataUrl: "", imageUrl };
}

/** Older records write the methods in many ways. */
export function normalizeWalletMethod(method: unknown): PaymentWallet["method"] {
  const text = toLowerText(method);
  if (text.includes("transfer")) return "Transferencia";
  if (text.includes("tarjeta")) return "Tarjeta";
  if (text.includes("efect")) return "Efectivo";
  return toText(method).trim() || "Transferencia";
}
