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

/**
 * The settings being edited. They are kept when the screen closes, so people who look something up on another page find
 * what they typed.
 */
export const useKeptForm = create<KeptForm>(() => ({ isSaving: false }));

/**
 * Discards the unsaved settings when the account signs out, so that they neither appear in the next account's settings
 * nor hold back an update.
 */
export function forgetSettingsDraft(): void {
  useKeptForm.setState({ draft: undefined });
  forgetPaymentDraft();
}

/**
 * Returns true when the store has unsaved settings. Ask before reloading the page. Unsaved settings of another store
 * don't count, because the person couldn't find them.
 */
export function hasUnsavedSettings(storeId: string): boolean {
  const { draft } = useKeptForm.getState();
  const hasFormChanges = draft?.storeId === storeId && !hasSameContent(draft.form, draft.baseline);
  return hasFormChanges || hasPaymentChanges(usePaymentDraft.getState(), storeId);
}
