/** A discount that the store defines once and that applies by itself. Amounts are whole, in the store's currency. */
export interface PromotionCampaign {
  id: string;
  name: string;
  type: "automatic" | "fixed_price";
  /** Only for buyers who know the code. */
  requiresCode: boolean;
  code: string;
  percentage: number;
  scope: "all" | "products" | "category";
  productIds: string[];
  /** Of campaigns with fixed prices. */
  productPrices?: { productId: string; promotionalPrice: number }[];
  excludedProductIds: string[];
  categoryId: string;
  excludedCategoryIds: string[];
  excludeCashOnDelivery: boolean;
  excludeMadeToOrder: boolean;
  showCatalogNotice: boolean;
  minimumSubtotal: number;
  /** Local days, both included; empty for no limit. */
  startsAt: string;
  endsAt: string;
  status: "active" | "paused";
  channels: { pos: boolean; catalog: boolean };
  createdAt: string;
  updatedAt: string;
}
