import type { SupplierPayableRecord } from "../payables";
import type { SupplierPurchaseRecord } from "../purchases";
import type { SupplierRecord } from "../supplierRecord";
import type { SuppliersShell } from "./suppliersShell";
import type { SuppliersText } from "./suppliersText";

/** The windows that are open over the page. */
interface OpenSupplierWindows {
  /** The supplier in the editor, or "new". */
  editor: SupplierRecord | "new" | null;
  /** The supplier of a new purchase. The id is empty when the person has to choose one. */
  purchase: { supplierId: string } | null;
  /** The debt that is being paid. */
  paymentOf: SupplierPayableRecord | null;
  /** The purchase that somebody wants to take back. */
  cancellationOf: SupplierPurchaseRecord | null;
  standaloneInvoice: boolean;
  invoicePeriod: boolean;
  scanner: boolean;
}

export const NO_SUPPLIER_WINDOWS: OpenSupplierWindows = {
  editor: null,
  purchase: null,
  paymentOf: null,
  cancellationOf: null,
  standaloneInvoice: false,
  invoicePeriod: false,
  scanner: false,
};

/** What the parts of the page share. */
export interface SuppliersPanel {
  shell: SuppliersShell;
  texts: SuppliersText;
  /** The suppliers without the deleted ones. */
  suppliers: readonly SupplierRecord[];
  /** The open debts, the most urgent first. */
  openPayables: readonly SupplierPayableRecord[];
  windows: OpenSupplierWindows;
  show: (change: Partial<OpenSupplierWindows>) => void;
}
