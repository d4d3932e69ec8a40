import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** Somebody who buys at a store. Phones and documents are digits; "0" stands for one that wasn't given. */
export interface CustomerRecord {
  id: string;
  storeId?: string;
  name?: string;
  phone?: string;
  document?: string;
  email?: string;
  createdAt?: string;
  updatedAt?: string;
  localFirst?: LocalFirstRecordState;
  /** The address and more: each read by the part that owns it. */
  [field: string]: unknown;
}
