import { toFields } from "../../core/rules/cloudValues";
import { toText } from "../../core/rules/text";
import type { SuppliersShell } from "./suppliersShell";

const MESSAGES: Record<string, string> = {
  "supplier-store-missing": "No hay una tienda abierta. Elige la tienda e inténtalo de nuevo.",
  "supplier-name-required": "Escribe el nombre del proveedor.",
  "supplier-purchase-invalid": "Elige el proveedor y lo que llegó, con una cantidad mayor que cero.",
  "supplier-payable-missing": "Esta deuda ya no está en la tienda.",
  "supplier-payment-invalid": "El pago debe ser mayor que cero, y la deuda debe tener saldo.",
  "supplier-purchase-paid":
    "La deuda de esta compra ya bajó con un pago o una nota crédito, así que no se puede anular.",
  "supplier-purchase-of-others": "La anula quien la registró, o quien lleva las finanzas.",
  "supplier-purchase-offline": "Para anular una compra hace falta conexión a internet.",
  "supplier-purchase-waiting":
    "Esta compra, o una venta de sus productos, todavía se está enviando a la nube. Inténtalo en un momento.",
  "supplier-invoice-file-missing": "Elige la foto o el archivo de la factura.",
  "supplier-invoice-file-invalid": "La factura debe ser un PDF o una imagen JPG, PNG o WebP de hasta 12 MB.",
  "supplier-invoice-description-missing": "Escribe qué contiene la factura.",
};

const NOT_SAVED = "No se pudo guardar. Lo que escribiste sigue aquí: inténtalo de nuevo.";

/** Codes of refusals by the cloud's functions, whose messages are written for people. */
const REFUSALS = ["functions/failed-precondition", "functions/permission-denied", "functions/not-found"];

/** Returns the message for an error, or for its code. */
export function describeSupplierError(error: unknown, fallback = NOT_SAVED): string {
  const code = error instanceof Error ? error.message : toText(error);
  if (REFUSALS.includes(toText(toFields(error).code))) return code;
  if (code.startsWith("supplier-invoice-local-db")) {
    return "Este dispositivo no pudo guardar el archivo. Libera espacio e inténtalo de nuevo.";
  }
  return MESSAGES[code] ?? fallback;
}

/** Runs `save` and tells the person why it failed. The form stays open with everything that was typed. */
export async function tellFailure(
  { actions }: SuppliersShell,
  save: () => Promise<unknown>,
  fallback?: string,
): Promise<void> {
  try {
    await save();
  } catch (error) {
    actions.showNotification(describeSupplierError(error, fallback), "error");
  }
}
