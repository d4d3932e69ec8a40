import { cutText, sanitizePlainText, slugifyKeepingCase, toText } from "../core/rules/text";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** Who sells to the store. */
export interface SupplierRecord {
  id: string;
  storeId?: string;
  name: string;
  contactName: string;
  phone: string;
  email: string;
  notes: string;
  productIds: string[];
  /** "deleted" ones are shown nowhere. */
  status: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** As older versions and forms give it. */
export type SupplierInput = Partial<SupplierRecord> & SupplierNames;

interface SupplierNames {
  name?: string;
  businessName?: string;
  supplierName?: string;
}

export const SUPPLIER_PAYMENT_STATUS = Object.freeze({ PAID: "paid", CREDIT: "credit", PARTIAL: "partial" } as const);

/** What stands in a supplier's place on an invoice that the store only keeps. */
export const standaloneInvoiceSupplierName = "Factura sin proveedor";
export const noSupplierFolderName = "Sin-proveedor";

/** As names are shown and stored: one line, and not endless. */
export const normalizeSupplierText = (value: unknown) => sanitizePlainText(value, 120);

export function getSupplierName(supplier: SupplierNames | null | undefined, fallback = "Proveedor"): string {
  const { name, businessName, supplierName } = supplier ?? {};
  return normalizeSupplierText(name || businessName || supplierName || fallback);
}

/** For the paths of files. */
export function toSafePathSegment(value: unknown, fallback = "proveedor"): string {
  return slugifyKeepingCase(value, 80) || fallback;
}

export const readText = (value: unknown, maxLength?: number) => cutText(toText(value).trim(), maxLength);

export function normalizeSupplier(input: SupplierInput = {}, activeStoreId = ""): SupplierRecord {
  const productIds = Array.isArray(input.productIds) ? input.productIds : [];
  return {
    id: readText(input.id),
    storeId: readText(input.storeId || activeStoreId),
    name: normalizeSupplierText(input.name || input.businessName || input.supplierName),
    contactName: cutText(normalizeSupplierText(input.contactName), 80),
    phone: readText(input.phone)
      .replace(/[^\d+()\s-]/g, "")
      .slice(0, 40),
    email: readText(input.email, 100),
    notes: readText(input.notes, 400),
    productIds: [...new Set(productIds.map((id) => readText(id)))].filter(Boolean),
    status: readText(input.status) || "active",
    createdAt: readText(input.createdAt),
    updatedAt: readText(input.updatedAt),
  };
}
