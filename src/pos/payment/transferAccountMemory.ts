import { readStored, writeStored } from "../../core/runtime/deviceStorage";

/** Which account the next transfer starts with: the one used last on this device, or always the same. */
export type TransferAccountMode = "last" | "default";

type Remembered = "mode" | TransferAccountMode;
const getKey = (storeId: string, what: Remembered) => `quorvi-pos-transfer-wallet:${storeId || "store"}:${what}`;

export function readTransferAccountMode(storeId: string): TransferAccountMode {
  return readStored(getKey(storeId, "mode")) === "default" ? "default" : "last";
}

/** Its id; empty while nobody chose one. */
export function readDefaultTransferAccount(storeId: string): string {
  return readStored(getKey(storeId, "default")) ?? "";
}

/** Its id; empty on a device that never took a transfer. */
export function readRememberedTransferAccount(storeId: string): string {
  return readStored(getKey(storeId, readTransferAccountMode(storeId))) ?? "";
}

export function rememberTransferAccount(storeId: string, walletId: string): void {
  writeStored(getKey(storeId, "last"), walletId);
  if (readTransferAccountMode(storeId) === "default") writeStored(getKey(storeId, "default"), walletId);
}

/** From now on, starting with the account in use. */
export function changeTransferAccountMode(storeId: string, mode: TransferAccountMode, walletId: string): void {
  writeStored(getKey(storeId, "mode"), mode);
  rememberTransferAccount(storeId, walletId);
}
