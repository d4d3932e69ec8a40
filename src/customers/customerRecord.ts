import { readTexts } from "../core/rules/cloudValues";
import type { LocalFirstRecordState } from "../local-first/outboxTypes";

/** A store's customer. Phones and documents consist of digits, and "0" stands for a missing one. */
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
  /** The address and other fields, which are checked where they are read. */
  [field: string]: unknown;
}

/** Reads a customer. Everybody in the store may write one. */
export const readCustomer = (customer: CustomerRecord): CustomerRecord =>
  readTexts(customer, ["name", "phone", "document", "email"]);
