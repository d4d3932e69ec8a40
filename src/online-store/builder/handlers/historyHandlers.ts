import { importPremiumBuilderDraft, type PremiumDraftImport } from "../drafts/importDraft";
import { serializePremiumBuilderDraftFile } from "../drafts/portableDraft";
import { clearPremiumRestorePoints, savePremiumRestorePoints } from "../drafts/restorePointStorage";
import { addPremiumRestorePoint, createPremiumRestorePoint, restorePremiumDraft } from "../drafts/restorePoints";
import { commitDraft } from "../editingSession";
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

/** Handlers for returning to an earlier draft, and for exporting and importing a design. */
export const createHistoryHandlers = (designer: Designer) => {
  const { session, getProps } = designer;
  return {
    onCreateRestorePoint: (label: string) => keepPoint(designer, label),
    onRestore: (pointId: string) =>
      session.setState((current) => {
        const { restorePoints, draft, store } = current;
        const restored = restorePremiumDraft(restorePoints, pointId, draft, store);
        if (!restored) return { notice: "No se pudo restaurar ese punto local." };
        const notice = "Punto restaurado al borrador local.";
        return { ...commitDraft(current, () => restored), selectedId: "", preview: undefined, notice };
      }),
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
