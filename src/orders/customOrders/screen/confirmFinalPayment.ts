import type { SplitPaymentMethod } from "../../../core/rules/methodNames";
import { getCustomOrderBalanceDue } from "../../../core/rules/orderState";
import type { StoreRow } from "../../../core/rules/storeRow";
import { isUnansweredError } from "../../../pos/commit/inCloud/saleErrorMessages";
import type { RecordServices } from "../../../sales/records/recordServices";
import type { ShowNotification } from "../../../ui/feedback/notification";
import { explainOrderFailure, OrderRefusal } from "../../flow/orderRefusals";
import { type BalanceShell, takeBalance } from "../takeBalance";

/** What taking money for made-to-order work needs of the application around the page. */
export interface CustomOrderPaymentShell extends BalanceShell, Pick<RecordServices, "onRefreshRecords"> {
  showNotification: ShowNotification;
  canReachCloud: () => boolean;
}

const FAILURE = "No se pudo confirmar el pago final.";

/** The customer has paid all that the window shows as owed. False where that isn't recorded, which the person has been told. */
export async function confirmCustomOrderFinalPayment(
  order: StoreRow,
  paymentMethod: SplitPaymentMethod,
  shell: CustomOrderPaymentShell,
): Promise<boolean> {
  const { showNotification } = shell;
  if (getCustomOrderBalanceDue(order) === 0) {
    showNotification("Este pedido no tiene saldo pendiente.", "error");
    return false;
  }
  if (!shell.canReachCloud()) {
    const advice = "Conecta Quorvi para confirmar el pago final y evitar descuadres de contabilidad.";
    showNotification(advice, "error");
    return false;
  }
  try {
    await takeBalance(order, paymentMethod, shell);
    showNotification("Pago final confirmado y saldo contabilizado.", "success");
    return true;
  } catch (error) {
    const isExplained = error instanceof OrderRefusal || isUnansweredError(error);
    showNotification(isExplained ? explainOrderFailure(error, FAILURE) : FAILURE, "error");
    // The person decided by figures that the cloud no longer has.
    if (error instanceof OrderRefusal) shell.onRefreshRecords("orders");
    return false;
  }
}
