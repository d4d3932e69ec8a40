import type { InvoiceDraft } from "../invoiceReader/invoiceDraft";

/** Says what a supplier's credit note moves: goods or nothing, and never what the store owes. */
export function CreditNoteNotice({ documentType, lowersPrice }: Pick<InvoiceDraft, "documentType" | "lowersPrice">) {
  if (documentType !== "credit-note") return null;
  return (
    <p className="rounded-control bg-info-ground px-3 py-2 text-info">
      {lowersPrice ? "Esta nota rebaja el precio: no sale mercancía." : "Esta nota devuelve mercancía al proveedor."} La
      deuda con el proveedor no cambia aquí: réstala en «Pagar deuda a proveedor», con «Nota crédito (no sale dinero)».
    </p>
  );
}
