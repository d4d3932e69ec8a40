/*
 * Answers posted invoices as accepted or refused, without passing them on. An invoice goes through
 * three gates in order: the method, the faults in its content, and whether its number is new; the
 * first that fails ends the request with a refusal. The accepted numbers live in a set that
 * belongs to one created service.
 */
import { createHash } from "node:crypto";
import { isValidEmail, toText } from "../../src/core/rules/text";
import { type Exchange, isRecord, type Service } from "../exchange";

/**
 * A service that makes electronic invoices, for stores to try by hand. It refuses what a tax office would refuse,
 * accepts each number once, and remembers the numbers until the backend ends.
 */
export const INVOICE_SERVICE_PATH = "/sample-invoices/apinvoice.php";

export function createInvoiceService(): Service {
  const numbers = new Set<string>();
  return {
    async handle(exchange) {
      if (exchange.method !== "POST") return refuse(exchange, 405, ["Solo se reciben facturas por POST."]);
      const invoice = await exchange.readJson();
      const faults = findFaults(invoice);
      if (faults.length > 0) return refuse(exchange, 422, faults);
      const number = toText(invoice.numero_factura);
      if (numbers.has(number)) return refuse(exchange, 409, [`La factura ${number} ya existe.`]);
      // The number is taken after the checks, so a refused invoice can be corrected and sent again
      // under the same number. Nothing is awaited between the look-up and this line, so two
      // requests cannot both get it.
      numbers.add(number);
      const fecha = new Date().toISOString();
      const cufe = createHash("sha384")
        .update(JSON.stringify([invoice, fecha]))
        .digest("hex");
      exchange.answerJson({ estado: "creada", ambiente: "pruebas", numero_factura: number, fecha, cufe }, 201);
    },
  };
}

const refuse = (exchange: Exchange, status: number, errores: string[]) =>
  exchange.answerJson({ estado: "rechazada", errores }, status);

function findFaults({ prefijo, numero_factura, cliente, totales }: Record<string, unknown>): string[] {
  const { tipo_documento, numero_documento, nombre, email } = isRecord(cliente) ? cliente : {};
  const texts = { prefijo, numero_factura, tipo_documento, numero_documento, nombre, email };
  const missing = Object.entries(texts).filter(([, text]) => typeof text !== "string" || !text);
  const { subtotal, iva, total } = isRecord(totales) ? totales : {};
  // Allows for binary fractions, where 0.1 + 0.2 is not exactly 0.3. A missing amount becomes NaN,
  // and a comparison with NaN is false, so it counts as a wrong total.
  const isTotalRight = Math.abs(Number(subtotal) + Number(iva) - Number(total)) < 0.005;
  return [
    ...missing.map(([name]) => `Falta ${name}.`),
    ...(toText(numero_factura).startsWith(toText(prefijo)) ? [] : ["El número no comienza con el prefijo."]),
    ...(isValidEmail(email) ? [] : ["El correo no es válido."]),
    ...(isTotalRight ? [] : ["El total no es la suma del subtotal y el IVA."]),
  ];
}
