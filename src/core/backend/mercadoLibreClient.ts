import type { Fields } from "../rules/cloudValues";
import {
  type CallableClient,
  type CallableClientSettings,
  type CallableFailure,
  createFailure,
  createFunctionCaller,
  createMethods,
} from "./callableClient";
import type {
  MercadoLibreConnectionStatus,
  MercadoLibreLinkRequest,
  MercadoLibreListing,
  MercadoLibrePaging,
  MercadoLibrePublicationLink,
  MercadoLibreStockStatus,
} from "./mercadoLibreRecords";

/** The store's channel on Mercado Libre. What the marketplace answers can hold a buyer's data: screens see it redacted. */
const UNREACHABLE = "No pudimos completar la operacion con Mercado Libre. Intenta nuevamente.";

const callableNames = {
  startConnection: "mercadoLibreStartConnection",
  finishConnection: "mercadoLibreFinishConnection",
  getStatus: "mercadoLibreGetStatus",
  setManagedWarehouse: "mercadoLibreSetManagedWarehouse",
  disconnect: "mercadoLibreDisconnect",
  listSellerListings: "mercadoLibreListSellerListings",
  getSellerListingsByIds: "mercadoLibreGetSellerListingsByIds",
  linkListing: "mercadoLibreLinkListing",
  unlinkListing: "mercadoLibreUnlinkListing",
  syncProduct: "mercadoLibreSyncProduct",
  refreshAllStatus: "mercadoLibreRefreshAllStatus",
  syncAll: "mercadoLibreSyncAll",
  refreshOrder: "mercadoLibreRefreshOrder",
  setSyncPaused: "mercadoLibreSetSyncPaused",
  resolveIssue: "mercadoLibreResolveIssue",
};

interface StoreRequest {
  ownerUid: string;
  storeId: string;
}

/** The orders as the cloud left them. */
interface RefreshedOrder<Order> {
  ok?: boolean;
  order?: Order;
  sale?: Order;
}

/** An answer may lack anything: whoever shows it looks first. */
interface KnownMethods {
  startConnection(request: StoreRequest): Promise<{ authorizationUrl?: string }>;
  /** Takes the id that came back with the seller. */
  finishConnection(request: { attemptId: string }): Promise<unknown>;
  getStatus(request: StoreRequest): Promise<Partial<MercadoLibreConnectionStatus>>;
  /** Here `storeId` names the chosen warehouse. */
  setManagedWarehouse(request: StoreRequest): Promise<unknown>;
  disconnect(request: StoreRequest & { confirmation: string }): Promise<unknown>;
  listSellerListings(
    request: StoreRequest & { offset: number; limit: number; status: string },
  ): Promise<ListingsAnswer & { paging?: MercadoLibrePaging }>;
  getSellerListingsByIds(request: StoreRequest & { itemIds: string[] }): Promise<ListingsAnswer>;
  linkListing(request: MercadoLibreLinkRequest): Promise<LinkAnswer>;
  unlinkListing(request: StoreRequest & { productId: string; confirmation: string }): Promise<unknown>;
  syncProduct(
    request: StoreRequest & { productId: string },
  ): Promise<{ result?: { stockSyncStatus?: MercadoLibreStockStatus } }>;
  refreshAllStatus(request: StoreRequest): Promise<unknown>;
  syncAll(request: StoreRequest): Promise<unknown>;
  refreshOrder<Order>(request: StoreRequest & { orderId: string }): Promise<RefreshedOrder<Order>>;
  /** Pausing needs its phrase; resuming sends an empty one. */
  setSyncPaused(request: StoreRequest & { paused: boolean; confirmation: string }): Promise<unknown>;
}

interface ListingsAnswer {
  ok?: boolean;
  listings?: MercadoLibreListing[];
}

interface LinkAnswer {
  message?: string;
  /** The marketplace took only a part of it. */
  partial?: boolean;
  publication?: MercadoLibrePublicationLink;
}

export type MercadoLibreClient = CallableClient<keyof typeof callableNames, KnownMethods>;

export function createMercadoLibreClient(settings: CallableClientSettings): MercadoLibreClient {
  const call = createFunctionCaller(settings, {
    unreachable: UNREACHABLE,
    describeFailure: normalizeMarketplaceError,
  });
  return createMethods(callableNames, call);
}

function normalizeMarketplaceError(failure: CallableFailure): Error {
  const customData = failure.customData as Fields | undefined;
  return createFailure(failure.message || UNREACHABLE, {
    code: failure.code || "marketplace/error",
    details: redactMarketplaceDetails(failure.details ?? customData?.details ?? customData ?? null),
    cause: failure,
  });
}

const SENSITIVE_KEY = /authorization|token|secret|credential|password|buyer|address|phone|email|document/i;
const DEEPEST_LEVEL = 4;

function redactMarketplaceDetails(value: unknown, key = "", level = 0): unknown {
  if (value === undefined || value === null) return value;
  if (SENSITIVE_KEY.test(key) || level > DEEPEST_LEVEL) return "[redactado]";
  if (Array.isArray(value)) return value.slice(0, 30).map((item) => redactMarketplaceDetails(item, key, level + 1));
  if (typeof value !== "object") return String(value).slice(0, 500);
  const members = Object.entries(value).slice(0, 80);
  return Object.fromEntries(members.map(([name, member]) => [name, redactMarketplaceDetails(member, name, level + 1)]));
}
