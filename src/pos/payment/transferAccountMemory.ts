import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** The account with which the next transfer starts: the last one used on this device, or always the same. */
export type TransferAccountMode = "last" | "default";

type Remembered = "mode" | TransferAccountMode;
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

export function rememberTransferAccount(storeId: string, walletId: string): void {
  writeStored(getKey(storeId, "last"), walletId);
  if (readTransferAccountMode(storeId) === "default") writeStored(getKey(storeId, "default"), walletId);
}

/** Changes the way of choosing, starting with the present account. */
export function changeTransferAccountMode(storeId: string, mode: TransferAccountMode, walletId: string): void {
  writeStored(getKey(storeId, "mode"), mode);
  rememberTransferAccount(storeId, walletId);
}
