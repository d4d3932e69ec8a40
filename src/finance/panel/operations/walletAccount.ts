import { formatAmountInput, parseMoneyInput } from "../../../core/rules/money";
import type { PaymentWallet } from "../../../sales/records/paymentWallet";
import { type BankPreset, buildWalletIconLabel, matchBankPreset } from "../../wallets/bankPresets";
import { DEFAULT_WALLET_COLOR, type PaymentAccount, SYSTEM_PAYMENT_WALLETS } from "../../wallets/paymentWallets";
import { buildWalletAccountRecord, createWalletAccountId } from "../../wallets/walletAccountRecord";
import { readWalletLogo } from "../../wallets/walletLogo";
import type { FinancePanel } from "../financePanel";

/** An account while it is being set up. */
export interface WalletAccountForm
  extends Pick<PaymentAccount, "configFinanceId" | "finance">,
    Omit<PaymentWallet, "method"> {
  /** As it was typed. */
  openingBalance: string;
}

export function createWalletAccountForm(): WalletAccountForm {
  const id = createWalletAccountId();
  const look = { color: DEFAULT_WALLET_COLOR, iconLabel: "", imageDataUrl: "", imageUrl: "" };
  return { id, configFinanceId: id, name: "", ...look, openingBalance: "" };
}

export const editWalletAccount = (account: PaymentAccount): WalletAccountForm => ({
  ...account,
  openingBalance: account.openingBalance ? formatAmountInput(account.openingBalance) : "",
});

/** Applies a bank's look, in place of an uploaded picture. */
export const chooseBank = ({ name, color, iconLabel }: BankPreset): Partial<WalletAccountForm> => ({
  name,
  color,
  iconLabel,
  imageDataUrl: "",
  imageUrl: "",
});

/** Applies the look of the bank that the name mentions: "Nequi de Ana" gets Nequi's colour and letters. */
export function nameWalletAccount(name: string, countryCode: string): Partial<WalletAccountForm> {
  const bank = matchBankPreset(name, countryCode);
  return bank
    ? { name, color: bank.color, iconLabel: bank.iconLabel }
    : { name, iconLabel: buildWalletIconLabel(name) };
}

const LARGEST_IMAGE_BYTES = 250 * 1024;

/** Returns undefined, after telling the person, when the picture can't be used. */
export async function loadWalletImage(
  { shell }: FinancePanel,
  file: File,
): Promise<Partial<WalletAccountForm> | undefined> {
  const { showNotification } = shell.actions;
  if (file.size > LARGEST_IMAGE_BYTES) {
    showNotification("La imagen debe pesar máximo 250 KB para no cargar demasiado Finanzas.", "error");
    return undefined;
  }
  try {
    return { imageDataUrl: await readWalletLogo(file), imageUrl: "", iconLabel: "" };
  } catch {
    showNotification("No se pudo procesar la imagen", "error");
    return undefined;
  }
}

export async function saveWalletAccount({ shell, show }: FinancePanel, form: WalletAccountForm): Promise<void> {
  const { actions, settings } = shell;
  if (!form.name.trim()) return actions.showNotification("Ponle un nombre a la cuenta.", "error");
  const { activeStoreId: storeId, selectedProfile: profile } = settings;
  const openingBalance = parseMoneyInput(form.openingBalance);
  const account = { walletId: form.id, storeId, profile };
  // An account that each store has may be as Quorvi brought it.
  const untouched = SYSTEM_PAYMENT_WALLETS.find(({ id }) => id === form.id);
  const shown = form.finance ?? (untouched && buildWalletAccountRecord({ ...untouched, ...account }));
  try {
    await actions.onPersistFinance(
      {
        // Reuses the record that set the account up instead of adding one for each change. All stores of an owner share
        // one collection, so the id of an account that each store has needs the store's id in it.
        id: form.configFinanceId || `${form.id}-${storeId}`,
        ...buildWalletAccountRecord({ ...form, openingBalance, ...account }),
        createdAt: form.finance?.createdAt,
      },
      shown,
    );
    show({ walletAccount: null });
    actions.showNotification("Cuenta financiera guardada.");
  } catch {
    actions.showNotification("No se pudo guardar la cuenta financiera.", "error");
  }
}
