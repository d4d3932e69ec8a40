import { addTime } from "../../chance";
import type { Draft, RowReader } from "../../draft";
import { PORTAL_PATH } from "./portal/page";
import type { Shipment } from "./shipments";

/** The path of labels. For a while, a label can be fetched by whoever knows its address. */
export const LABEL_PATH = `${PORTAL_PATH}/labels/`;
const LINK_TABLE = "carrier-label-links";
const LINK_LIFE_MS = 15 * 60_000;

interface LabelLink {
  shipment: Shipment;
}

/** Adds a link to a label, and returns its path on this server. */
export function addLabelLink(draft: Draft, shipment: Shipment, lifeMs = LINK_LIFE_MS): string {
  const key = draft.newId();
  const until = addTime(draft.now, lifeMs);
  draft.set(LINK_TABLE, key, { shipment } satisfies LabelLink, { until });
  return `${LABEL_PATH}${key}.pdf`;
}

/** Returns undefined once the address has expired. */
export function openLabelLink(reader: RowReader, path: string): Shipment | undefined {
  return reader.get<LabelLink>(LINK_TABLE, path.slice(LABEL_PATH.length).replace(/\.pdf$/, ""))?.shipment;
}
