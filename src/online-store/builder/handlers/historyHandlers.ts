import { importPremiumBuilderDraft, type PremiumDraftImport } from "../drafts/importDraft";
import { serializePremiumBuilderDraftFile } from "../drafts/portableDraft";
import { clearPremiumRestorePoints, savePremiumRestorePoints } from "../drafts/restorePointStorage";
import {
  addPremiumRestorePoint,
  BEFORE_RESTORING,
  createPremiumRestorePoint,
  restorePremiumDraft,
} from "../drafts/restorePoints";
import { isSameDesign } from "../drafts/sameDesign";
import { commitDraft, isDraftChanged } from "../editingSession";
import { getHistoryScope } from "../historyScope";
import { type Designer, edit, readBuilder } from "./designer";

/** Makes a restore point of the draft, usually before a big change, or of another configuration. */
export function keepPoint({ session, getProps }: Designer, label: string, source = "manual", config?: object): void {
  const { restorePoints, draft, store } = session.getState();
  const points = addPremiumRestorePoint(restorePoints, config ?? draft, store, { label, source });
  session.setState({ restorePoints: points });
  // If the device can't store the points, they still exist while the designer is open.
  savePremiumRestorePoints(getHistoryScope(getProps()), points, store);
}

/**
 * Makes a restore point of unsaved work before another design takes its place. One that has a point already gets no
 * second: whoever looks through the history would push the oldest designs out of it. The chosen one stays in any case.
 */
function keepUnsaved(designer: Designer, chosenId: string): void {
  const { session } = designer;
  const { restorePoints, draft } = session.getState();
  if (!isDraftChanged(session.getState())) return;
  if (restorePoints.some(({ snapshot }) => isSameDesign(snapshot, draft))) return;
  keepPoint(designer, "Cambios sin guardar", BEFORE_RESTORING);
  const chosen = restorePoints.find(({ id }) => id === chosenId);
  const points = session.getState().restorePoints;
  if (chosen && !points.some(({ id }) => id === chosenId)) {
    session.setState({ restorePoints: points.with(-1, chosen) });
  }
}

/** Handlers for returning to an earlier draft, and for exporting and importing a design. */
export const createHistoryHandlers = (designer: Designer) => {
  const { session, getProps } = designer;
  return {
    onCreateRestorePoint: (label: string) => keepPoint(designer, label),
    onRestore(pointId: string) {
      const { restorePoints, draft, store } = session.getState();
      const restored = restorePremiumDraft(restorePoints, pointId, draft, store);
      if (!restored) return session.setState({ notice: "No se pudo restaurar ese punto local." });
      keepUnsaved(designer, pointId);
      const notice = "Punto restaurado al borrador local.";
      session.setState((current) => ({
        ...commitDraft(current, () => restored),
        selectedId: "",
        preview: undefined,
        notice,
      }));
    },
    onClearHistory() {
      clearPremiumRestorePoints(getHistoryScope(getProps()));
      const { draft, store } = session.getState();
      const point = createPremiumRestorePoint(draft, store, { label: "Estado actual", source: "inicial" });
      session.setState({ restorePoints: [point], notice: "Historial local del dispositivo limpiado." });
    },
    onExportDraft(): string {
      const { draft, store } = session.getState();
      return serializePremiumBuilderDraftFile(readBuilder(designer), draft, store);
    },
    onImportDraft(text: string): PremiumDraftImport {
      const { draft, store } = session.getState();
      const result = importPremiumBuilderDraft(text, draft, store);
      if (!result.ok) return result;
      keepPoint(designer, "Antes de importar borrador portable", "antes-importar-borrador");
      const notice = "Borrador portable importado localmente. Revisa y guarda si quieres conservarlo.";
      edit(designer, () => result.builder, { selectedId: "", preview: undefined, notice });
      return result;
    },
  };
};
