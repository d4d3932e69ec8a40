import { setDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { parseMoneyInput } from "../../core/rules/money";
import { buildWalletAccountRecord } from "../../finance/wallets/walletAccountRecord";
import type { PosStores } from "../sale/posSaleState";
import { rememberTransferAccount } from "./transferAccountMemory";

/** An account as it is typed. */
export interface TransferAccountForm {
  name: string;
  color: string;
  iconLabel: string;
  openingBalance: string;
}

/**
 * Sets up an account, straight in the cloud, and chooses it for the sale. Tried again with the same id it is still one
 * account, also when the first try arrived after all. Tells whether it is there.
 */
export async function createPosTransferAccount(
  { sale, shell }: PosStores,
  id: string,
  form: TransferAccountForm,
): Promise<boolean> {
  const { settings, actions } = shell.getState();
  if (!form.name.trim()) {
    actions.showNotification("Ponle un nombre a la cuenta.", "error");
    return false;
  }
  const { activeStoreId: storeId, selectedProfile: profile } = settings;
  const openingBalance = parseMoneyInput(form.openingBalance);
  const record = buildWalletAccountRecord({ ...form, openingBalance, walletId: id, storeId, profile });
  const account = sanitizeForCloudWrite({ id, ...record, createdAt: record.date });
  try {
    const { id: _, ...record } = account;
    await awaitCloudWrite(() => setDoc(accountDoc("finances", id), record, { merge: true }));
  } catch {
    actions.showNotification("No se pudo crear la cuenta de transferencia.", "error");
    return false;
  }
  // Otherwise the store's other devices would have no account for this sale's money.
  actions.onCloudRecordsWritten("finances", [account]);
  sale.setState({ financeWalletId: id });
  rememberTransferAccount(settings.activeStoreId, id);
  actions.showNotification("Cuenta de transferencia creada.");
  return true;
}
