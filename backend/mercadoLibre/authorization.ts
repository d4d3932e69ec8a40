import { hostingDomain } from "../../src/core/settings/deploymentSettings";
import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import type { FunctionCall } from "../functionCall";
import type { OpenedStore } from "../openStore";
import { readText } from "../plainData";
import type { SellerDescription } from "../services/marketplace";
import type { StorePlace } from "../storePlace";
import { findConnection, saveConnection } from "./connections";
import { keepSeller } from "./knownSellers";
import { renewLinks } from "./links";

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
  return call.requireService("marketplace").getPermissionUrl(id);
}

export const findAttempt = (reader: RowReader, id: string): Attempt | undefined =>
  reader.get<Attempt>(ATTEMPT_TABLE, id);

/**
 * Records the seller's answer, which is undefined for a refusal. Returns the address of the application's page that
 * shows the outcome.
 */
export function answerAuthorization(draft: Draft, id: string, seller: AllowedSeller | undefined): string {
  const attempt = findAttempt(draft, id);
  // An answer that comes twice changes nothing.
  const answer = attempt?.answer || (attempt && seller ? "success" : "error");
  if (attempt && seller && !attempt.answer) connect(draft, attempt, seller);
  if (attempt) draft.set(ATTEMPT_TABLE, id, { ...attempt, answer }, { until: addTime(draft.now, ATTEMPT_MS) });
  const query = new URLSearchParams({ oauth: answer, attempt: id });
  if (answer === "error") query.set("reason", attempt ? "access_denied" : "expired");
  return `${attempt?.returnAddress ?? `https://${hostingDomain}${RETURN_PATH}`}?${query}`;
}

export interface AllowedSeller extends SellerDescription {
  sellerId: string;
}

/**
 * Connects the store with a seller's account. Products that were linked to this account before follow the shop's stock
 * again.
 */
function connect(draft: Draft, { ownerUid, storeId }: StorePlace, { sellerId, ...description }: AllowedSeller): void {
  const account = { ownerUid, storeId, sellerId };
  const { warehouses } = keepSeller(draft, account, description);
  if (findConnection(draft, account)?.sellerId === sellerId) return;
  const warehouseId = warehouses.length === 1 ? (warehouses[0]?.id ?? "") : "";
  const connection = { ...account, lastSyncAt: "", syncPaused: false, warehouseId };
  saveConnection(draft, connection);
  renewLinks(draft, connection);
}
