import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { readStored, readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { toPaymentWalletSnapshot } from "../../finance/wallets/paymentWallets";
import type { PaymentWallet } from "../../sales/records/paymentWallet";

/** The account with which the next transfer starts: the last one used on this device, or always the same. */
export type TransferAccountMode = "last" | "default";

type Remembered = "mode" | "accounts" | TransferAccountMode;
const getKey = (storeId: string, what: Remembered) => `quorvi-pos-transfer-wallet:${storeId || "store"}:${what}`;

export function readTransferAccountMode(storeId: string): TransferAccountMode {
  return readStored(getKey(storeId, "mode")) === "default" ? "default" : "last";
}

/** The id of the fixed account; empty until somebody has chosen one. */
export function readDefaultTransferAccount(storeId: string): string {
  return readStored(getKey(storeId, "default")) ?? "";
}

/** The id of the last account; empty on a device that never took a transfer. */
export function readRememberedTransferAccount(storeId: string): string {
  return readStored(getKey(storeId, readTransferAccountMode(storeId))) ?? "";
}

/**
 * The account with which a transfer starts. A device on which nobody has chosen one goes on with that of the store's last
 * transfer: the owner has named it on another.
 */
export function startTransferAccount(storeId: string, storeSales: readonly StoreRow[]): string {
  const remembered = readRememberedTransferAccount(storeId);
  if (remembered) return remembered;
  const transfers = storeSales.filter(({ paymentMethod }) => paymentMethod === "Transferencia");
  const getTime = ({ createdAt, date }: StoreRow) => toTimestampMs(createdAt || date) ?? 0;
  const last = transfers.toSorted((one, other) => getTime(one) - getTime(other)).at(-1);
  const walletId = toText(last?.financeWalletId);
  if (walletId) rememberTransferAccount(storeId, walletId);
  return walletId;
}

export function rememberTransferAccount(storeId: string, walletId: string): void {
  writeStored(getKey(storeId, "last"), walletId);
  if (readTransferAccountMode(storeId) === "default") writeStored(getKey(storeId, "default"), walletId);
}

/** Changes the way of choosing, starting with the present account. */
export function changeTransferAccountMode(storeId: string, mode: TransferAccountMode, walletId: string): void {
  writeStored(getKey(storeId, "mode"), mode);
  rememberTransferAccount(storeId, walletId);
}

/** The store's own accounts for transfers, as they were when the device last had its finances before it. */
export const readKeptTransferAccounts = (storeId: string) =>
  asArray(readStoredJson(getKey(storeId, "accounts"))) as PaymentWallet[];

export function keepTransferAccounts(storeId: string, accounts: readonly PaymentWallet[]): void {
  const kept = JSON.stringify(accounts.map(toPaymentWalletSnapshot));
  if (kept !== readStored(getKey(storeId, "accounts"))) writeStored(getKey(storeId, "accounts"), kept);
}
