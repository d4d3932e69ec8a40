import { create } from "zustand";
import { hasSameContent } from "../../core/rules/fingerprint";
import type { StoreSettingsForm } from "./storeSettingsForm";

export interface SettingsChanges {
  storeId: string;
  baseline: StoreSettingsForm;
  form: StoreSettingsForm;
}

/** Outlives the screen: who looks something up on another page finds what was typed still there. */
export const useDrafts = create<{ draft?: SettingsChanges; isSaving: boolean }>(() => ({ isSaving: false }));

/** At the account's end: nothing of it may wait in the next one's settings, nor hold up its updates. */
export function forgetSettingsDraft(): void {
  useDrafts.setState({ draft: undefined });
}

/** For whoever is about to load the page anew, whatever it shows. Of another store, nobody would find what is meant. */
export function hasUnsavedSettings(storeId: string): boolean {
  const { draft } = useDrafts.getState();
  return draft?.storeId === storeId && !hasSameContent(draft.form, draft.baseline);
}
