import { useState } from "react";
import { type InvoiceDraft, normalizeInvoiceDraft } from "../src/suppliers/invoiceReader/invoiceDraft";
import { InvoiceCaptureCard } from "../src/suppliers/invoiceScanner/InvoiceCaptureCard";
import { InvoiceDraftReviewEditor } from "../src/suppliers/invoiceScanner/InvoiceDraftReviewEditor";
import { QuorviSecondaryButton } from "../src/ui/controls/QuorviButtons";
import { QuorviModal } from "../src/ui/modal/QuorviModal";
import { Section } from "./Section";

const coffee = { id: "1", sku: "CAF-500", barcode: "7701234567890", description: "Café de origen 500 g" };
const amounts = { quantity: 12, unitPrice: 18_500, tax: 42_180, lineTotal: 222_000, confidence: 0.95 };

const agreeing = normalizeInvoiceDraft({
  documentNumber: "FE 1042",
  issueDate: "2026-12-20",
  issuer: { name: "Tostadora del Huila S.A.S.", taxId: "900.123.456-7" },
  cufe: "8bb918b19ba22a694f1da11c643b5e9de39adf60311cf179179e9b33381030bc",
  lines: [{ ...coffee, ...amounts }],
  totals: { subtotal: 222_000, tax: 42_180, total: 264_180 },
  confidence: 0.96,
});

const doubtful = normalizeInvoiceDraft({
  ...agreeing,
  documentNumber: "",
  lines: [
    { ...coffee, ...amounts },
    { ...coffee, ...amounts, id: "2", description: "", quantity: null, lineTotal: 111_000, confidence: 0.4 },
    { ...coffee, ...amounts, id: "3", description: "Filtros", discount: 300_000, lineTotal: 222_500, confidence: 0.7 },
  ],
  warnings: ["La foto tiene poca luz. Revisa cada producto."],
  confidence: 0.58,
});

const long = normalizeInvoiceDraft({
  ...agreeing,
  lines: Array.from({ length: 100 }, (_, index) => ({
    ...coffee,
    ...amounts,
    id: `${index}`,
    description: `Producto de la factura ${index + 1}`,
    quantity: index % 10 === 4 ? 0 : 12,
  })),
});

const drafts = {
  Completa: agreeing,
  "Con dudas": doubtful,
  "Sin líneas": normalizeInvoiceDraft({}),
  "Con 100 líneas": long,
};

/** The steps from a supplier's invoice to the store's inventory. */
export function InvoiceScanner() {
  const [reviewed, setReviewed] = useState<InvoiceDraft>();
  const close = () => setReviewed(undefined);
  return (
    <Section title="Facturas de proveedores">
      <InvoiceCaptureCard onDraftReady={setReviewed} />
      <div className="flex flex-wrap justify-center gap-2">
        {Object.entries(drafts).map(([label, draft]) => (
          <QuorviSecondaryButton key={label} onClick={() => setReviewed(draft)}>
            {label}
          </QuorviSecondaryButton>
        ))}
      </div>
      {reviewed && (
        <QuorviModal isOpen mobileFull title="Factura" maxWidth="sm:max-w-7xl" onClose={close}>
          <InvoiceDraftReviewEditor draft={reviewed} onConfirm={close} onCancel={close} />
        </QuorviModal>
      )}
    </Section>
  );
}
