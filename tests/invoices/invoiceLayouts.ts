/**
 * Invoices in the style of Colombian suppliers. They have the same contents in different places and under different
 * names.
 */
export interface PrintedInvoice {
  number: string;
  issuer: { name: string; taxId: string };
  /** In the format yyyy-mm-dd. */
  issueDate: string;
  lines: { code: string; description: string; quantity: number; unitPrice: number }[];
  taxPercent: number;
}

export type InvoiceLayout = (invoice: PrintedInvoice) => string;

const amount = (value: number) => value.toLocaleString("es-CO", { maximumFractionDigits: 0 });
const total = ({ quantity, unitPrice }: PrintedInvoice["lines"][number]) => quantity * unitPrice;

export function addUp({ lines, taxPercent }: PrintedInvoice) {
  const subtotal = lines.reduce((sum, line) => sum + total(line), 0);
  const tax = (subtotal * taxPercent) / 100;
  return { subtotal, tax, total: subtotal + tax };
}

const page = (style: string, content: string) => `<!doctype html><meta charset="utf-8"><style>
  * { box-sizing: border-box; }
  body { margin: 0; padding: 32px; width: 800px; background: #fff; color: #111; font: 15px/1.35 Arial, sans-serif; }
  table { width: 100%; border-collapse: collapse; }
  td, th { padding: 5px 6px; text-align: left; }
  .number { text-align: right; }
  ${style}</style>${content}`;

const rows = (invoice: PrintedInvoice, cells: (line: PrintedInvoice["lines"][number]) => (string | number)[]) =>
  invoice.lines
    .map((line) => {
      const written = cells(line).map(
        (cell) => `<td${/^[\d.,$ ]+$/.test(`${cell}`) ? ' class="number"' : ""}>${cell}</td>`,
      );
      return `<tr>${written.join("")}</tr>`;
    })
    .join("");

/**
 * The invoice of a wholesaler's accounting program: a table with lines and a dark heading, and the sums on the right.
 */
export const wholesalerLayout: InvoiceLayout = (invoice) => {
  const sums = addUp(invoice);
  return page(
    `header { display: flex; justify-content: space-between; margin-bottom: 18px; }
     h1 { font-size: 20px; margin: 0 0 4px; } h2 { font-size: 17px; margin: 0 0 4px; }
     .goods td, .goods th { border: 1px solid #444; } .goods th { background: #1f3a5f; color: #fff; }
     .sums { width: 320px; margin: 14px 0 0 auto; }`,
    `<header>
       <div><h1>${invoice.issuer.name}</h1>NIT: ${invoice.issuer.taxId}<br>Carrera 15 # 93-60 Bogotá</div>
       <div><h2>FACTURA ELECTRÓNICA DE VENTA</h2>No. ${invoice.number}<br>Fecha de emisión: ${invoice.issueDate}</div>
     </header>
     <p>Cliente: Tienda La Esquina</p>
     <table class="goods">
       <tr><th>Código</th><th>Descripción</th><th>Cant.</th><th>Vr. Unitario</th><th>Importe</th></tr>
       ${rows(invoice, (line) => [line.code, line.description, line.quantity, amount(line.unitPrice), amount(total(line))])}
     </table>
     <table class="sums">
       <tr><td>Subtotal:</td><td class="number">$ ${amount(sums.subtotal)}</td></tr>
       <tr><td>IVA ${invoice.taxPercent}%:</td><td class="number">$ ${amount(sums.tax)}</td></tr>
       <tr><td><b>Total a pagar:</b></td><td class="number"><b>$ ${amount(sums.total)}</b></td></tr>
     </table>`,
  );
};

/** The invoice of a small workshop: quantities first, no lines around the cells, and the month as a word. */
export const workshopLayout: InvoiceLayout = (invoice) => {
  const sums = addUp(invoice);
  const [year, month, day] = invoice.issueDate.split("-").map(Number);
  const monthName = new Date(2026, (month ?? 1) - 1).toLocaleDateString("es-CO", { month: "long" });
  return page(
    `body { font-family: Georgia, serif; } h1 { font-size: 22px; margin: 0; text-align: center; }
     .center { text-align: center; margin: 2px 0 18px; } th { border-bottom: 2px solid #111; }
     .sums { width: 300px; margin: 20px 0 0 auto; border-top: 2px solid #111; }`,
    `<h1>${invoice.issuer.name}</h1>
     <p class="center">NIT ${invoice.issuer.taxId} · Medellín</p>
     <p><b>Factura de venta N° ${invoice.number}</b><br>Fecha: ${day} de ${monthName} de ${year}</p>
     <p>Señores: Tienda La Esquina</p>
     <table>
       <tr><th>Cantidad</th><th>Detalle</th><th>Precio</th><th>Total</th></tr>
       ${rows(invoice, (line) => [line.quantity, line.description, amount(line.unitPrice), amount(total(line))])}
     </table>
     <table class="sums">
       <tr><td>Subtotal</td><td class="number">${amount(sums.subtotal)}</td></tr>
       <tr><td>IVA</td><td class="number">${amount(sums.tax)}</td></tr>
       <tr><td>TOTAL</td><td class="number">${amount(sums.total)}</td></tr>
     </table>`,
  );
};
