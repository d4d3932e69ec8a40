/*
 * Keeps guides as rows of one table under their guide number, with a counter in a second table
 * that holds the number to give out next. Adding a guide writes both through one draft, while
 * finding and listing need only a reader and change nothing.
 */
import { randomUUID } from "node:crypto";
import type { Draft, RowReader } from "../database";

/** A guide as the aggregator has it, whatever Quorvi knows of it. */
export interface CarrierShipment {
  guideNumber: string;
  /** Of the account that pays. */
  accountEmail: string;
  carrierKey: string;
  /** Names its label in an address that nobody guesses. */
  labelKey: string;
  orderNumber: string;
  recipient: { name: string; document: string; phone: string; address: string; cityCode: string; city: string };
  origin: { city: string };
  contents: string;
  observation: string;
  kg: number;
  declaredValue: number;
  isCollected: boolean;
  price: number;
  status: ShipmentState;
  createdAt: string;
}

export type ShipmentState = "created" | "in_transit" | "out_for_delivery" | "delivered" | "exception" | "canceled";

const SHIPMENT_TABLE = "carrier-shipments";
const COUNTER_TABLE = "carrier-counters";
const FIRST_GUIDE_NUMBER = 240_000_418_001;

export function addShipment(
  draft: Draft,
  order: Omit<CarrierShipment, "guideNumber" | "labelKey" | "status" | "createdAt">,
): CarrierShipment {
  // Without a counter row yet, numbering starts at the first number. The counter then moves on by
  // 7, so the first guide gets 240000418001 and the second 240000418008.
  const { next } = draft.get<{ next: number }>(COUNTER_TABLE, "guides") ?? { next: FIRST_GUIDE_NUMBER };
  draft.set(COUNTER_TABLE, "guides", { next: next + 7 });
  const shipment: CarrierShipment = {
    ...order,
    ...{ guideNumber: String(next), labelKey: randomUUID(), status: "created", createdAt: new Date().toISOString() },
  };
  draft.set(SHIPMENT_TABLE, shipment.guideNumber, shipment);
  return shipment;
}

export function findShipment(reader: RowReader, guideNumber: string): CarrierShipment | undefined {
  // An empty number gives undefined without a lookup.
  return guideNumber ? reader.get<CarrierShipment>(SHIPMENT_TABLE, guideNumber) : undefined;
}

/** The newest first. */
export function listShipments(reader: RowReader, accountEmail: string): CarrierShipment[] {
  // Nothing compares createdAt: the order comes from reversing the rows, so it depends on the
  // table giving them oldest first.
  const all = [...reader.rows<CarrierShipment>(SHIPMENT_TABLE)].map(([, shipment]) => shipment);
  return all.filter((shipment) => shipment.accountEmail === accountEmail).reverse();
}
