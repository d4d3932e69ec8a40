import { hostingDomain } from "../../src/core/settings/deploymentSettings";
import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import type { FunctionCall } from "../functionCall";
import type { OpenedStore } from "../openStore";
import { readText } from "../plainData";
import type { StorePlace } from "../storePlace";
import { findConnection, saveConnection } from "./connections";
import { renewLinks } from "./links";
import { AUTHORIZATION_PATH } from "./marketplace/paths";
import { findSeller } from "./marketplace/sellers";

/** A store's request to be connected. Whoever knows its id can answer for the seller. */
interface Attempt extends StorePlace {
  storeName: string;
  /** The address to which the seller's browser goes afterwards. */
  returnAddress: string;
  answer: "" | "success" | "error";
}

const ATTEMPT_TABLE = "marketplace-connection-attempts";
const ATTEMPT_MS = 15 * 60_000;
const RETURN_PATH = "/integrations/mercadolibre/complete";

/** Returns the address of the marketplace's page that asks for permission. */
export function beginAuthorization(call: FunctionCall, { place, store }: OpenedStore): string {
  const id = call.newId();
  // During development the site runs without https, on any port.
  const origin = call.pageOrigin.startsWith("http:") ? call.pageOrigin : `https://${hostingDomain}`;
  const attempt: Attempt = {
    ...place,
    storeName: readText(store, "name"),
    returnAddress: origin + RETURN_PATH,
    answer: "",
  };
  call.draft.set(ATTEMPT_TABLE, id, attempt, { until: addTime(call.now, ATTEMPT_MS) });
  return call.toAddress(`${AUTHORIZATION_PATH}?state=${id}`);
}

export const findAttempt = (reader: RowReader, id: string): Attempt | undefined =>
  reader.get<Attempt>(ATTEMPT_TABLE, id);

/**
 * Records the seller's answer. An empty `sellerId` means no. Returns the address to go back to, or an empty text when
 * the answer came too late.
 */
export function answerAuthorization(draft: Draft, id: string, sellerId: string): string {
  const attempt = findAttempt(draft, id);
  if (!attempt) return "";
  // A form that is sent twice changes nothing.
  const answer = attempt.answer || (sellerId ? "success" : "error");
  if (sellerId && !attempt.answer) connect(draft, attempt, sellerId);
  draft.set(ATTEMPT_TABLE, id, { ...attempt, answer }, { until: addTime(draft.now, ATTEMPT_MS) });
  const query = new URLSearchParams({ oauth: answer, attempt: id });
  if (answer === "error") query.set("reason", "access_denied");
  return `${attempt.returnAddress}?${query}`;
}

/**
 * Connects the store with a seller's account. Products that were linked to this account before follow the shop's stock
 * again.
 */
function connect(draft: Draft, { ownerUid, storeId }: StorePlace, sellerId: string): void {
  const warehouses = findSeller(draft, sellerId)?.warehouses ?? [];
  const known = findConnection(draft, { ownerUid, storeId });
  if (known?.sellerId === sellerId) return;
  const warehouseId = warehouses.length === 1 ? (warehouses[0]?.id ?? "") : "";
  const connection = { ownerUid, storeId, sellerId, lastSyncAt: "", syncPaused: false, warehouseId };
  saveConnection(draft, connection);
  renewLinks(draft, connection);
}
