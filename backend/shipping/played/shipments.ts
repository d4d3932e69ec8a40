import type { Draft, RowReader, TableReader } from "../../draft";
import type { ParcelOrder, ShipmentState } from "../../services/carriers";

/** A guide as the aggregator has it, whether or not Quorvi knows the same. */
export interface Shipment extends ParcelOrder {
  guideNumber: string;
  state: ShipmentState;
  createdAt: string;
}

const WAY: readonly ShipmentState[] = ["guide_created", "in_transit", "out_for_delivery", "delivered"];

const SHIPMENT_TABLE = "carrier-shipments";
const COUNTER_TABLE = "carrier-counters";
const FIRST_GUIDE_NUMBER = 240_000_418_001;

export function addShipment(draft: Draft, parcel: ParcelOrder): Shipment {
  const { next } = draft.get<{ next: number }>(COUNTER_TABLE, "guides") ?? { next: FIRST_GUIDE_NUMBER };
  draft.set(COUNTER_TABLE, "guides", { next: next + 1 });
  const createdAt = draft.now;
  return saveShipment(draft, { ...parcel, guideNumber: String(next), state: "guide_created", createdAt });
}

export function findShipment(reader: RowReader, guideNumber: string): Shipment | undefined {
  return guideNumber ? reader.get<Shipment>(SHIPMENT_TABLE, guideNumber) : undefined;
}

/** Lists the shipments of an account, newest first. */
export function listShipments(reader: TableReader, accountEmail: string): Shipment[] {
  const all = [...reader.rows<Shipment>(SHIPMENT_TABLE)].map(([, shipment]) => shipment);
  return all
    .filter((shipment) => shipment.accountEmail === accountEmail)
    .sort((a, b) => Number(b.guideNumber) - Number(a.guideNumber));
}

/**
 * Moves a parcel a step further. No real parcel moves here, so this happens each time that somebody asks where one is.
 */
export function moveShipment(draft: Draft, shipment: Shipment): Shipment {
  if (shipment.state === "canceled") return shipment;
  const next = WAY[WAY.indexOf(shipment.state) + 1];
  return next ? saveShipment(draft, { ...shipment, state: next }) : shipment;
}

export function saveShipment(draft: Draft, shipment: Shipment): Shipment {
  draft.set(SHIPMENT_TABLE, shipment.guideNumber, shipment);
  return shipment;
}
