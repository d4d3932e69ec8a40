import { QuorviPrimaryButton } from "../../ui/controls/QuorviButtons";

interface StoreSettingsSaveBarProps {
  hasUnsavedSettings: boolean;
  isSaving: boolean;
}

/** No update of the application starts while there is something to save. */
export function StoreSettingsSaveBar({ hasUnsavedSettings, isSaving }: StoreSettingsSaveBarProps) {
  return (
    <div
      data-quorvi-update-block={hasUnsavedSettings ? "true" : undefined}
      className="flex items-center justify-between gap-3"
    >
      <p role="status" className="min-w-0 text-muted text-small">
        {hasUnsavedSettings ? "Hay cambios pendientes por guardar." : "La configuración está guardada."}
      </p>
      <QuorviPrimaryButton type="submit" disabled={!hasUnsavedSettings} loading={isSaving} className="shrink-0">
        {isSaving ? "Guardando cambios" : "Guardar cambios"}
      </QuorviPrimaryButton>
    </div>
  );
}
