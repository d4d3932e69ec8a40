import { deployedProjectId, hostingDomain } from "../../src/core/settings/deploymentSettings";
import { UNCONFIRMED } from "../../src/integrations/signInReturn";
import { addTime } from "../chance";
import type { Draft, RowReader } from "../draft";
import { ServiceError } from "../errors";
import type { FunctionCall } from "../functionCall";
import type { OpenedStore } from "../openStore";
import { readText } from "../plainData";
import type { SellerDescription } from "../services/marketplace";
import type { StorePlace } from "../storePlace";
import { findConnection, saveConnection } from "./connections";
import { keepSeller } from "./knownSellers";
import { renewLinks } from "./links";

/**
 * A store's request to be connected. Whoever begins it knows its id, and could send the marketplace's page to another
 * seller. So the seller's answer is kept under a new id, which only their browser learns, and counts for nobody but the
 * account that began the request.
 */
interface Attempt extends StorePlace {
  storeName: string;
  callerUid: string;
  /** The address to which the seller's browser goes afterwards. */
  returnAddress: string;
  /** What the marketplace sent the seller back with. Empty until then. */
  answer: string;
}

const ATTEMPT_TABLE = "marketplace-connection-attempts";
const ATTEMPT_MS = 15 * 60_000;
const RETURN_PATH = "/integrations/mercadolibre/complete";

/** Returns the address of the marketplace's page that asks for permission. */
export function beginAuthorization(call: FunctionCall, { place, store }: OpenedStore): string {
  const id = call.newId();
  // During development the site runs without https, on any port. On a project, that would be a stranger's page.
  const isLocalPage = !deployedProjectId && call.pageOrigin.startsWith("http:");
  const origin = isLocalPage ? call.pageOrigin : `https://${hostingDomain}`;
  saveAttempt(call.draft, id, {
    ...place,
    storeName: readText(store, "name"),
    callerUid: call.requireCaller().uid,
    returnAddress: origin + RETURN_PATH,
    answer: "",
  });
  return call.requireService("marketplace").getPermissionUrl(id);
}

export const findAttempt = (reader: RowReader, id: string): Attempt | undefined =>
  reader.get<Attempt>(ATTEMPT_TABLE, id);

export function saveAttempt(draft: Draft, id: string, attempt: Attempt): void {
  draft.set(ATTEMPT_TABLE, id, attempt, { until: addTime(draft.now, ATTEMPT_MS) });
}

/** Keeps what a seller came back with. Returns the address of the application's page, which asks for it. */
export function keepAnswer(draft: Draft, answer: URLSearchParams): string {
  const attempt = findAttempt(draft, answer.get("state") ?? "");
  const id = draft.newId();
  if (attempt) saveAttempt(draft, id, { ...attempt, answer: answer.toString() });
  const query = new URLSearchParams({ oauth: "error", attempt: id, reason: attempt ? UNCONFIRMED : "expired" });
  return `${attempt?.returnAddress ?? `https://${hostingDomain}${RETURN_PATH}`}?${query}`;
}

/** Finds the attempt with a seller's answer, which can be taken once. */
export function takeAnswer({ draft, caller }: FunctionCall, id: string): Attempt {
  const attempt = id ? findAttempt(draft, id) : undefined;
  if (!attempt?.answer || attempt.callerUid !== caller?.uid) {
    throw new ServiceError("NOT_FOUND", "Esta solicitud venció. Conecta la cuenta otra vez.");
  }
  draft.delete(ATTEMPT_TABLE, id);
  return attempt;
}

interface AllowedSeller extends SellerDescription {
  sellerId: string;
}

/**
 * Connects the store with a seller's account. Products that were linked to this account before follow the shop's stock
 * again.
 */
export function connectSeller(
  draft: Draft,
  { ownerUid, storeId }: StorePlace,
  { sellerId, ...description }: AllowedSeller,
): void {
  const account = { ownerUid, storeId, sellerId };
  const { warehouses } = keepSeller(draft, account, description);
  if (findConnection(draft, account)?.sellerId === sellerId) return;
  const warehouseId = warehouses.length === 1 ? (warehouses[0]?.id ?? "") : "";
  const connection = { ...account, lastSyncAt: "", syncPaused: false, warehouseId };
  saveConnection(draft, connection);
  renewLinks(draft, connection);
}
