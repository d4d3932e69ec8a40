import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText, toLowerText, toValidDate } from "../../core/rules/text";
import { buildWalletIconLabel, matchBankPreset } from "./bankPresets";
import {
  DEFAULT_WALLET_COLOR,
  normalizeWalletMethod,
  type PaymentWallet,
  systemPaymentWallets,
} from "./paymentWallets";

type FinanceRecords = readonly object[];

const knownWallets = new WeakMap<FinanceRecords, readonly PaymentWallet[]>();

/** The store's three own wallets, then its accounts by name. A list of records is read once: it is replaced when it changes. */
export function listPaymentWallets(finances: FinanceRecords): readonly PaymentWallet[] {
  const wallets = knownWallets.get(finances) ?? readPaymentWallets(finances);
  knownWallets.set(finances, wallets);
  return wallets;
}

/** An account was set up again whenever it changed: the newest record of it counts. */
function readPaymentWallets(finances: FinanceRecords): PaymentWallet[] {
  const records = finances.map(toFields).filter(isWalletConfiguration);
  records.sort((a, b) => getConfiguredAt(a) - getConfiguredAt(b));
  const wallets = new Map<string, PaymentWallet>(systemPaymentWallets.map((wallet) => [wallet.id, wallet]));
  for (const record of records) {
    const wallet = buildConfiguredPaymentWallet(record);
    if (wallet) wallets.set(wallet.id, wallet);
  }
  const inOrder = [...wallets.values()];
  const accounts = inOrder.splice(systemPaymentWallets.length);
  return [...inOrder, ...accounts.sort((a, b) => a.name.localeCompare(b.name, "es-CO"))];
}

/** Money that was put into a wallet or taken out of it is recorded beside it, under another kind of movement. */
function isWalletConfiguration(record: Fields): boolean {
  const scope = toLowerText(firstText(record.financeScope, record.scope, record.type));
  const movement = toLowerText(firstText(record.paymentWalletMovementType, record.movementType));
  return scope === "payment_wallet" && (!movement || movement === "wallet_config");
}

function getConfiguredAt({ updatedAt, date, createdAt }: Fields): number {
  return toValidDate(updatedAt || date || createdAt).getTime();
}

/** An account as its record describes it; what that leaves out comes from the bank that it is named after. */
export function buildConfiguredPaymentWallet(record: Fields): PaymentWallet | undefined {
  const id = firstText(record.walletId, record.paymentWalletId, record.id).slice(0, 120);
  if (!id) return undefined;
  const name = firstText(record.walletName, record.name).slice(0, 80) || "Cuenta";
  const bank = matchBankPreset(name);
  const iconLabel = firstText(record.walletIconLabel, record.iconLabel).slice(0, 4).toUpperCase();
  return {
    id,
    name,
    method: normalizeWalletMethod(record.walletMethod || record.paymentMethod),
    color: firstText(record.walletColor, record.color).slice(0, 24) || bank?.color || DEFAULT_WALLET_COLOR,
    iconLabel: iconLabel || bank?.iconLabel || buildWalletIconLabel(name),
    imageDataUrl: firstText(record.walletImageDataUrl, record.imageDataUrl),
    imageUrl: firstText(record.walletImageUrl, record.imageUrl),
  };
}
