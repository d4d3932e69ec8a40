import { toFields } from "../../src/core/rules/cloudValues";
import { describeEnvios99Connection, isEnvios99AccountConnected } from "../../src/shipping/account/envios99Connection";
import type { Draft } from "../draft";
import type { PlainRecord } from "../firestore/values";
import type { FunctionCall } from "../functionCall";
import type { PlainDocuments } from "../plainDocuments";
import { type StorePlace, toStoreKey } from "../storePlace";
import { refuseAsCarrier } from "./refusals";

/** The table that says which account a store uses. No device reads it. */
const CONNECTION_TABLE = "carrier-connections";

/** Returns the same key however somebody types their address. */
export const toAccountKey = (email: string) => email.trim().toLowerCase();

/** Hides most of an address, as in "t••••a@envios.example". */
function maskEmail(email: string): string {
  return email.replace(/^(.)(.*?)(.?)@/, (_address, first, _middle, last) => `${first}••••${last}@`);
}

interface Connection {
  email: string;
  /** What is shown to 99Envios for the account, encrypted. */
  sealedAccess: string;
}

export function connectStore(
  draft: Draft,
  account: PlainDocuments,
  place: StorePlace,
  { email, sealedAccess }: Connection,
): string {
  const emailMasked = maskEmail(toAccountKey(email));
  draft.set(CONNECTION_TABLE, toStoreKey(place), { email: toAccountKey(email), sealedAccess });
  account.update("stores", place.storeId, { shipping99Connection: describeConnection(emailMasked, draft.now) });
  return emailMasked;
}

export function disconnectStore(draft: Draft, account: PlainDocuments, place: StorePlace): void {
  forgetCarrier(draft, place);
  account.update("stores", place.storeId, { shipping99Connection: describeConnection("", draft.now) });
}

export function forgetCarrier(draft: Draft, place: StorePlace): void {
  draft.delete(CONNECTION_TABLE, toStoreKey(place));
}

/** Describes the connection with what devices may know of it. */
function describeConnection(emailMasked: string, now: string): PlainRecord {
  const isConnected = emailMasked !== "";
  return {
    ...describeEnvios99Connection(isConnected, emailMasked),
    updatedAt: now,
    ...(isConnected && { connectedAt: now }),
  };
}

/**
 * Returns the store's account, with what is shown to 99Envios for it. A store that was deleted and created again has
 * none.
 */
export function findCarrierAccess(call: FunctionCall, account: PlainDocuments, place: StorePlace) {
  const { shipping99Connection } = toFields(account.get("stores", place.storeId));
  if (!isEnvios99AccountConnected(shipping99Connection)) return undefined;
  const connection = call.draft.get<Connection>(CONNECTION_TABLE, toStoreKey(place));
  if (!connection) return undefined;
  const { email, sealedAccess = "" } = connection;
  return { email, access: sealedAccess && call.secrets.open(sealedAccess) };
}

export function requireCarrierAccess(call: FunctionCall, account: PlainDocuments, place: StorePlace) {
  const access = findCarrierAccess(call, account, place);
  if (!access) throw refuseAsCarrier("Conecta la cuenta de 99Envios de esta tienda para continuar.", 401);
  return access;
}
