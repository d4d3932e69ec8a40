/** How the store's seller account on Mercado Libre stands, as the cloud's functions tell it. */
export interface MercadoLibreConnectionStatus {
  ok: boolean;
  connection: MercadoLibreConnection;
  publications: MercadoLibrePublicationLink[];
  /** Problems between shop and marketplace, shown as they come. */
  issues: MercadoLibreIssue[];
}

interface MercadoLibreConnection {
  status: "connected" | "disconnected";
  sellerNickname: string;
  /** When stock was last told, as an ISO text; empty before the first time. */
  lastSyncAt: string;
  syncPaused: boolean;
  /** The account has several warehouses, and one of them must be chosen as the store's own. */
  requiresWarehouseSelection: boolean;
  /** The chosen warehouse; its `storeId` is empty until there is one. */
  managedWarehouse: { storeId: string };
  stockWarehouses: MercadoLibreWarehouse[];
}

interface MercadoLibreWarehouse {
  /** The marketplace's name for the warehouse, and not one of the shop's stores. */
  storeId: string;
  networkNodeId: string;
  description: string;
}

export interface MercadoLibreIssue {
  id: string;
  message: string;
}

export type MercadoLibreStockStatus = "synced" | "divergent" | "blocked" | "pending";

/** A product whose stock the marketplace follows. */
export interface MercadoLibrePublicationLink {
  id: string;
  productId: string;
  itemId: string;
  permalink: string;
  desiredStockQuantity: number;
  /** The stock at the marketplace; null until it has confirmed one. */
  observedStockQuantity: number | null;
  /** Units that the marketplace keeps in its own warehouse ("Full"). */
  fullStockQuantity: number;
  /** The part that the seller can still change; null when there is none. */
  sellerManagedStockQuantity: number | null;
  stockSyncStatus: MercadoLibreStockStatus;
}

export interface MercadoLibreListing {
  id: string;
  title: string;
  /** "active", "paused", "under_review", "closed", or what else the marketplace calls it. */
  status: string;
  price: number;
  availableQuantity: number;
  soldQuantity: number;
  sellerSkus: string[];
  thumbnail: string;
  permalink: string;
  variationCount: number;
  variations: MercadoLibreVariation[];
  linked: boolean;
  linkedProductId: string;
  /** All listings of that product: its variants can be published one by one. */
  linkedItemIds: string[];
}

interface MercadoLibreVariation {
  id: string;
  name: string;
  sellerSku: string;
  thumbnail: string;
  availableQuantity: number;
}

export interface MercadoLibrePaging {
  offset: number;
  limit: number;
  total: number;
}

export interface MercadoLibreLinkRequest {
  ownerUid: string;
  storeId: string;
  productId: string;
  /** The product that the listing was linked to, when a link is edited. */
  replaceProductId?: string;
  itemIds: string[];
  mappingRows: MercadoLibreMappingRow[];
}

/** Which place on the marketplace follows the stock of a variant. */
export interface MercadoLibreMappingRow {
  /** Empty for a product without variants. */
  quorviVariantId: string;
  itemId: string;
  /** Empty for a listing without variations. */
  variationId: string;
}
