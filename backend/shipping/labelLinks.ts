import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import { PORTAL_PATH } from "./portal/page";
import type { Shipment } from "./shipments";

/** Addresses under which a label can be fetched for a while, by whoever knows them. */
export const LABEL_PATH = `${PORTAL_PATH}/labels/`;
const LINK_TABLE = "carrier-label-links";
const LINK_LIFE_MS = 15 * 60_000;

interface LabelLink {
  shipment: Shipment;
}

/** The address on this server. */
export function addLabelLink(draft: Draft, shipment: Shipment, lifeMs = LINK_LIFE_MS): string {
  const key = draft.newId();
  const until = addTime(draft.now, lifeMs);
  draft.set(LINK_TABLE, key, { shipment } satisfies LabelLink, { until });
  return `${LABEL_PATH}${key}.pdf`;
}

/** Nothing once the address has expired. */
export function openLabelLink(reader: RowReader, path: string): Shipment | undefined {
  return reader.get<LabelLink>(LINK_TABLE, path.slice(LABEL_PATH.length).replace(/\.pdf$/, ""))?.shipment;
}
