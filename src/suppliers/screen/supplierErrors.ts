import type { SuppliersShell } from "./suppliersShell";

const MESSAGES: Record<string, string> = {
  "supplier-store-missing": "No hay una tienda abierta. Elige la tienda e inténtalo de nuevo.",
  "supplier-name-required": "Escribe el nombre del proveedor.",
  "supplier-purchase-invalid": "Elige el proveedor y lo que llegó, con una cantidad mayor que cero.",
  "supplier-payable-missing": "Esta deuda ya no está en la tienda.",
  "supplier-payment-invalid": "El pago debe ser mayor que cero, y la deuda debe tener saldo.",
  "supplier-invoice-file-missing": "Elige la foto o el archivo de la factura.",
  "supplier-invoice-file-invalid": "La factura debe ser un PDF o una imagen JPG, PNG o WebP de hasta 12 MB.",
  "supplier-invoice-description-missing": "Escribe qué contiene la factura.",
};

/** Returns the message for an error's code. */
function describeSupplierError(error: unknown): string {
  const code = error instanceof Error ? error.message : "";
  if (code.startsWith("supplier-invoice-local-db")) {
    return "Este dispositivo no pudo guardar el archivo. Libera espacio e inténtalo de nuevo.";
  }
  return MESSAGES[code] ?? "No se pudo guardar. Lo que escribiste sigue aquí: inténtalo de nuevo.";
}

/** Runs `save` and tells the person why it failed. The form stays open with everything that was typed. */
export async function tellFailure({ actions }: SuppliersShell, save: () => Promise<unknown>): Promise<void> {
  try {
    await save();
  } catch (error) {
    actions.showNotification(describeSupplierError(error), "error");
  }
}
