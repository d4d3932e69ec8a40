import { create } from "zustand";
import { type CatalogPaymentSettings, haveSameSettings } from "./checkoutSettings";

interface PaymentChanges {
  storeId: string;
  baseline: CatalogPaymentSettings;
  settings: CatalogPaymentSettings;
}

interface PaymentDraft {
  changes?: PaymentChanges;
}

/**
 * The unsaved changes to the payment settings. These aren't part of the store's record, and are saved through functions
 * of their own. The changes are kept while another page is open.
 */
export const usePaymentDraft = create<PaymentDraft>(() => ({}));

export function forgetPaymentDraft(): void {
  usePaymentDraft.setState({ changes: undefined });
}

export function hasPaymentChanges({ changes }: PaymentDraft, storeId: string): boolean {
  return changes?.storeId === storeId && !haveSameSettings(changes.settings, changes.baseline);
}
