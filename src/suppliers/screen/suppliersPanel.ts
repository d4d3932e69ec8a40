import type { SupplierPayableRecord } from "../payables";
import type { SupplierRecord } from "../supplierRecord";
import type { SuppliersShell } from "./suppliersShell";
import type { SuppliersText } from "./suppliersText";

/** What lies open over the page. */
interface OpenSupplierWindows {
  /** "new", or the supplier that is changed. */
  editor: SupplierRecord | "new" | null;
  /** From whom it comes; empty where nobody has said so yet. */
  purchase: { supplierId: string } | null;
  /** Of a debt. */
  paymentOf: SupplierPayableRecord | null;
  standaloneInvoice: boolean;
  invoicePeriod: boolean;
  scanner: boolean;
}

export const NO_SUPPLIER_WINDOWS: OpenSupplierWindows = {
  editor: null,
  purchase: null,
  paymentOf: null,
  standaloneInvoice: false,
  invoicePeriod: false,
  scanner: false,
};

/** What the parts of the page share. */
export interface SuppliersPanel {
  shell: SuppliersShell;
  texts: SuppliersText;
  /** Without those that were deleted. */
  suppliers: readonly SupplierRecord[];
  /** The most urgent first. */
  openPayables: readonly SupplierPayableRecord[];
  windows: OpenSupplierWindows;
  show: (change: Partial<OpenSupplierWindows>) => void;
}
