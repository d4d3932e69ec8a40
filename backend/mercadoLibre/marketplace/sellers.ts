import type { RowReader } from "../../draft";
import type { Warehouse } from "./listings";

/**
 * The marketplace that the local backend plays: sellers, what they publish, and buyers. Quorvi knows no more of it than its
 * functions ask, and than it tells them.
 */
export interface Seller {
  nickname: string;
  warehouses: Warehouse[];
  /** The line to Quorvi is cut: neither hears what the other one sells. */
  isCutOff: boolean;
}

export const SELLER_TABLE = "marketplace-sellers";

export const findSeller = (reader: RowReader, sellerId: string): Seller | undefined =>
  reader.get<Seller>(SELLER_TABLE, sellerId);
