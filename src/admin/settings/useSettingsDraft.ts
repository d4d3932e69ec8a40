import { useMemo, useRef } from "react";
import { hasPaymentChanges, usePaymentDraft } from "../../catalog/payments/paymentDraft";
import type { StoreRecord } from "../../core/rules/accountRecords";
import { hasSameContent } from "../../core/rules/fingerprint";
import { rememberLast } from "../../core/runtime/rememberLast";
import { layChanges } from "../../store-settings/layChanges";
import type { SavePayments, SettingsSectionProps } from "../../store-settings/settingsSection";
import { forgetSettingsDraft, type SettingsChanges, useKeptForm } from "./keptDraft";
import { type SettingsServices, saveSettingsForm } from "./saveSettingsForm";
import { type DevicePreferences, readStoreSettings, type StoreSettingsForm } from "./storeSettingsForm";

/** The result is remembered, because the store is usually unchanged when somebody returns to the administration. */
const readSaved = rememberLast(({ store, ...device }: DevicePreferences & { store: StoreRecord }) =>
  readStoreSettings(store, device),
);

const setDraft = (next: (current?: SettingsChanges) => SettingsChanges | undefined) =>
  useKeptForm.setState(({ draft }) => ({ draft: next(draft) }));

/**
 * Returns the settings while somebody edits them. Untouched fields follow the store when it is changed elsewhere.
 * Edited ones keep what was typed until it is saved or discarded, or another store is edited.
 */
export function useSettingsDraft(store: StoreRecord, device: DevicePreferences, services: SettingsServices) {
  const { draft, isSaving } = useKeptForm();
  const savePayments = useRef<SavePayments>(undefined);
  const saved = readSaved({ store, ...device });
  const form = useMemo(() => layDraft(draft, store.id, saved), [draft, store.id, saved]);

  const change: SettingsSectionProps<StoreSettingsForm>["change"] = (patch) =>
    setDraft((current) => {
      const before = layDraft(current, store.id, saved);
      const changes = typeof patch === "function" ? patch(before) : patch;
      return { storeId: store.id, baseline: saved, form: { ...before, ...changes } };
    });

  const hasFormChanges = useMemo(() => !hasSameContent(form, saved), [form, saved]);
  const arePaymentsChanged = usePaymentDraft((payments) => hasPaymentChanges(payments, store.id));

  /** Resolves to false when something still has to be saved. */
  const save = async (): Promise<boolean> => {
    if (isSaving) return false;
    useKeptForm.setState({ isSaving: true });
    const saveFirst = arePaymentsChanged ? () => requireSave(savePayments.current)() : undefined;
    const isSaved = await saveSettingsForm({ storeId: store.id, baseline: saved, form, saveFirst }, services);
    // What was typed while saving was running stays unsaved.
    if (isSaved) {
      setDraft((current) =>
        current?.storeId === store.id ? { ...current, baseline: layChanges(form, saved, current.baseline) } : current,
      );
    }
    useKeptForm.setState({ isSaving: false });
    return isSaved;
  };

  return {
    form,
    change,
    save,
    isSaving,
    arePaymentsChanged,
    hasChanges: hasFormChanges || arePaymentsChanged,
    discard: forgetSettingsDraft,
    registerPaymentsSave: (next?: SavePayments) => {
      savePayments.current = next;
    },
  };
}

function requireSave(savePayments: SavePayments | undefined): SavePayments {
  if (savePayments) return savePayments;
  throw new Error("Los metodos de pago aun no estan listos para guardar.");
}

function layDraft(draft: SettingsChanges | undefined, storeId: string, saved: StoreSettingsForm): StoreSettingsForm {
  return draft?.storeId === storeId ? layChanges(draft.form, draft.baseline, saved) : saved;
}

export type SettingsDraft = ReturnType<typeof useSettingsDraft>;
