import type { Fields } from "../../core/rules/cloudValues";
import { roundAmount } from "../../core/rules/recordAmounts";
import { cutText, firstText, toLowerText, toValidDate } from "../../core/rules/text";
import type { FinanceRecord } from "../records/financeRecord";
import { buildWalletIconLabel, matchBankPreset } from "./bankPresets";
import {
  cashWallet,
  DEFAULT_WALLET_COLOR,
  normalizeWalletMethod,
  type PaymentAccount,
  SYSTEM_PAYMENT_WALLETS,
} from "./paymentWallets";

type FinanceRecords = readonly FinanceRecord[];

const knownWallets = new WeakMap<FinanceRecords, { countryCode: string; wallets: readonly PaymentAccount[] }>();

/**
 * The three accounts that every store has, followed by its own ones by name. The result is remembered for each list,
 * since a changed list is a new one.
 */
export function listPaymentWallets(finances: FinanceRecords, countryCode = "CO"): readonly PaymentAccount[] {
  const known = knownWallets.get(finances);
  if (known?.countryCode === countryCode) return known.wallets;
  const wallets = readPaymentWallets(finances, countryCode);
  knownWallets.set(finances, { countryCode, wallets });
  return wallets;
}

/** Each change of an account added another record, so the newest one counts. */
function readPaymentWallets(finances: FinanceRecords, countryCode: string): PaymentAccount[] {
  const configured = finances
    .map((record) => buildConfiguredPaymentWallet(record, countryCode))
    .filter((wallet) => wallet !== null)
    .sort((a, b) => getConfiguredAt(a) - getConfiguredAt(b));
  const wallets = new Map([...SYSTEM_PAYMENT_WALLETS, ...configured].map((wallet) => [wallet.id, wallet]));
  const inOrder = [...wallets.values()];
  const accounts = inOrder.splice(SYSTEM_PAYMENT_WALLETS.length);
  return [...inOrder, ...accounts.sort((a, b) => a.name.localeCompare(b.name, "es-CO"))];
}

const getConfiguredAt = ({ updatedAt }: PaymentAccount) => toValidDate(updatedAt).getTime();

/** Deposits and withdrawals lie in the same collection and are told apart by their type. */
export function isWalletConfiguration(record: Fields): boolean {
  const scope = toLowerText(firstText(record.financeScope, record.scope, record.type));
  const movement = toLowerText(firstText(record.paymentWalletMovementType, record.movementType));
  return scope === "payment_wallet" && (!movement || movement === "wallet_config");
}

/** Reads an account from its record. What is missing there comes from the bank that its name mentions. */
function buildConfiguredPaymentWallet(record: FinanceRecord, countryCode: string): PaymentAccount | null {
  const id = firstText(record.walletId, record.paymentWalletId, record.id).slice(0, 120);
  if (!id || !isWalletConfiguration(record)) return null;
  const name = firstText(record.walletName, record.name).slice(0, 80) || "Cuenta";
  const bank = matchBankPreset(name, countryCode);
  const iconLabel = cutText(firstText(record.walletIconLabel, record.iconLabel), 4).toUpperCase();
  const settings = {
    openingBalance: roundAmount(record.openingBalance || record.initialBalance),
    updatedAt: firstText(record.updatedAt, record.date, record.createdAt),
    configFinanceId: firstText(record.id) || id,
    finance: record,
  };
  // Cash looks the same in every store.
  if (id === cashWallet.id) return { ...cashWallet, ...settings };
  return {
    ...settings,
    id,
    name,
    method: normalizeWalletMethod(record.walletMethod || record.paymentMethod),
    color: firstText(record.walletColor, record.color).slice(0, 24) || bank?.color || DEFAULT_WALLET_COLOR,
    iconLabel: iconLabel || bank?.iconLabel || buildWalletIconLabel(name),
    imageDataUrl: firstText(record.walletImageDataUrl, record.imageDataUrl),
    imageUrl: firstText(record.walletImageUrl, record.imageUrl),
    configurable: true,
    system: false,
  };
}
