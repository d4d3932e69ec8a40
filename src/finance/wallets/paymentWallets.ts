import { toLowerText, toText } from "../../core/rules/text";

/** A place where payments arrive: the cash box, the card terminal, or a bank account of the store. */
export interface PaymentWallet {
  id: string;
  name: string;
  method: "Efectivo" | "Transferencia" | "Tarjeta" | (string & {});
  color: string;
  iconLabel: string;
  imageDataUrl: string;
  imageUrl: string;
}

export const DEFAULT_WALLET_COLOR = "#1d4ed8";

const noImage = { imageDataUrl: "", imageUrl: "" };
export const cashWallet: PaymentWallet = {
  id: "cash",
  name: "Efectivo",
  method: "Efectivo",
  color: "#047857",
  iconLabel: "$",
  ...noImage,
};
export const transferWallet: PaymentWallet = {
  id: "transfer_general",
  name: "Transferencia general",
  method: "Transferencia",
  color: DEFAULT_WALLET_COLOR,
  iconLabel: "TR",
  ...noImage,
};
export const cardWallet: PaymentWallet = {
  id: "card",
  name: "Tarjeta / pasarela",
  method: "Tarjeta",
  color: "#111827",
  iconLabel: "TC",
  ...noImage,
};
/** Every store has them, also one that never set up an account. */
export const systemPaymentWallets: readonly PaymentWallet[] = [cashWallet, transferWallet, cardWallet];

/** The account that transfers go to: the preferred one, as long as it exists. */
export function pickPaymentWallet(
  wallets: readonly PaymentWallet[],
  preferredWalletId: string,
): PaymentWallet | undefined {
  const accounts = wallets.filter(({ method }) => method === "Transferencia");
  const find = (wanted: string) => accounts.find(({ id }) => id === wanted);
  return find(preferredWalletId.trim()) ?? find(transferWallet.id) ?? accounts[0];
}

/** What a sale keeps of the account that it was paid to: accounts can be renamed or removed later. */
export function toPaymentWalletSnapshot(wallet: PaymentWallet): PaymentWallet {
  const { id, name, method, color, iconLabel, imageDataUrl, imageUrl } = wallet;
  return { id, name, method, color, iconLabel, imageDataUrl, imageUrl };
}

/** Older records write the methods in many ways. */
export function normalizeWalletMethod(method: unknown): PaymentWallet["method"] {
  const text = toLowerText(method);
  if (text.includes("transfer")) return "Transferencia";
  if (text.includes("tarjeta")) return "Tarjeta";
  if (text.includes("efect")) return "Efectivo";
  return toText(method).trim() || "Transferencia";
}
