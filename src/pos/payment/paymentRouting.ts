import {
  CASH_ON_DELIVERY_METHOD,
  MIXED_PAYMENT_METHOD,
  type SplitPaymentMethod,
  splitPaymentMethods,
} from "../../core/rules/methodNames";
import { listPaymentWallets } from "../../finance/wallets/configuredWallets";
import {
  cardWallet,
  cashWallet,
  pickPaymentWallet,
  toPaymentWalletSnapshot,
  transferWallet,
} from "../../finance/wallets/paymentWallets";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import type { PaymentRouting } from "../../sales/records/saleRecords";
import type { PosSaleState } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import {
  findStoreTransferAccount,
  readKeptTransferAccounts,
  readRememberedTransferAccount,
} from "./transferAccountMemory";

type PaidSale = Pick<PosSaleState, "paymentMethod" | "paymentBreakdown" | "financeWalletId" | "downPaymentMethod">;

/**
 * The account that receives the payment, or the advance where a carrier collects the rest. Undefined for what is paid later,
 * and for a mixed payment without a transfer.
 */
export function getPaymentRouting(sale: PaidSale, shell: PosShell): PaymentRouting | undefined {
  const wallet = findWallet(sale, shell);
  return wallet && routePaymentTo(wallet);
}

export function routePaymentTo(wallet: PaymentWallet): PaymentRouting {
  const { id: financeWalletId, name: financeWalletName, method: paymentMethod } = wallet;
  return {
    financeWalletId,
    paymentWalletId: financeWalletId,
    financeWalletName,
    financeWalletSnapshot: toPaymentWalletSnapshot(wallet),
    paymentRouting: { financeWalletId, financeWalletName, paymentMethod },
  };
}

type AccountFinder = (sale: PaidSale, shell: PosShell) => PaymentWallet;

/** The account of each method by which money arrives with the sale. */
const accountFinders: Record<SplitPaymentMethod, AccountFinder> = {
  Efectivo: () => cashWallet,
  Tarjeta: () => cardWallet,
  Transferencia: ({ financeWalletId }, { data, settings }) =>
    getTransferAccount(data, financeWalletId, settings.activeStoreId),
};

function findWallet(sale: PaidSale, shell: PosShell): PaymentWallet | undefined {
  const { paymentBreakdown } = sale;
  const paymentMethod = sale.paymentMethod === CASH_ON_DELIVERY_METHOD ? sale.downPaymentMethod : sale.paymentMethod;
  const isMixed = paymentMethod === MIXED_PAYMENT_METHOD;
  const hasTransfer = isMixed && paymentBreakdown.some(({ method }) => method === "Transferencia");
  const method = hasTransfer ? "Transferencia" : splitPaymentMethods.find((name) => name === paymentMethod);
  return method && accountFinders[method](sale, shell);
}

type Finances = Pick<PosShell["data"], "storeFinances" | "areFinancesKnown">;

/**
 * The chosen account, or transfers in general where it no longer exists. Where nobody chose one, it is the one that the
 * device remembers.
 */
export function getTransferAccount(finances: Finances, financeWalletId: string, storeId: string): PaymentWallet {
  const preferredWalletId = financeWalletId || readRememberedTransferAccount(storeId);
  return pickPaymentWallet({ wallets: listTransferAccounts(finances, storeId), preferredWalletId }) ?? transferWallet;
}

/** For payments that ask for no account: the one with which a sale's transfer would start. */
export function getUsualTransferAccount(
  data: Finances & Pick<PosShell["data"], "storeSales">,
  storeId: string,
): PaymentWallet {
  const walletId = readRememberedTransferAccount(storeId) || findStoreTransferAccount(data);
  return getTransferAccount(data, walletId, storeId);
}

/** A large store's finances are read seconds after the first sale can be made: until then those count that the device has kept. */
export function listTransferAccounts({ storeFinances, areFinancesKnown }: Finances, storeId: string): PaymentWallet[] {
  const accounts: PaymentWallet[] = listPaymentWallets(storeFinances).filter(
    ({ method }) => method === "Transferencia",
  );
  if (areFinancesKnown) return accounts;
  const kept = readKeptTransferAccounts(storeId);
  return [...accounts, ...kept.filter(({ id }) => !accounts.some((account) => account.id === id))];
}

/** Where an advance can go whose rest is paid at the door: that method names no account. */
export const listAdvanceAccounts = (finances: Finances, storeId: string): PaymentWallet[] => [
  cashWallet,
  ...listTransferAccounts(finances, storeId),
  cardWallet,
];
