import { hasUnsavedSettings } from "../../admin/settings/keptDraft";
import { getModalEditableTarget } from "../../ui/modal/modalKeyboardGeometry";
import { useSession } from "../state/session";
import { getActiveStoreId } from "../state/storeViews";

/** What a reload of the page would interrupt. */
export type AppUpdateBlockState = "" | "editing" | "saving";

/** Forms carry this mark from their first letter to their last, since a field without the focus looks finished. */
const OPEN_FORM = '[data-quorvi-update-block="true"]';
const BUSY_ELEMENT = '[aria-busy="true"]:not([data-quorvi-app-update-control="true"])';

export function getAppUpdateBlockState({ syncing }: { syncing: boolean }): AppUpdateBlockState {
  if (syncing) return "saving";
  if (hasUnsavedSettings(getActiveStoreId(useSession.getState())) || isTyping()) return "editing";
  return document.querySelector(`${OPEN_FORM}, ${BUSY_ELEMENT}`) ? "saving" : "";
}

/** An empty search field, in which the cursor rests at the counter, has nothing to lose. */
function isTyping(): boolean {
  const field = getModalEditableTarget(document.activeElement);
  return field !== null && !(field instanceof HTMLInputElement && field.type === "search" && field.value === "");
}

export function getAppUpdateBlockMessage(state: AppUpdateBlockState): string {
  return state === "editing"
    ? "Termina o guarda lo que estas editando antes de actualizar Quorvi."
    : "Espera a que Quorvi termine de guardar o sincronizar antes de actualizar.";
}
