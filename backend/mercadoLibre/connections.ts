import { isStoreDeleted } from "../deletion/deletedStores";
import type { Draft, RowReader } from "../draft";
import type { SellerAccount, Warehouse } from "../services/marketplace";
import { type StorePlace, toStoreKey } from "../storePlace";
import { findKnownSeller, noteSeller } from "./knownSellers";

/** A store's seller account on the marketplace. */
export interface Connection extends SellerAccount {
  /** When stock was last sent to the marketplace, as an ISO text. */
  lastSyncAt: string;
  syncPaused: boolean;
  /** The warehouse that holds the shop's stock. Empty until one of several is chosen. */
  warehouseId: string;
}

export const CONNECTION_TABLE = "marketplace-connections";

const toKey = (place: StorePlace) => `${toStoreKey(place)}/seller`;

export const findConnection = (reader: RowReader, place: StorePlace): Connection | undefined =>
  reader.get<Connection>(CONNECTION_TABLE, toKey(place));

/**
 * Finds the connection for an exchange with the marketplace. Without a seller, any account will do. The stock that
 * disappears while a store is deleted isn't reported: its listings stay as they are.
 */
export function findOpenConnection(
  reader: RowReader,
  { sellerId, ...place }: StorePlace & Partial<SellerAccount>,
): Connection | undefined {
  const connection = findConnection(reader, place);
  const isMeant = connection && (sellerId === undefined || sellerId === connection.sellerId);
  return isMeant && !isStoreDeleted(reader, place) ? connection : undefined;
}

export function saveConnection(draft: Draft, connection: Connection): void {
  draft.set(CONNECTION_TABLE, toKey(connection), connection);
}

/**
 * Notes that the shop's stock is in another warehouse now. What the former ones offer is withdrawn as soon as the
 * marketplace is told.
 */
export function chooseWarehouse(draft: Draft, connection: Connection, warehouseId: string): void {
  const { leftWarehouseIds = [] } = findKnownSeller(draft, connection) ?? {};
  const left = new Set([...leftWarehouseIds, connection.warehouseId].filter((id) => id && id !== warehouseId));
  noteSeller(draft, connection, { leftWarehouseIds: [...left] });
  saveConnection(draft, { ...connection, warehouseId });
}

export function forgetConnection(draft: Draft, place: StorePlace): void {
  draft.delete(CONNECTION_TABLE, toKey(place));
}

export const listWarehouses = (reader: RowReader, connection: Connection): Warehouse[] =>
  findKnownSeller(reader, connection)?.warehouses ?? [];

/** Finds the connection by its warehouse, since a request to choose a warehouse doesn't name the store. */
export function findWarehouseConnection(
  reader: RowReader,
  ownerUid: string,
  warehouseId: string,
): Connection | undefined {
  return reader
    .find<Connection>(CONNECTION_TABLE, { ownerUid })
    .map(([, connection]) => connection)
    .find((connection) => listWarehouses(reader, connection).some(({ id }) => id === warehouseId));
}

/** Returns true when stock may be sent to the marketplace. */
export const tellsStock = ({ syncPaused, warehouseId }: Connection): boolean => !syncPaused && warehouseId !== "";
