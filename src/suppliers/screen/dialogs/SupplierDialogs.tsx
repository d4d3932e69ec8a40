import type { SuppliersPanel } from "../suppliersPanel";
import { CancelPurchaseDialog } from "./CancelPurchaseDialog";
import { InvoicePeriodDialog } from "./InvoicePeriodDialog";
import { PayableDialog } from "./PayableDialog";
import { PurchaseDialog } from "./purchase/PurchaseDialog";
import { StandaloneInvoiceDialog } from "./StandaloneInvoiceDialog";
import { SupplierEditorDialog } from "./SupplierEditorDialog";

export default function SupplierDialogs({ panel }: { panel: SuppliersPanel }) {
  const { editor, purchase, paymentOf, cancellationOf, standaloneInvoice, invoicePeriod } = panel.windows;
  return (
    <>
      {editor && <SupplierEditorDialog panel={panel} supplier={editor} />}
      {purchase && <PurchaseDialog panel={panel} supplierId={purchase.supplierId} />}
      {paymentOf && <PayableDialog panel={panel} payable={paymentOf} />}
      {cancellationOf && <CancelPurchaseDialog panel={panel} purchase={cancellationOf} />}
      {standaloneInvoice && <StandaloneInvoiceDialog panel={panel} />}
      {invoicePeriod && <InvoicePeriodDialog panel={panel} />}
    </>
  );
}
