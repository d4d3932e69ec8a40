import { posSalePhaseLabels } from "../../../core/diagnostics/posSaleDiagnostic";
import { toFields } from "../../../core/rules/cloudValues";
import { toText } from "../../../core/rules/text";
import { isNetworkError } from "../../../core/runtime/networkErrors";

/** The message when a saved cart or an approved discount is gone. */
export const SOURCE_GONE_MESSAGE =
  "Este pedido ya se cobró o se eliminó en otro dispositivo. Si hay que cobrarlo otra vez, guárdalo como uno nuevo.";

/** The message for a saved cart in which a colleague may have put more since. */
export const SOURCE_CHANGED_MESSAGE =
  "Este pedido cambió en otro dispositivo. Cárgalo otra vez de los guardados, o guarda este como uno nuevo.";

/** Messages for the cloud's refusals, in the words of shops and restaurants. */
const CAUSES: { code?: string; message: RegExp; shop: string; restaurant: string }[] = [
  {
    code: "permission-denied",
    message: /permission-denied|insufficient permissions|permisos?/i,
    shop: "No se pudo procesar la venta por permisos de inventario, venta o pedido. Revisa que los productos y grupos pertenezcan a esta tienda.",
    restaurant:
      "No se pudo registrar el cobro por permisos sobre el menú o la caja. Revisa que los platos y grupos de insumos pertenezcan a este restaurante.",
  },
  {
    message:
      /invalid (document|collection) reference|(document|collection) references must have an (even|odd) number|invalid segment|path.*slash/is,
    shop: "No se pudo procesar la venta por una referencia interna inválida{phase}. Quorvi guardó un diagnóstico local para ubicar el registro corrupto.",
    restaurant:
      "No se pudo registrar el cobro por una referencia interna inválida{phase}. Quorvi guardó un diagnóstico local para ubicar el registro corrupto.",
  },
  {
    code: "not-found",
    message: /no document to update|not-found/i,
    shop: "No se pudo procesar la venta porque un producto o grupo de inventario ya no existe o no está sincronizado. Actualiza inventario y vuelve a intentar.",
    restaurant:
      "No se pudo registrar el cobro porque un plato, bebida o grupo de insumos ya no existe o no está sincronizado. Actualiza Menú y vuelve a intentar.",
  },
  {
    message: /unsupported field value|invalid data|cannot use undefined|\bnan\b|infinity|bigint/i,
    shop: "No se pudo procesar la venta porque el carrito tenía datos antiguos incompatibles. Quorvi limpió la información; vuelve a intentar procesarla.",
    restaurant:
      "No se pudo registrar el cobro porque el pedido tenía datos antiguos incompatibles. Quorvi limpió la información; revisa el pedido e inténtalo de nuevo.",
  },
];

/** The message when nobody knows whether the cloud has the sale. The same one can be sent again. */
export const UNANSWERED_SALE_MESSAGE =
  "La nube no respondió. Vuelve a intentarlo: lo que ya haya quedado guardado no se repetirá.";

/**
 * Whether the cloud gave no answer. Of a refusal only the code counts: its text names products, and "Hora de internet"
 * says nothing of the connection.
 */
export function isUnansweredError(error: unknown): boolean {
  const { code, quorviInventorySyncMessage } = toFields(error);
  return isNetworkError(quorviInventorySyncMessage ? { code } : error);
}

/** Why the cloud didn't take a sale, for whoever stands at the counter. */
export function describeSaleProcessingError(error: unknown, phaseId: string, restaurantMode: boolean): string {
  const { code, message, quorviInventorySyncMessage } = toFields(error);
  if (quorviInventorySyncMessage) return toText(quorviInventorySyncMessage);
  const phase = posSalePhaseLabels[phaseId] ?? "";
  const cause = CAUSES.find((known) => (known.code && known.code === code) || known.message.test(toText(message)));
  if (cause) return (restaurantMode ? cause.restaurant : cause.shop).replace("{phase}", phase && ` en ${phase}`);
  const action = restaurantMode ? "registrar el cobro" : "procesar la venta";
  return phase
    ? `No se pudo ${action} durante ${phase}. Quorvi guardó un diagnóstico local sin datos sensibles para revisar la causa exacta.`
    : `No se pudo ${action}. No se guardaron cambios incompletos.`;
}
