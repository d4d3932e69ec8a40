import { setDoc } from "firebase/firestore";
import { accountDoc } from "../../core/backend/accountPaths";
import { awaitCloudWrite } from "../../core/backend/awaitedWrites";
import { sanitizeForCloudWrite } from "../../core/rules/cloudValues";
import { normalizeHexColor } from "../../core/rules/colours";
import { parseMoneyInput } from "../../core/rules/money";
import { DEFAULT_WALLET_COLOR } from "../../finance/wallets/paymentWallets";
import { cacheStoreScopedRecord } from "../../local-first/recordCache";
import type { PosStores } from "../sale/posSaleState";
import type { PosSettings } from "../sale/posShell";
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
  const account = sanitizeForCloudWrite({ id, ...buildAccountRecord(id, form, settings) });
  try {
    const { id: _, ...record } = account;
    await awaitCloudWrite(() => setDoc(accountDoc("finances", id), record, { merge: true }));
  } catch {
    actions.showNotification("No se pudo crear la cuenta de transferencia.", "error");
    return false;
  }
  // Without it the next start would lack the account until the cloud is read again.
  void cacheStoreScopedRecord("finances", settings.activeStoreId, account).catch(() => {});
  actions.onLocalFinanceCreated(account);
  sale.setState({ financeWalletId: id });
  rememberTransferAccount(settings.activeStoreId, id);
  actions.showNotification("Cuenta de transferencia creada.");
  return true;
}

function buildAccountRecord(
  walletId: string,
  { name, color, iconLabel, openingBalance }: TransferAccountForm,
  { activeStoreId, selectedProfile }: PosSettings,
) {
  const now = new Date().toISOString();
  return {
    storeId: activeStoreId,
    type: "payment_wallet",
    financeScope: "payment_wallet",
    paymentWalletMovementType: "wallet_config",
    movementType: "wallet_config",
    walletId,
    walletMethod: "Transferencia",
    walletName: name.trim().slice(0, 80),
    walletColor: normalizeHexColor(color) || DEFAULT_WALLET_COLOR,
    walletIconLabel: iconLabel.trim().slice(0, 4).toUpperCase(),
    openingBalance: Math.max(0, Math.round(parseMoneyInput(openingBalance))),
    amount: 0,
    date: now,
    createdAt: now,
    updatedAt: now,
    profileId: selectedProfile?.id ?? "admin",
    profileName: selectedProfile?.name ?? "Admin",
  };
}
