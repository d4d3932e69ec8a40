import { checkCredential, hashCredential } from "../../src/admin/team/profileCredential";
import { toFields } from "../../src/core/rules/cloudValues";
import { describeEnvios99Connection, isEnvios99AccountConnected } from "../../src/shipping/account/envios99Connection";
import { type StorePlace, toStoreKey } from "../accessRules";
import type { Draft, RowReader } from "../draft";
import type { PlainRecord } from "../firestore/values";
import type { PlainDocuments } from "../plainDocuments";
import { refuseAsCarrier } from "./refusals";

/** Whoever has an account with the aggregator: the sample one, and those that its portal made. */
export interface CarrierAccount {
  email: string;
  passwordHash: string;
}

/** Shown on the portal's first page. */
export const sampleAccount = {
  email: "tienda@envios.example",
  password: "Envios-2026",
};

/** Opens every connector that takes a key, and is shown there too. */
export const sampleApiKey = "clave-de-prueba-2026";

const ACCOUNT_TABLE = "carrier-accounts";
/** Which account a store uses. No device reads it. */
const CONNECTION_TABLE = "carrier-connections";

const toAccountKey = (email: string) => email.trim().toLowerCase();

export function findCarrierAccount(reader: RowReader, email: string): CarrierAccount | undefined {
  return reader.get<CarrierAccount>(ACCOUNT_TABLE, toAccountKey(email));
}

export async function isCarrierPassword(account: CarrierAccount | undefined, email: string, password: string) {
  if (account) return (await checkCredential({ pinHash: account.passwordHash }, password)).isCorrect;
  return toAccountKey(email) === sampleAccount.email && password === sampleAccount.password;
}

export function hashCarrierPassword(password: string): Promise<string> {
  return hashCredential(password);
}

export function addCarrierAccount(draft: Draft, { email, passwordHash }: CarrierAccount): void {
  const key = toAccountKey(email);
  draft.set(ACCOUNT_TABLE, key, { email: key, passwordHash });
}

/** "t••••a@envios.example" */
function maskEmail(email: string): string {
  return email.replace(/^(.)(.*?)(.?)@/, (_address, first, _middle, last) => `${first}••••${last}@`);
}

export function connectStore(draft: Draft, account: PlainDocuments, place: StorePlace, email: string): string {
  const emailMasked = maskEmail(toAccountKey(email));
  draft.set(CONNECTION_TABLE, toStoreKey(place), { email: toAccountKey(email) });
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

/** What devices may know. */
function describeConnection(emailMasked: string, now: string): PlainRecord {
  const isConnected = emailMasked !== "";
  return {
    ...describeEnvios99Connection(isConnected, emailMasked),
    updatedAt: now,
    ...(isConnected && { connectedAt: now }),
  };
}

/** The e-mail of the store's account; empty without one. A store that was deleted and made again has none. */
export function findConnectedEmail(draft: Draft, account: PlainDocuments, place: StorePlace): string {
  const { shipping99Connection } = toFields(account.get("stores", place.storeId));
  if (!isEnvios99AccountConnected(shipping99Connection)) return "";
  return draft.get<{ email: string }>(CONNECTION_TABLE, toStoreKey(place))?.email ?? "";
}

export function requireConnectedEmail(draft: Draft, account: PlainDocuments, place: StorePlace): string {
  const email = findConnectedEmail(draft, account, place);
  if (!email) throw refuseAsCarrier("Conecta la cuenta de 99Envios de esta tienda para continuar.", 401);
  return email;
}
