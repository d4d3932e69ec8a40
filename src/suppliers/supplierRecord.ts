import { cutText, sanitizePlainText, slugifyKeepingCase, toText } from "../core/rules/text";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** Somebody who sells to the store. */
export interface SupplierRecord {
  id: string;
  storeId?: string;
  name: string;
  contactName: string;
  phone: string;
  email: string;
  notes: string;
  productIds: string[];
  /** The state of the supplier. Those that are "deleted" are shown nowhere. */
  status: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
}

/** A supplier as forms and older versions give it. */
export type SupplierInput = Partial<SupplierRecord> & SupplierNames;

interface SupplierNames {
  name?: string;
  businessName?: string;
  supplierName?: string;
}

export const SUPPLIER_PAYMENT_STATUS = Object.freeze({ PAID: "paid", CREDIT: "credit", PARTIAL: "partial" } as const);

/** The supplier's name for invoices that the store only keeps. */
export const standaloneInvoiceSupplierName = "Factura sin proveedor";
export const noSupplierFolderName = "Sin-proveedor";

/** Returns a name as it is shown and stored: on one line, with at most 120 characters. */
export const normalizeSupplierText = (value: unknown) => sanitizePlainText(value, 120);

export function getSupplierName(supplier: SupplierNames | null | undefined, fallback = "Proveedor"): string {
  const { name, businessName, supplierName } = supplier ?? {};
  return normalizeSupplierText(name || businessName || supplierName || fallback);
}

/** Returns a text that can be used in the path of a file. */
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
