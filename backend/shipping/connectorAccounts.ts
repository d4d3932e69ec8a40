import type { Draft } from "../draft";
import type { FunctionCall } from "../functionCall";
import { type StorePlace, toStoreKey } from "../storePlace";

/** The table with the accounts that a store has connected, apart from 99Envios. No device reads it. */
const ACCOUNT_TABLE = "connector-accounts";

/** What is shown to each connector for the store's account, encrypted. */
type SealedAccess = Record<string, string>;

type Call = Pick<FunctionCall, "draft" | "secrets">;

export function keepConnectorAccess(call: Call, place: StorePlace, providerId: string, access: string): void {
  const known = call.draft.get<SealedAccess>(ACCOUNT_TABLE, toStoreKey(place));
  call.draft.set(ACCOUNT_TABLE, toStoreKey(place), { ...known, [providerId]: call.secrets.seal(access) });
}

export function openConnectorAccess(call: Call, place: StorePlace, providerId: string): string {
  const { [providerId]: sealed = "" } = call.draft.get<SealedAccess>(ACCOUNT_TABLE, toStoreKey(place)) ?? {};
  return sealed && call.secrets.open(sealed);
}

export function forgetConnectorAccess(draft: Draft, place: StorePlace, providerId: string): void {
  const known = draft.get<SealedAccess>(ACCOUNT_TABLE, toStoreKey(place));
  if (!known) return;
  const { [providerId]: _left, ...others } = known;
  draft.set(ACCOUNT_TABLE, toStoreKey(place), others);
}

export function forgetConnectors(draft: Draft, place: StorePlace): void {
  draft.delete(ACCOUNT_TABLE, toStoreKey(place));
}
