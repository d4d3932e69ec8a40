/*
 * Draws the three controls shown while the bottom bar is being edited: leave without saving, open
 * the page picker, and save. It keeps no state of its own. Each press calls a method of the bar
 * object it is given, and the changed draft comes back through the same object on the next render.
 */
import { Check, ListPlus, X } from "lucide-react";
import { useQuorviLanguage } from "../../../core/preferences/QuorviLanguageProvider";
import { QuorviLoadingSpinner } from "../../../ui/controls/QuorviLoadingSpinner";
import type { BottomBar } from "./useBottomBarEditor";

const BUTTON = "min-h-11 min-w-11 shrink-0 rounded-control disabled:cursor-wait disabled:opacity-50";

/** Tools above the bottom bar while it is being changed. */
export function BottomBarToolbar({ bar }: { bar: BottomBar }) {
  const { translate } = useQuorviLanguage();
  // Disables the picker and save buttons while a save runs, so the list being written isn't edited
  // or sent twice. Cancel stays enabled, because leaving a slow save is allowed.
  const { isSaving } = bar;
  const cancel = translate("Cancelar", "Cancel");
  // Serves as both the spoken name and the tooltip of the save button during a save, when a
  // spinner replaces the check mark.
  const saving = translate("Guardando accesos", "Saving shortcuts");
  return (
    <div
      data-quorvi-bottom-nav-inline-toolbar="true"
      className="pointer-events-none fixed inset-x-0 bottom-[calc(4.35rem+var(--quorvi-mobile-safe-bottom))] z-212 flex justify-center px-3 md:hidden in-[.quorvi-modal-open]:hidden"
    >
      <div className="pointer-events-auto flex max-w-full items-center gap-1 rounded-card bg-ink p-1 text-app shadow-lg">
        <button type="button" onClick={bar.cancel} aria-label={cancel} title={cancel} className={BUTTON}>
          <X size={18} className="mx-auto" aria-hidden />
        </button>
        <button
          type="button"
          disabled={isSaving}
          onClick={() => bar.setIsPickerOpen(true)}
          className={`${BUTTON} flex min-w-0 shrink items-center gap-2 px-3 font-semibold`}
        >
          <ListPlus size={16} className="shrink-0" aria-hidden />
          <span className="min-w-0 truncate">{translate("Añadir o quitar accesos", "Add or remove shortcuts")}</span>
        </button>
        <button
          type="button"
          disabled={isSaving}
          aria-busy={isSaving}
          aria-label={isSaving ? saving : translate("Terminar edición", "Finish editing")}
          title={isSaving ? saving : translate("Listo", "Done")}
          onClick={bar.saveQuickNavItems}
          className={`${BUTTON} grid place-items-center bg-app text-ink`}
        >
          {isSaving ? <QuorviLoadingSpinner size={18} /> : <Check size={18} aria-hidden />}
        </button>
      </div>
    </div>
  );
}
