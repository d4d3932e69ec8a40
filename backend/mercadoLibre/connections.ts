import { type StorePlace, toStoreKey } from "../accessRules";
import type { Draft, RowReader } from "../draft";
import type { Warehouse } from "./marketplace/listings";
import { findSeller } from "./marketplace/sellers";

/** A store's seller account on the marketplace. */
export interface Connection extends StorePlace {
  sellerId: string;
  /** When stock was last told, as an ISO text. */
  lastSyncAt: string;
  syncPaused: boolean;
  /** The warehouse whose stock is the shop's; empty until it is chosen from several. */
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

/** Whoever chooses a warehouse names it alone. */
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

/** Whether stock may be told at all. */
export const tellsStock = ({ syncPaused, warehouseId }: Connection): boolean => !syncPaused && warehouseId !== "";
