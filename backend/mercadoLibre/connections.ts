import type { Draft, RowReader } from "../draft";
import { type StorePlace, toStoreKey } from "../storePlace";
import type { Warehouse } from "./marketplace/listings";
import { findSeller } from "./marketplace/sellers";

/** A store's seller account on the marketplace. */
export interface Connection extends StorePlace {
  sellerId: string;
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

export function saveConnection(draft: Draft, connection: Connection): void {
  draft.set(CONNECTION_TABLE, toKey(connection), connection);
}

export function forgetConnection(draft: Draft, place: StorePlace): void {
  draft.delete(CONNECTION_TABLE, toKey(place));
}

export const listWarehouses = (reader: RowReader, { sellerId }: Connection): Warehouse[] =>
  findSeller(reader, sellerId)?.warehouses ?? [];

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

export const isReachable = (reader: RowReader, { sellerId }: Connection): boolean =>
  findSeller(reader, sellerId)?.isCutOff === false;

/** Returns true when stock may be sent to the marketplace. */
export const tellsStock = ({ syncPaused, warehouseId }: Connection): boolean => !syncPaused && warehouseId !== "";
