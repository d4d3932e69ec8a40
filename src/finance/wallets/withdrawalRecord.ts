import type { BalanceAccount } from "../../core/rules/financeMovements";
import type { PaymentWallet } from "../../sales/records/paymentWallet";
import { toPaymentWalletSnapshot } from "./paymentWallets";

interface Withdrawal {
  /** What it lowers. */
  account: BalanceAccount;
  amount: number;
  reason: string;
  /** The account that the money leaves. */
  wallet: PaymentWallet | undefined;
  /** The turn whose drawer it leaves. */
  shiftId?: string;
}

/** The fields of a finance record for money that is taken out of the profit or the capital. */
export function describeWithdrawal({ account, amount, reason, wallet, shiftId }: Withdrawal) {
  return {
    type: account,
    withdrawalType: account,
    balanceType: account,
    direction: "debit",
    financeDirection: "outflow",
    amount,
    note: reason.trim() || "Sin motivo",
    ...(wallet && {
      targetPaymentWalletId: wallet.id,
      walletId: wallet.id,
      targetPaymentWalletSnapshot: toPaymentWalletSnapshot(wallet),
    }),
    ...(shiftId && { shiftId }),
  };
}

/** The fields of a finance record for what buyers have paid for delivery, once the store's couriers get it. */
export function describeCourierPayment({ amount, reason, wallet, shiftId }: Omit<Withdrawal, "account">) {
  return {
    type: "store_delivery_wallet",
    financeScope: "store_delivery_wallet",
    deliveryWalletMovementType: "delivery_withdrawal",
    movementType: "delivery_withdrawal",
    direction: "debit",
    financeDirection: "outflow",
    amount,
    note: reason.trim() || "Retiro de domicilios",
    ...(wallet && {
      walletId: wallet.id,
      paymentWalletId: wallet.id,
      targetPaymentWalletId: wallet.id,
      walletMethod: wallet.method,
      walletName: wallet.name,
      targetPaymentWalletSnapshot: toPaymentWalletSnapshot(wallet),
    }),
    ...(shiftId && { shiftId }),
  };
}
