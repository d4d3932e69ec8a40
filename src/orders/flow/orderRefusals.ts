import { isDeviceOnline } from "../../core/native/deviceNetwork";
import { type Fields, toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { isLocallyDirtyRecord } from "../../local-first/recordStamps";
import { isUnansweredError, UNANSWERED_SALE_MESSAGE } from "../../pos/commit/inCloud/saleErrorMessages";
import { SOLD_BY_ANOTHER_DELIVERY } from "../sync/orderDeliverySync";

export const DELIVERED_MESSAGE = "El pedido ya fue entregado.";

const MESSAGES: Readonly<Record<string, string>> = {
  "remote-order-missing": "El pedido ya no existe en la tienda sincronizada.",
  "remote-order-delivered": DELIVERED_MESSAGE,
  [SOLD_BY_ANOTHER_DELIVERY]: DELIVERED_MESSAGE,
};

/** The cloud knows more of the order than this device did: it stays as it is there. */
export class OrderRefusal extends Error {
  constructor(
    readonly code: string,
    /** The refused order, as far as it is known. */
    readonly order: Fields,
    /** The step that was refused. */
    step: "despachar" | "entregar" | "cobrar",
  ) {
    super(describeRefusal(code, order, step));
  }
}

function describeRefusal(code: string, order: Fields, step: string): string {
  if (code === "remote-order-canceled") return `El pedido esta anulado y no se puede ${step}.`;
  if (code === "remote-order-missing" && isLocallyDirtyRecord(order)) {
    return "El pedido todavía no se ha sincronizado. Espera un momento y vuelve a intentarlo.";
  }
  return MESSAGES[code] ?? "El pedido cambió en otro dispositivo. Revísalo y vuelve a intentarlo.";
}

/**
 * A text for whoever pressed the button. Errors of a broken connection or a full device are written for programmers, and are
 * replaced.
 */
export function explainOrderFailure(error: unknown, fallback: string): string {
  const { quorviInventorySyncMessage, message } = toFields(error);
  if (isDeviceOnline() && isUnansweredError(error)) return UNANSWERED_SALE_MESSAGE;
  return error instanceof DOMException ? fallback : firstText(quorviInventorySyncMessage, message) || fallback;
}
