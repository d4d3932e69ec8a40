import { CASH_ON_DELIVERY_METHOD, MIXED_PAYMENT_METHOD, STORE_CREDIT_METHOD } from "../../core/rules/methodNames";
import { DROP_DOWN_PAYMENT, findLendingProblem, getCollectionWarning } from "../commit/saleChecks";
import { getDebtor } from "../credit/creditSetup";
import { isEditingStoreCredit } from "../sale/editedTransaction";
import type { PosSaleState, PosStores } from "../sale/posSaleState";
import type { PosShell } from "../sale/posShell";
import { goesOnWithoutSurcharge } from "./cardSurchargeQuestion";
import { isCardSurchargeConfigured } from "./paymentMethods";
import { startTransferAccount } from "./transferAccountMemory";

/** Takes the method, asks for what it needs to know, or says why it can't be used for this sale. */
export function selectPosPaymentMethod({ sale, shell }: PosStores, paymentMethod: string): void {
  const state = sale.getState();
  const { actions } = shell.getState();
  const refuse = (reason: string) => actions.showNotification(reason, "error");

  if (isEditingStoreCredit(state) && paymentMethod !== STORE_CREDIT_METHOD) {
    refuse("El pedido debe conservar el método Fiado para proteger sus abonos y saldo.");
    return;
  }
  const lendingProblem = findLendingProblem(state.editingLayaway);
  if (paymentMethod === STORE_CREDIT_METHOD && lendingProblem) {
    refuse(lendingProblem);
    return;
  }
  if (paymentMethod === MIXED_PAYMENT_METHOD) {
    // The method takes effect once the amounts are divided.
    sale.setState({ dialog: "mixed-payment" });
    return;
  }
  if (paymentMethod === STORE_CREDIT_METHOD && state.downPaymentOrderDraft) {
    // Store credit has a first payment of its own: this one would be forgotten.
    refuse(`Este pedido ya tiene un abono y su saldo queda pendiente. ${DROP_DOWN_PAYMENT} para fiarlo.`);
    return;
  }
  if (paymentMethod === CASH_ON_DELIVERY_METHOD) {
    const warning = getCollectionWarning({ sale: { ...state, paymentMethod } });
    if (warning) actions.showNotification(warning, "warning");
    // The carrier collects from somebody whom it can reach.
    if (!getDebtor(state)) {
      refuse("Contra entrega requiere un cliente registrado. Selecciona o crea el cliente antes de procesar.");
      return;
    }
  }
  sale.setState({ paymentMethod, ...prepareMethod(paymentMethod, state, shell.getState()) });
}

function prepareMethod(
  method: string,
  { editingLayaway, fiadoDetails, paymentMethod: former }: PosSaleState,
  { data, settings, actions }: PosShell,
): Partial<PosSaleState> {
  // An earlier sale keeps the account that it was paid to.
  if (method === "Transferencia" && !editingLayaway) {
    return { financeWalletId: startTransferAccount(settings.activeStoreId, data) };
  }
  if (method === STORE_CREDIT_METHOD) {
    const installments = Number(fiadoDetails.installments) >= 1 ? fiadoDetails.installments : "1";
    return {
      dialog: "credit",
      isCreditApplied: false,
      fiadoDetails: { ...fiadoDetails, installments },
      methodBeforeCredit: former === STORE_CREDIT_METHOD ? "Efectivo" : former,
    };
  }
  const lacksSurcharge = method === "Tarjeta" && !isCardSurchargeConfigured(settings);
  // Only those who can set it up are asked.
  const isAsked = actions.onOpenCardSurchargeConfig && !goesOnWithoutSurcharge(settings.activeStoreId);
  return lacksSurcharge && isAsked ? { dialog: "card-surcharge" } : {};
}
