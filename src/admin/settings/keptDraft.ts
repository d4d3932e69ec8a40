import { create } from "zustand";
import { type CatalogPaymentSettings, haveSameSettings } from "../../catalog/payments/checkoutSettings";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { StoreSettingsForm } from "./storeSettingsForm";

export interface SettingsChanges {
  storeId: string;
  baseline: StoreSettingsForm;
  form: StoreSettingsForm;
}

/** How buyers pay stands apart from the store's record, and is saved through functions of its own. */
interface PaymentChanges {
  storeId: string;
  baseline: CatalogPaymentSettings;
  settings: CatalogPaymentSettings;
}

interface Drafts {
  draft?: SettingsChanges;
  payments?: PaymentChanges;
  isSaving: boolean;
}

/** Outlives the screen: who looks something up on another page finds what was typed still there. */
export const useDrafts = create<Drafts>(() => ({ isSaving: false }));

/** At the account's end: nothing of it may wait in the next one's settings, nor hold up its updates. */
export function forgetSettingsDraft(): void {
  useDrafts.setState({ draft: undefined, payments: undefined });
}

export function hasPaymentChanges({ payments }: Drafts, storeId: string): boolean {
  return payments?.storeId === storeId && !haveSameSettings(payments.settings, payments.baseline);
}

/** For whoever is about to load the page anew, whatever it shows. Of another store, nobody would find what is meant. */
export function hasUnsavedSettings(storeId: string): boolean {
  const drafts = useDrafts.getState();
  const { draft } = drafts;
  const hasFormChanges = draft?.storeId === storeId && !hasSameContent(draft.form, draft.baseline);
  return hasFormChanges || hasPaymentChanges(drafts, storeId);
}
