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
 * How buyers pay stands apart from the store's record, and is saved through functions of its own. What was typed outlives the
 * screen: who looks something up on another page finds it still there.
 */
export const usePaymentDraft = create<PaymentDraft>(() => ({}));

export function forgetPaymentDraft(): void {
  usePaymentDraft.setState({ changes: undefined });
}

export function hasPaymentChanges({ changes }: PaymentDraft, storeId: string): boolean {
  return changes?.storeId === storeId && !haveSameSettings(changes.settings, changes.baseline);
}
