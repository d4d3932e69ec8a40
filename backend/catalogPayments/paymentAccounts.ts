import {
  type CatalogPaymentSettings,
  defaultCatalogPaymentSettings,
} from "../../src/catalog/payments/checkoutSettings";
import type { CatalogPaymentConnection } from "../../src/catalog/payments/paymentProviders";
import type { CatalogBankAccount } from "../../src/catalog/payments/transferMethods/transferMethod";
import type { Draft, RowReader } from "../draft";
import { type StorePlace, toStoreKey } from "../storePlace";

/** A store's account at a gateway: what the screens know about it, and its keys. */
export interface KeptConnection extends CatalogPaymentConnection {
  environment: "sandbox" | "production";
  /** The gateway's credentials by name, encrypted by `SecretBox`. */
  sealedCredentials: string;
}

/** A way to transfer money: what the screens know about it, and its encrypted numbers. */
export interface KeptTransferMethod extends CatalogBankAccount {
  sealedNumbers: string;
}

export type TransferNumber = "number" | "transferKey" | "holderDocument";

/** How a store takes money from its buyers. No client reads this record: functions answer with masked numbers. */
export interface PaymentAccounts {
  settings: CatalogPaymentSettings;
  /** At most one for each gateway. */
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
