import { toText } from "../../core/rules/text";

/** The texts for the person, by the codes of the scanner's own checks. */
const TEXTS_BY_CODE: Readonly<Partial<Record<string, string>>> = {
  "invoice-scanner-fingerprint-invalid": "No fue posible identificar esta factura. Vuelve a leer el archivo.",
  "invoice-scanner-scan-id-invalid": "No fue posible identificar este escaneo. Vuelve a leer el archivo.",
  "invoice-scanner-storage-year-invalid": "La fecha de este dispositivo no es válida. Corrígela y vuelve a intentar.",
  "invoice-scanner-source-content-type-invalid": "Formato no compatible. Usa XML, ZIP, PDF, JPEG, PNG o WebP.",
  "invoice-scanner-cloud-original-required":
    "La foto ya no está disponible. Repite la captura para mejorar la lectura.",
  "invoice-scanner-pos-existing-product-required":
    "El carrito solo admite productos que ya existen. Asocia cada línea con uno de ellos.",
  "invoice-scanner-pos-product-missing":
    "Uno de los productos asociados ya no está en el inventario. Elige otro e intenta de nuevo.",
  "invoice-scanner-pos-variant-required": "Falta elegir la variante de un producto.",
  "invoice-scanner-pos-quantity-invalid": "Una de las líneas no tiene una cantidad que se pueda vender.",
  "invoice-scanner-pos-insufficient-stock":
    "No hay existencias suficientes de uno de los productos. Revisa su inventario e intenta de nuevo.",
  "storage/unauthorized": "Tu perfil no tiene permiso para guardar originales de facturas en esta tienda.",
};

/** Finds messages that mustn't be shown: those that could contain a credential, and codes that aren't in the table. */
const UNREADABLE = /secret|credential|token|authorization|\binvoice_scanner[_-][\w-]+|^[\w/-]+$/i;

/** Describes a failure for the person. Returns the fallback when the failure has no text that can be shown. */
export function describeScannerFailure(failure: unknown, fallback: string): string {
  const { code, message } = (failure ?? {}) as { code?: unknown; message?: unknown };
  const text = toText(message).trim();
  const known = TEXTS_BY_CODE[text] ?? TEXTS_BY_CODE[toText(code)];
  if (known) return known;
  // The SDK for files gives English messages.
  const isReadable = text && !UNREADABLE.test(text) && !toText(code).startsWith("storage/");
  return isReadable ? text : fallback;
}
