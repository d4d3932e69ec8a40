/*
 * Shows the list of imports, with the editor over it while that is open and the offer to take
 * goods into the inventory. All of these share one panel, whose store holds the imports and the
 * state of the editor. The panel is created once per mounted page and reaches the shell through a
 * getter. Imports enter the store through `showImports`, either from the subscription or from the
 * refresh button.
 */
import { RefreshCw, Ship } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { PageHead } from "../../ui/PageHead";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { keepEditorDraft } from "./editor/editorDraft";
import { ImportEditor } from "./editor/ImportEditor";
import type { ImportPanel } from "./editor/importPanel";
import { openNewImportEditor } from "./editor/openEditor";
import { createImportPanel, showImports } from "./editor/panelState";
import type { ImportsShell } from "./importsShell";
import { ImportList } from "./list/ImportList";
import { InventoryOffer } from "./reception/InventoryOffer";
import { keepCount } from "./reception/keptCount";

/** Shows what merchandise from abroad costs once it has arrived, and whether it pays off. */
export function ImportsPage({ shell }: { shell: ImportsShell }) {
  const panel = useImportPanel(shell);
  // Missing until the first `showImports`, which keeps the loading screen up and the button for a
  // new import disabled. An empty list counts as loaded.
  const imports = useStore(panel.store, (state) => state.imports);
  const isEditorOpen = useStore(panel.store, (state) => state.isEditorOpen);
  return (
    <div className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <PageHead
        data-quorvi-page-head="buttons-below"
        over="Operación internacional"
        icon={Ship}
        title="Importaciones"
        text="Costo aterrizado, rentabilidad, PDF para agente y recepción controlada."
        actions={
          <>
            <QuorviSecondaryButton icon={RefreshCw} onClick={() => refreshImports(panel)}>
              Actualizar
            </QuorviSecondaryButton>
            <QuorviPrimaryButton disabled={!imports} onClick={() => openNewImportEditor(panel)} className="grow">
              Nueva importación
            </QuorviPrimaryButton>
          </>
        }
      />
      {imports ? <ImportList panel={panel} imports={imports} /> : <ScreenLoading label="Cargando importaciones..." />}
      {isEditorOpen && <ImportEditor panel={panel} shell={shell} />}
      <InventoryOffer panel={panel} />
    </div>
  );
}

function useImportPanel(shell: ImportsShell): ImportPanel {
  const newest = useRef(shell);
  // The initializer runs only on the first render, so the panel and its open editor survive later
  // renders. It gets a getter because a shell passed directly would stay the one of that first
  // render.
  const [panel] = useState(() => createImportPanel(() => newest.current));
  // Has no dependency list, so it runs after every render, and before the effects below, which may
  // already ask the panel for its shell.
  useLayoutEffect(() => {
    newest.current = shell;
  });
  const { followImports } = shell;
  // What `followImports` returns ends the subscription. A shell that brings a new function on
  // every render would make this subscribe again each time.
  useEffect(() => followImports((imports) => showImports(panel, imports)), [followImports, panel]);
  useEffect(() => keepEditorDraft(panel), [panel]);
  useEffect(() => keepCount(panel), [panel]);
  return panel;
}

async function refreshImports(panel: ImportPanel): Promise<void> {
  const { refreshImports: read, showNotification } = panel.getShell();
  const { imports, source } = await read();
  // Comes before the source is looked at, so the list shows what was read even when the cloud
  // couldn't be reached.
  showImports(panel, imports);
  if (source === "cloud") return showNotification("Importaciones sincronizadas.");
  if (source === "device") return showNotification("Importaciones actualizadas desde este dispositivo.");
  showNotification("No se pudo consultar la nube. Tus importaciones locales siguen disponibles.", "error");
}
