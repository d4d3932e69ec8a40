import { formatMoney, parseAmount } from "../../../core/rules/money";
import type { WalletMovement } from "../../wallets/walletMovements";
import type { FinancePanel } from "../financePanel";
import { isMoreThanShown, stampFinanceRecord } from "./panelRecord";

const scope = { type: "cash_on_delivery_wallet", financeScope: "cash_on_delivery_wallet" };

/** Records that the carrier has handed money over to the store, into one of its accounts. */
export async function withdrawCashOnDeliveryBalance(
  panel: FinancePanel,
  form: { amount: string; note: string; arrivalWalletId: string; shiftId?: string },
): Promise<void> {
  const { actions, settings } = panel.shell;
  const amount = parseAmount(form.amount);
  if (amount <= 0) return actions.showNotification("Ingresa un valor de retiro válido.", "error");
  if (isMoreThanShown(amount, Math.max(0, panel.figures.cashOnDeliveryWallet.balance))) {
    return actions.showNotification("El retiro supera el saldo contra entrega disponible.", "error");
  }
  const wallet = panel.figures.paymentWallets.find(({ id }) => id === form.arrivalWalletId);
  if (!wallet) return actions.showNotification("Selecciona la cuenta a la que llega el dinero.", "error");
  try {
    await actions.onPersistFinance({
      ...stampFinanceRecord(settings),
      ...scope,
      cashOnDeliveryMovementType: "withdrawal",
      // `walletId` would take the money out of the account instead of bringing it in.
      arrivalWalletId: wallet.id,
      direction: "debit",
      financeDirection: "outflow",
      amount,
      note: form.note.trim() || "Retiro de saldo contra entrega",
      ...(form.shiftId && { shiftId: form.shiftId }),
    });
    panel.show({ cashOnDeliveryForm: null });
    actions.showNotification("Retiro contra entrega registrado.");
  } catch {
    actions.showNotification("No se pudo registrar el retiro contra entrega.", "error");
  }
}

/** Sets whether 99Envios deducts the price of prepaid guides from what it collects. */
export async function toggleCashOnDeliveryAutoDiscount({ shell }: FinancePanel, isEnabled: boolean): Promise<void> {
  const { onCashOnDeliveryAutoDiscountChange, showNotification } = shell.actions;
  try {
    await onCashOnDeliveryAutoDiscountChange(isEnabled);
    showNotification(
      isEnabled
        ? "Los envíos 99Envios no contra entrega se descontarán automáticamente."
        : "El descuento automático de envíos quedó desactivado.",
    );
  } catch {
    showNotification("No se pudo guardar la configuración contra entrega.", "error");
  }
}

/**
 * Deletes a movement that somebody entered. One that follows from an order is only excluded from the balance; the order
 * stays as it is. Returns true when the person was already told.
 */
async function deleteCashOnDeliveryMovement({ shell }: FinancePanel, movement: WalletMovement): Promise<boolean> {
  const { actions, settings } = shell;
  if (movement.persisted && movement.finance) {
    await actions.onDeleteFinanceWithdrawal(movement.finance);
    return true;
  }
  if (!movement.sourceKey) throw new Error("cash-on-delivery-source-required");
  await actions.onPersistFinance({
    ...stampFinanceRecord(settings),
    ...scope,
    cashOnDeliveryMovementType: "source_exclusion",
    excludedSourceKey: movement.sourceKey,
    sourceOrderId: movement.sourceOrderId ?? "",
    orderNumber: movement.orderNumber ?? "",
    amount: 0,
  });
  return false;
}

export function confirmDeleteCashOnDeliveryMovement(panel: FinancePanel, movement: WalletMovement): void {
  const { setConfirmDialog, showNotification } = panel.shell.actions;
  const title = movement.title.toLocaleLowerCase("es-CO") || "este movimiento";
  setConfirmDialog({
    title: "Borrar movimiento",
    msg: `Vas a borrar ${title} por ${formatMoney(movement.amount)}. El saldo se ajustará inmediatamente.`,
    confirmText: "Borrar",
    cancelText: "Cancelar",
    waitSeconds: 1,
    action: async () => {
      try {
        const isTold = await deleteCashOnDeliveryMovement(panel, movement);
        if (!isTold) showNotification("Movimiento contra entrega borrado.");
      } catch {
        showNotification("No se pudo borrar el movimiento.", "error");
      }
    },
  });
}
