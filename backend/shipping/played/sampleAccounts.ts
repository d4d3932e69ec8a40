import { checkCredential, hashCredential } from "../../../src/admin/team/profileCredential";
import type { Draft, RowReader } from "../../draft";
import { toAccountKey } from "../carrierAccounts";

/** An account with the aggregator, created on its portal. */
export interface CarrierAccount {
  email: string;
  passwordHash: string;
}

/** An account that exists from the start. The portal's first page shows it. */
export const sampleAccount = {
  email: "tienda@envios.example",
  password: "Envios-2026",
};

/** A key for every connector that takes one. The portal's first page shows it, too. */
export const sampleApiKey = "clave-de-prueba-2026";

const ACCOUNT_TABLE = "carrier-accounts";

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
