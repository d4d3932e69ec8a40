/*
 * Translates the codes and messages left on outbox operations into Spanish sentences for the
 * person at the till. explainError parts refusals, which need a decision, from failures, which may
 * pass by themselves; explainStockNote deals with changes that did arrive but left the stock
 * wrong. Refusals are looked up from the most specific to the most general: a closed year, named
 * products, the table of codes, the cloud's own reason, and last a general sentence. No function
 * here changes an operation.
 */
import { isPermissionDeniedError } from "../../core/backend/cloudErrors";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { asArray, firstText } from "../../core/rules/text";
import type { MissingUnits } from "../../goods/stock/missingUnits";
import { STOCK_EDIT_CONFLICT } from "../../goods/stock/stockEditConflict";
import { OUTDATED_EDIT } from "../../inventory/sync/outdatedEdit";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import { SOLD_BY_ANOTHER_DELIVERY } from "../../orders/sync/orderDeliverySync";
import type { StockNote } from "../../pos/sync/stockNotes";
import { CLOSED_MEANWHILE, DELETED_MEANWHILE, ORDER_OF_KITCHEN, SOLD_MEANWHILE } from "../../pos/sync/voidRefusals";
import { IMPORT_DELETED } from "../../suppliers/sync/importSync";
import { UPLOAD_GOES_ON } from "../../suppliers/sync/purchaseInvoiceSync";
import { DEBT_MISSING, PAID_MEANWHILE } from "../../suppliers/sync/supplierPaymentSync";

const CART_GONE =
  "Salió de un pedido guardado que ya se había cobrado o eliminado en otro dispositivo. Si se cobró dos veces, anula una de las ventas.";

const CART_CHANGED =
  "Salió de un pedido guardado que otro dispositivo cambió antes de que llegara esta venta. El pedido sigue guardado: cobra solo lo que falte y elimínalo.";

/** Why somebody has to look at what is in the cloud, one reason a line. */
export function explainStockNote(note: StockNote): string[] {
  // Either list may be absent from a note, and an absent one simply adds no lines.
  const { operation, untakenStock = [], unreturnedStock = [], isCartGone, isCartChanged } = note;
  // What a person let pass was short, and is still sold.
  const reason = operation.acceptsShortage ? "no había más en el inventario" : "ya no está en el inventario";
  // For 1.5 of Leche and "descontar" this gives "Sin descontar 1,5 de Leche: ya no está en el
  // inventario." The reason is picked once per note, so both lists share it.
  const explain = (units: readonly MissingUnits[], undone: string) =>
    units.map(({ name, quantity }) => `Sin ${undone} ${formatUnits(quantity)} de ${name}: ${reason}.`);
  // The first line stands in every note, so the result is never empty, and it comes first to make
  // clear that nothing has to be sent again.
  return [
    "Ya está en la nube.",
    ...(isCartGone ? [CART_GONE] : []),
    ...(isCartChanged ? [CART_CHANGED] : []),
    ...explain(untakenStock, "descontar"),
    ...explain(unreturnedStock, "devolver"),
  ];
}

/** Why the last attempt failed or the cloud refused it. Empty for a change that nothing stands in the way of. */
export function explainError(operation: OutboxOperation): string {
  const { status, lastError } = operation;
  // A refusal can name several products, one sentence each; they are joined here because callers
  // expect a single text.
  if (status === "conflict") return explainRefusal(operation).join(" ");
  // A synced operation gives an empty text even if an old error is still on it. Any other status
  // is explained as soon as it has an error.
  return status === "synced" || !lastError ? "" : explainFailure(lastError);
}

/**
 * These codes mean that the change is held back by another one, so the text asks for patience and
 * reports no failure.
 */
const WAITS_FOR_ANOTHER = ["earlier-change-pending", "inventory-previous-change-pending"];

/**
 * The known codes are compared whole before the message is tested for a denied permission. That
 * test takes an error object, so the stored text is wrapped in one. What nothing recognizes gets
 * the sentence that promises another attempt.
 */
function explainFailure(lastError: string): string {
  if (WAITS_FOR_ANOTHER.includes(lastError)) return "Espera a que suba un cambio anterior.";
  if (lastError === UPLOAD_GOES_ON) return "La factura se está subiendo.";
  if (isPermissionDeniedError({ message: lastError })) {
    return "Este perfil no tiene permiso para enviarlo. Subirá cuando entre uno que lo tenga.";
  }
  return "No se pudo enviar. Quorvi lo intentará de nuevo.";
}

/**
 * Keys in brackets use the constants of the modules they are imported from, so a renamed code
 * can't drift from its sentence; the quoted keys have to be kept equal by hand. The type claims a
 * string for any key, but an unknown code gives undefined, and explainRefusal relies on that to
 * move on to its fallbacks.
 */
const REFUSALS: Record<string, string> = {
  manual_review: "Marcado para revisión manual.",
  "stock-insufficient": "No alcanza el stock.",
  "missing-product": "Uno de sus productos ya no existe.",
  "duplicate-remote-id": "En la nube ya hay otro registro con el mismo número.",
  "partial-remote-sync": "La nube solo tiene una parte de este registro.",
  [OUTDATED_EDIT]: STOCK_EDIT_CONFLICT,
  [DELETED_MEANWHILE]: "Ya se había eliminado en otro dispositivo.",
  [SOLD_MEANWHILE]: "Ya se había entregado y cobrado en otro dispositivo.",
  [SOLD_BY_ANOTHER_DELIVERY]: "Ya se había entregado y cobrado en otro dispositivo.",
  "remote-order-missing": "El pedido se eliminó en otro dispositivo. Si lo entregaste, regístralo como una venta.",
  "remote-order-canceled": "El pedido se anuló en otro dispositivo. Si lo entregaste, regístralo como una venta.",
  "remote-order-status-changed": "El pedido cambió en otro dispositivo. Revísalo y complétalo de nuevo.",
  "remote-order-content-changed": "El pedido cambió en otro dispositivo. Revísalo y complétalo de nuevo.",
  [ORDER_OF_KITCHEN]: "El pedido está en cocina. Anúlalo desde Operación.",
  "remote-guide-manual-review": "El pedido ya tiene una guía del transportador. Anúlalo desde Pedidos.",
  "remote-balance-changed":
    "El abono supera el saldo: otro dispositivo recibió un pago. Regístralo de nuevo por lo que falta.",
  [PAID_MEANWHILE]: "Supera la deuda, que ya bajó en otro dispositivo. Regístralo de nuevo por lo que falta.",
  [DEBT_MISSING]: "La compra de esta deuda se descartó. Revisa con el proveedor el pago o la nota crédito.",
  "remote-layaway-canceled": "El fiado se anuló en otro dispositivo. Revisa con el cliente el dinero recibido.",
  "remote-layaway-missing": "El fiado se eliminó en otro dispositivo. Revisa con el cliente el dinero recibido.",
  "inventory-product-sync-conflict": "El producto se eliminó en otro dispositivo. Elimínalo aquí también.",
  "import-inventory-product-id-conflict":
    "El producto cambió en otro dispositivo. Ajusta estas unidades desde el inventario.",
  [IMPORT_DELETED]: "La importación se eliminó en otro dispositivo. Elimínala aquí también.",
  "sync-handler-not-available": "Esta versión de Quorvi no puede enviarlo. Actualiza la aplicación.",
};

/**
 * Sentences that name products win over the table, so "stock-insufficient" uses its general text
 * only when no conflict has a usable name.
 */
function explainRefusal({ lastError, providerResult, payload }: OutboxOperation): string[] {
  // A missing or unreadable total becomes 0 and is written as an amount of zero, not as NaN.
  if (lastError === CLOSED_MEANWHILE) return [explainClosedYear(Number(toFields(payload.canceledRecord).total) || 0)];
  const { conflicts: refusedLines, reason } = toFields(providerResult);
  const conflicts = asArray(refusedLines).map(toFields);
  // A conflict without a sentence of its own becomes an empty list, which flatMap removes. One
  // named and one nameless product thus give one sentence.
  const products = conflicts.flatMap((conflict) => explainProduct(lastError, conflict) ?? []);
  if (products.length > 0) return products;
  // A restaurant's functions say it in the kitchen's own words.
  return [REFUSALS[lastError] ?? (firstText(reason) || "La nube no lo aceptó. Sigue guardado en este dispositivo.")];
}

const explainClosedYear = (total: number) =>
  `Su año ya se cerró sin restar ${formatMoney(total)}. Las unidades volvieron al inventario.`;

/**
 * Gives undefined for a conflict without a name and for codes other than these two, even when a
 * name is there; the caller then falls back to the table.
 */
function explainProduct(code: string, { name, requested, available }: Record<string, unknown>): string | undefined {
  const product = firstText(name);
  if (!product) return undefined;
  if (code === "missing-product") return `${product} ya no existe en el inventario.`;
  if (code !== "stock-insufficient") return undefined;
  return `No alcanza el stock de ${product}: se necesitan ${formatUnits(requested)} y hay ${formatUnits(available)}.`;
}

/**
 * Values come from stored data and may not be numbers: undefined or plain text becomes 0. At most
 * three decimals are kept, with a decimal comma, so 0.375 reads 0,375 and 3 stays 3.
 */
const formatUnits = (value: unknown) => (Number(value) || 0).toLocaleString("es-CO", { maximumFractionDigits: 3 });
