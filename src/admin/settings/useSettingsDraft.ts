import { useMemo } from "react";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasSameContent } from "../../core/rules/fingerprint";
import { type SettingsChanges, useDrafts } from "./keptDraft";
import { layChanges } from "./layChanges";
import { type SettingsServices, saveSettingsForm } from "./saveSettingsForm";
import { type DevicePreferences, readStoreSettings, type StoreSettingsForm } from "./storeSettingsForm";

const setDraft = (next: (current?: SettingsChanges) => SettingsChanges | undefined) =>
  useDrafts.setState(({ draft }) => ({ draft: next(draft) }));

/**
 * The settings while somebody edits them. Fields that nobody touched follow the store, whoever changes it; the others keep
 * what was typed until it is saved or thrown away, or another store is edited.
 */
export function useSettingsDraft(store: StoreRecord, device: DevicePreferences, services: SettingsServices) {
  const { draft, isSaving } = useDrafts();
  const saved = useMemo(() => readStoreSettings(store, device), [store, device]);
  const form = useMemo(() => layDraft(draft, store.id, saved), [draft, store.id, saved]);

  const change = (patch: Partial<StoreSettingsForm>) =>
    setDraft((current) => ({
      storeId: store.id,
      baseline: saved,
      form: { ...layDraft(current, store.id, saved), ...patch },
    }));

  const save = async () => {
    if (isSaving) return;
    useDrafts.setState({ isSaving: true });
    const isSaved = await saveSettingsForm({ storeId: store.id, baseline: saved, form }, services);
    // What was typed while it ran is still to be saved.
    if (isSaved) {
      setDraft((current) =>
        current?.storeId === store.id ? { ...current, baseline: layChanges(form, saved, current.baseline) } : current,
      );
    }
    useDrafts.setState({ isSaving: false });
  };

  const hasChanges = useMemo(() => !hasSameContent(form, saved), [form, saved]);
  return { form, change, save, isSaving, hasChanges, discard: () => setDraft(() => undefined) };
}

function layDraft(draft: SettingsChanges | undefined, storeId: string, saved: StoreSettingsForm): StoreSettingsForm {
  return draft?.storeId === storeId ? layChanges(draft.form, draft.baseline, saved) : saved;
}

export type SettingsDraft = ReturnType<typeof useSettingsDraft>;
