/** A record of which the sale screen reads a few fields, each where it is used. */
export interface StoreRow {
  id: string;
  storeId?: string;
  [field: string]: unknown;
}
