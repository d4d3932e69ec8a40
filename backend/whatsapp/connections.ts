import {
  normalizeWhatsappNotificationPreferences,
  type WhatsappNotificationPreferences,
} from "../../src/integrations/whatsapp/whatsappPreferences";
import type { WhatsappConnection } from "../../src/integrations/whatsapp/whatsappRecords";
import type { Draft, RowReader } from "../draft";
import type { SecretBox } from "../secretBox";
import type { WhatsappAccess, WhatsappAccount } from "../services/whatsapp";
import { type StorePlace, toStoreKey } from "../storePlace";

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

/** The reason in the details of Meta's refusal when it doesn't accept the number's token any more. */
export const PERMISSION_LOST = "whatsapp-permission-lost";

const toKey = (place: StorePlace) => `${toStoreKey(place)}/number`;

export const findNumber = (reader: RowReader, place: StorePlace): NumberConnection | undefined =>
  reader.get<NumberConnection>(NUMBER_TABLE, toKey(place));

function saveNumber(draft: Draft, connection: NumberConnection): void {
  draft.set(NUMBER_TABLE, toKey(connection), connection);
}

/**
 * Saves what Meta has said about a number, unless the store has connected another one since. Returns the store's number
 * as it is now.
 */
export function updateNumber(
  draft: Draft,
  asked: NumberConnection,
  answer: Partial<NumberConnection>,
): NumberConnection | undefined {
  const connection = findNumber(draft, asked);
  if (connection?.sealedToken !== asked.sealedToken) return connection;
  const updated = { ...connection, ...answer };
  saveNumber(draft, updated);
  return updated;
}

/** Returns what Meta asks for whenever Quorvi does something with the number. */
export const openAccess = (
  secrets: Pick<SecretBox, "open">,
  { wabaId, phoneNumberId, sealedToken }: NumberConnection,
): WhatsappAccess => ({ wabaId, phoneNumberId, token: secrets.open(sealedToken) });

/** Returns what Meta says about the number now. */
export const describeAccount = ({ name, phone, qualityRating, webhookSubscribed }: WhatsappAccount) => ({
  verifiedName: name,
  maskedPhone: `+${phone.slice(0, 2)} ••• ••• ${phone.slice(-4)}`,
  qualityRating,
  tokenVerified: true,
  webhookSubscribed,
});

export function connectNumber(
  draft: Draft,
  { ownerUid, storeId }: StorePlace,
  { account, sealedToken }: { account: WhatsappAccount; sealedToken: string },
): NumberConnection {
  const { wabaId, phoneNumberId } = account;
  const place = { ownerUid, storeId };
  const access = { wabaId, phoneNumberId, sealedToken, connectedAt: draft.now };
  const connection = { ...place, ...access, ...describeAccount(account) };
  saveNumber(draft, connection);
  return connection;
}

/** Forgets a number, unless the store has connected it anew since. */
export function forgetNumber(draft: Draft, connection: NumberConnection): void {
  if (findNumber(draft, connection)?.sealedToken === connection.sealedToken)
    draft.delete(NUMBER_TABLE, toKey(connection));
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
