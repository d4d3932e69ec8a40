import type { PaymentWallet } from "../../sales/records/paymentWallet";

export interface ManualMovement {
  direction: "credit" | "debit";
  amount: number;
  note: string;
}

/** The fields of a finance record for a deposit or withdrawal by hand. */
export function describeManualMovement(wallet: PaymentWallet, { direction, amount, note }: ManualMovement) {
  const movement = direction === "debit" ? "wallet_withdrawal" : "wallet_deposit";
  return {
    type: "payment_wallet",
    financeScope: "payment_wallet",
    paymentWalletMovementType: movement,
    movementType: movement,
    walletId: wallet.id,
    walletMethod: wallet.method,
    walletName: wallet.name,
    walletColor: wallet.color,
    direction,
    financeDirection: direction === "debit" ? "outflow" : "income",
    amount,
    note: note.trim() || (direction === "debit" ? "Retiro manual" : "Ingreso manual"),
  };
}
