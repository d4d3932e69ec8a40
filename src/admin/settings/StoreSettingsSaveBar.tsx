/*
 * Renders the state of the settings form and its submit button. Unsaved changes come from two
 * sources, the form's flag in the props and the premium flag behind a hook, and either one is
 * enough to switch text, button and update block together.
 */
import { usePremiumSettingsDirty } from "../../store-settings/unsavedSettings";
import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";
import { useShownPublication } from "./shownPublication";

interface StoreSettingsSaveBarProps {
  hasUnsavedSettings: boolean;
  isSaving: boolean;
}

/** Shows the button to save. While there are unsaved changes, it holds back updates of the application. */
export function StoreSettingsSaveBar({ hasUnsavedSettings, isSaving }: StoreSettingsSaveBarProps) {
  const isPremiumDirty = usePremiumSettingsDirty();
  // A publication without a label, or none at all, falls back to the general text.
  const savingLabel = useShownPublication(({ publication }) => publication?.label) ?? "Guardando cambios";
  const isDirty = hasUnsavedSettings || isPremiumDirty;
  // React leaves out an attribute that is undefined, so saved settings carry no block at all.
  return (
    <div
      data-quorvi-update-block={isDirty ? "true" : undefined}
      className="flex flex-wrap items-center gap-x-3 gap-y-2"
    >
      <p role="status" className="grow basis-[8rem] text-muted text-small">
        {isDirty ? "Hay cambios pendientes por guardar." : "La configuración está guardada."}
      </p>
      <QuorviPrimaryButton type="submit" disabled={!isDirty} loading={isSaving} className="grow sm:grow-0">
        {isSaving ? savingLabel : "Guardar cambios"}
      </QuorviPrimaryButton>
    </div>
  );
}
