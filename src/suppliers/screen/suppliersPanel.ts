import type { SupplierPayableRecord } from "../payables";
import type { SupplierRecord } from "../supplierRecord";
import type { SuppliersShell } from "./suppliersShell";
import type { SuppliersText } from "./suppliersText";

/** What lies open over the page. */
export interface OpenSupplierWindows {
  /** "new", or the supplier that is changed. */
  editor: SupplierRecord | "new" | null;
  /** From whom it is; empty while nobody has said so. */
  purchase: { supplierId: string } | null;
  payment: SupplierPayableRecord | null;
  standaloneInvoice: boolean;
  invoicePeriod: boolean;
  scanner: boolean;
}

export const NO_SUPPLIER_WINDOWS: OpenSupplierWindows = {
  ...{ editor: null, purchase: null, payment: null },
  ...{ standaloneInvoice: false, invoicePeriod: false, scanner: false },
};

/** What the parts of the page share. */
export interface SuppliersPanel {
  shell: SuppliersShell;
  texts: SuppliersText;
  /** Without those that were deleted. */
  suppliers: readonly SupplierRecord[];
  windows: OpenSupplierWindows;
  show: (change: Partial<OpenSupplierWindows>) => void;
}
