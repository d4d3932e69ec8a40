import type { Fields } from "../../core/rules/cloudValues";
import type { StoreRow } from "../../core/rules/storeRow";
import { asArray, toText } from "../../core/rules/text";
import { toTimestampMs } from "../../core/rules/timestamps";
import { readStored, readStoredJson, writeStored } from "../../core/runtime/deviceStorage";
import { matchBankPreset } from "../../finance/wallets/bankPresets";
import { listPaymentWallets } from "../../finance/wallets/configuredWallets";
import { toPaymentWalletSnapshot, transferWallet } from "../../finance/wallets/paymentWallets";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { PosShell } from "../sale/posShell";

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

type StoreMoney = Pick<PosShell["data"], "storeSales" | "storeFinances">;

/** The account with which the sale's transfer starts. The device remembers it from then on. */
export function startTransferAccount(storeId: string, money: StoreMoney): string {
  const remembered = readRememberedTransferAccount(storeId);
  if (remembered) return remembered;
  const walletId = findStoreTransferAccount(money);
  if (walletId) rememberTransferAccount(storeId, walletId);
  return walletId;
}

/**
 * The account for a device on which nobody has chosen one; empty for transfers in general. It goes on with that of the store's
 * last transfer: the owner has named it on another. If that went to transfers in general, the bank is taken that the owner has
 * created since.
 */
export function findStoreTransferAccount({ storeSales, storeFinances }: StoreMoney): string {
  const last = findLastTransfer(storeSales);
  const lastId = toText(last?.financeWalletId);
  const isNamed = lastId !== "" && lastId !== transferWallet.id;
  return isNamed ? lastId : findOnlyBank(storeFinances, getTime(last));
}

const knownTransfers = new WeakMap<readonly StoreRow[], { last?: StoreRow }>();

/** Reads the sales once for each list: pages ask whenever they are drawn. */
function findLastTransfer(sales: readonly StoreRow[]): StoreRow | undefined {
  const known = knownTransfers.get(sales);
  if (known) return known.last;
  let last: StoreRow | undefined;
  for (const sale of sales) {
    if (sale.paymentMethod === "Transferencia" && getTime(sale) >= getTime(last)) last = sale;
  }
  knownTransfers.set(sales, { last });
  return last;
}

/** The store's only bank, if it was created after that time; empty for none. Its other accounts may be a safe. */
function findOnlyBank(finances: readonly StoreRow[], afterMs: number): string {
  const banks = listPaymentWallets(finances).filter(
    ({ method, name }) => method === "Transferencia" && matchBankPreset(name, "CO"),
  );
  const [bank] = banks;
  return bank && banks.length === 1 && getTime(bank.finance) > afterMs ? bank.id : "";
}

const getTime = ({ createdAt, date }: Fields = {}) => toTimestampMs(createdAt || date) ?? 0;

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
