import {
  normalizeWhatsappNotificationPreferences,
  type WhatsappNotificationPreferences,
} from "../../src/integrations/whatsapp/whatsappPreferences";
import type { WhatsappConnection } from "../../src/integrations/whatsapp/whatsappRecords";
import type { Draft, RowReader } from "../draft";
import { type StorePlace, toStoreKey } from "../storePlace";
import type { MetaAccount } from "./meta/accounts";

/** A store's own number at WhatsApp, as Meta described it when it was last asked. */
export interface NumberConnection extends StorePlace {
  wabaId: string;
  phoneNumberId: string;
  verifiedName: string;
  maskedPhone: string;
  qualityRating: string;
  /** True if Meta still accepts the token. `webhookSubscribed` is true if Meta reports what becomes of each notice. */
  tokenVerified: boolean;
  webhookSubscribed: boolean;
  /** The token, encrypted. Whoever has it can write in the store's name. */
  sealedToken: string;
  connectedAt: string;
}

export const NUMBER_TABLE = "whatsapp-numbers";
export const PREFERENCE_TABLE = "whatsapp-preferences";

const toKey = (place: StorePlace) => `${toStoreKey(place)}/number`;

export const findNumber = (reader: RowReader, place: StorePlace): NumberConnection | undefined =>
  reader.get<NumberConnection>(NUMBER_TABLE, toKey(place));

export function saveNumber(draft: Draft, connection: NumberConnection): void {
  draft.set(NUMBER_TABLE, toKey(connection), connection);
}

/** Returns what Meta says about the number now. */
export const describeAccount = ({ name, phone }: MetaAccount) => ({
  verifiedName: name,
  maskedPhone: `+${phone.slice(0, 2)} ••• ••• ${phone.slice(-4)}`,
  qualityRating: "GREEN",
  tokenVerified: true,
  webhookSubscribed: true,
});

export function connectNumber(
  draft: Draft,
  { ownerUid, storeId }: StorePlace,
  { account, sealedToken }: { account: MetaAccount; sealedToken: string },
): NumberConnection {
  const { wabaId, phoneNumberId } = account;
  const place = { ownerUid, storeId };
  const access = { wabaId, phoneNumberId, sealedToken, connectedAt: draft.now };
  const connection = { ...place, ...access, ...describeAccount(account) };
  saveNumber(draft, connection);
  return connection;
}

export function forgetNumber(draft: Draft, place: StorePlace): void {
  draft.delete(NUMBER_TABLE, toKey(place));
}

/**
 * Reads which notices the store sends. This is kept when the number is disconnected, since another one sends the same
 * notices.
 */
export const readPreferences = (reader: RowReader, place: StorePlace): WhatsappNotificationPreferences =>
  normalizeWhatsappNotificationPreferences(reader.get(PREFERENCE_TABLE, toKey(place)));

export function savePreferences(draft: Draft, place: StorePlace, preferences: WhatsappNotificationPreferences): void {
  draft.set(PREFERENCE_TABLE, toKey(place), preferences);
}

/** Describes the number, without what only functions may know. */
export function describeNumber(connection: NumberConnection | undefined): WhatsappConnection {
  if (!connection) return { status: "disconnected" };
  const { verifiedName, maskedPhone, qualityRating, tokenVerified, webhookSubscribed } = connection;
  const status = tokenVerified && webhookSubscribed ? "connected" : "action_required";
  const flags = { tokenVerified, webhookSubscribed };
  return { status, displayName: verifiedName, verifiedName, maskedPhone, qualityRating, ...flags };
}
