import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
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
import { readRememberedTransferAccount } from "./transferAccountMemory";

type PaidSale = Pick<PosSaleState, "paymentMethod" | "paymentBreakdown" | "financeWalletId">;

/**
 * The account that receives the payment. Undefined for what is paid later, and for a mixed payment without a transfer.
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

function findWallet(sale: PaidSale, { data, settings }: PosShell): PaymentWallet | undefined {
  const { paymentMethod, paymentBreakdown, financeWalletId } = sale;
  if (paymentMethod === "Efectivo") return cashWallet;
  if (paymentMethod === "Tarjeta") return cardWallet;
  const isTransferred =
    paymentMethod === "Transferencia" ||
    (paymentMethod === MIXED_PAYMENT_METHOD && paymentBreakdown.some(({ method }) => method === "Transferencia"));
  return isTransferred ? getTransferAccount(data.storeFinances, financeWalletId, settings.activeStoreId) : undefined;
}

/**
 * The chosen account, or transfers in general where it no longer exists. Where nobody chose one, it is the one that the
 * device remembers.
 */
export function getTransferAccount(
  finances: PosShell["data"]["storeFinances"],
  financeWalletId: string,
  storeId: string,
): PaymentWallet {
  const wantedId = financeWalletId || readRememberedTransferAccount(storeId);
  return pickPaymentWallet({ wallets: listPaymentWallets(finances), preferredWalletId: wantedId }) ?? transferWallet;
}
