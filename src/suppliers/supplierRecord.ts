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
