import { create } from "zustand";
import { forgetPaymentDraft, hasPaymentChanges, usePaymentDraft } from "../../catalog/payments/paymentDraft";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { StoreSettingsForm } from "./storeSettingsForm";

export interface SettingsChanges {
  storeId: string;
  baseline: StoreSettingsForm;
  form: StoreSettingsForm;
}

interface KeptForm {
  draft?: SettingsChanges;
  isSaving: boolean;
}

/** Outlives the screen: who looks something up on another page finds what was typed still there. */
export const useKeptForm = create<KeptForm>(() => ({ isSaving: false }));

/** At the account's end: nothing of it may wait in the next one's settings, nor hold up its updates. */
export function forgetSettingsDraft(): void {
  useKeptForm.setState({ draft: undefined });
  forgetPaymentDraft();
}

/** For whoever is about to load the page anew, whatever it shows. Of another store, nobody would find what is meant. */
export function hasUnsavedSettings(storeId: string): boolean {
  const { draft } = useKeptForm.getState();
  const hasFormChanges = draft?.storeId === storeId && !hasSameContent(draft.form, draft.baseline);
  return hasFormChanges || hasPaymentChanges(usePaymentDraft.getState(), storeId);
}
