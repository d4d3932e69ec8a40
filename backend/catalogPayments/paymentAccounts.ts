import {
  type CatalogPaymentSettings,
  defaultCatalogPaymentSettings,
} from "../../src/catalog/payments/checkoutSettings";
import type { CatalogPaymentConnection } from "../../src/catalog/payments/paymentProviders";
import type { CatalogBankAccount } from "../../src/catalog/payments/transferMethods/transferMethod";
import { type StorePlace, toStoreKey } from "../accessRules";
import type { Draft, RowReader } from "../draft";

/** Of a gateway's account what its screens know, and its keys. */
export interface KeptConnection extends CatalogPaymentConnection {
  environment: "sandbox" | "production";
  /** `credentials` of the gateway by their names. Only `SecretBox` reads them. */
  sealedCredentials: string;
}

/** Of a transfer method what its screens know, and its numbers. */
export interface KeptTransferMethod extends CatalogBankAccount {
  sealedNumbers: string;
}

export type TransferNumber = "number" | "transferKey" | "holderDocument";

/** How a store takes money from its buyers. No client reads it: functions answer with the masked parts. */
export interface PaymentAccounts {
  settings: CatalogPaymentSettings;
  /** One for each gateway at most. */
  connections: KeptConnection[];
  transferMethods: KeptTransferMethod[];
}

const ACCOUNTS_TABLE = "catalog-payment-accounts";

export function readPaymentAccounts(reader: RowReader, place: StorePlace): PaymentAccounts {
  const kept = reader.get<PaymentAccounts>(ACCOUNTS_TABLE, toStoreKey(place));
  return kept ?? { settings: defaultCatalogPaymentSettings, connections: [], transferMethods: [] };
}

export function keepPaymentAccounts(draft: Draft, place: StorePlace, accounts: PaymentAccounts): void {
  draft.set(ACCOUNTS_TABLE, toStoreKey(place), accounts);
}

export function forgetPaymentAccounts(draft: Draft, place: StorePlace): void {
  draft.delete(ACCOUNTS_TABLE, toStoreKey(place));
}
