/** The request to the service, with the names and the order that it expects. */
export interface ElectronicInvoicePilotPayload {
  prefijo: string;
  numero_factura: string;
  cliente: { tipo_documento: string; numero_documento: string; nombre: string; email: string };
  /**
   * These are numbers in the JSON, so a typed "38000.50" is sent as 38000.5.
   */
  totales: { subtotal: number; iva: number; total: number };
}

/**
 * The keys are also the names of the inputs and the list that readFields goes through. A new key
 * must be added to the form and to the payload below as well.
 */
export const invoiceFieldLabels = {
  prefijo: "Prefijo",
  numero_factura: "Número de factura",
  tipo_documento: "Tipo de documento",
  numero_documento: "Número de documento",
  nombre: "Nombre del cliente",
  email: "Correo electrónico",
  subtotal: "Subtotal",
  iva: "IVA",
  total: "Total",
};

export type InvoiceField = keyof typeof invoiceFieldLabels;

/** Builds the request from the typed values. Throws an error that names the first missing or wrong field. */
export function readElectronicInvoicePayload(
  typed: Readonly<Record<InvoiceField, string>>,
): ElectronicInvoicePilotPayload {
  const readText = (field: InvoiceField) => {
    const text = typed[field].trim();
    if (!text) throw new Error(`Completa el campo ${invoiceFieldLabels[field]}.`);
    return text;
  };
  // Number("") is 0, so without the check on text an empty amount would pass as zero. NaN and
  // Infinity are refused by isFinite.
  const readAmount = (field: InvoiceField) => {
    const text = typed[field].trim();
    const amount = Number(text);
    if (text && Number.isFinite(amount) && amount >= 0) return amount;
    throw new Error(`${invoiceFieldLabels[field]} debe ser un número mayor o igual a cero.`);
  };
  // The literal is evaluated from top to bottom. That fixes both the order of the keys in the JSON
  // and which of several wrong fields is named first.
  return {
    prefijo: readText("prefijo"),
    numero_factura: readText("numero_factura"),
    cliente: {
      tipo_documento: readText("tipo_documento"),
      numero_documento: readText("numero_documento"),
      nombre: readText("nombre"),
      email: readText("email"),
    },
    totales: { subtotal: readAmount("subtotal"), iva: readAmount("iva"), total: readAmount("total") },
  };
}
