import { MIXED_PAYMENT_METHOD } from "../../core/rules/methodNames";
import type { MixedPayment } from "../../sales/records/mixedPayment";
import type { PosStores } from "../sale/posSaleState";

/** Pays the sale in these shares, if they make up its total. */
export function saveMixedPayment({ sale, shell }: PosStores, split: MixedPayment): void {
  const { showNotification } = shell.getState().actions;
  if (!split.isValid) {
    showNotification(split.validationMessage || "Revisa la distribución del pago.", "error");
    return;
  }
  sale.setState({ paymentMethod: MIXED_PAYMENT_METHOD, paymentBreakdown: split.allocations, dialog: null });
  showNotification("Pago mixto configurado correctamente.");
}
