import type { RowReader } from "../../draft";
import type { SellerDescription } from "../../services/marketplace";

/**
 * A seller on the marketplace that the local backend simulates. Quorvi knows only what it asks the marketplace
 * (`sampleMarketplace.ts`) and what the marketplace reports.
 */
export interface Seller extends SellerDescription {
  /** True while the connection to Quorvi is cut: neither side learns what the other one sells. */
  isCutOff: boolean;
}

export const SELLER_TABLE = "marketplace-sellers";

export const findSeller = (reader: RowReader, sellerId: string): Seller | undefined =>
  reader.get<Seller>(SELLER_TABLE, sellerId);
