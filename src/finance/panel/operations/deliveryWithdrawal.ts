import { parseAmount } from "../../../core/rules/money";
import { describeCourierPayment } from "../../wallets/withdrawalRecord";
import type { FinancePanel } from "../financePanel";
import { isMoreThanShown, stampFinanceRecord } from "./panelRecord";

/** Pays the store's own courier from one of its accounts, with what buyers paid for delivery. */
export async function withdrawDeliveryBalance(
  panel: FinancePanel,
  form: { amount: string; note: string; sourceWalletId: string; shiftId?: string },
): Promise<void> {
  const { actions, settings } = panel.shell;
  const amount = parseAmount(form.amount);
  if (amount <= 0) return actions.showNotification("Ingresa un valor de retiro válido.", "error");
  if (isMoreThanShown(amount, Math.max(0, panel.figures.deliveryWallet.balance))) {
    return actions.showNotification("El retiro supera el saldo de domicilios disponible.", "error");
  }
  const wallet = panel.figures.paymentWallets.find(({ id }) => id === form.sourceWalletId);
  if (!wallet) return actions.showNotification("Selecciona la cuenta de donde sale el dinero.", "error");
  try {
    await actions.onPersistFinance({
      ...stampFinanceRecord(settings),
      ...describeCourierPayment({ amount, reason: form.note, wallet, shiftId: form.shiftId }),
    });
    panel.show({ deliveryForm: null });
    actions.showNotification("Retiro de domicilios registrado.");
  } catch {
    actions.showNotification("No se pudo registrar el retiro de domicilios.", "error");
  }
}
