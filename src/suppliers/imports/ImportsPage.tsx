import { RefreshCw, Ship } from "lucide-react";
import { useEffect, useLayoutEffect, useRef, useState } from "react";
import { useStore } from "zustand";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { ScreenLoading } from "../../ui/ScreenLoading";
import { keepEditorDraft } from "./editor/editorDraft";
import { ImportEditor } from "./editor/ImportEditor";
import type { ImportPanel } from "./editor/importPanel";
import { openNewImportEditor } from "./editor/openEditor";
import { createImportPanel, showImports } from "./editor/panelState";
import type { ImportsShell } from "./importsShell";
import { ImportList } from "./list/ImportList";
import { InventoryOffer } from "./reception/InventoryOffer";

/** Merchandise from abroad: what it costs once it is here, and whether that pays. */
export function ImportsPage({ shell }: { shell: ImportsShell }) {
  const panel = useImportPanel(shell);
  const imports = useStore(panel.store, (state) => state.imports);
  const isEditorOpen = useStore(panel.store, (state) => state.isEditorOpen);
  return (
    <div className="mx-auto flex max-w-7xl flex-col gap-4 p-3 sm:p-4">
      <header className="flex flex-wrap items-start gap-x-4 gap-y-3">
        <div className="min-w-0 flex-1 basis-72">
          <p className="text-muted text-small">Operación internacional</p>
          <h1 className="flex items-center gap-2 font-semibold text-title">
            <Ship size={21} strokeWidth={1.8} aria-hidden className="shrink-0 text-muted" />
            Importaciones
          </h1>
          <p className="max-w-prose text-muted text-small">
            Costo aterrizado, rentabilidad, PDF para agente y recepción controlada.
          </p>
        </div>
        <div className="grid flex-auto grid-cols-[auto_1fr] gap-2 sm:flex-none">
          <QuorviSecondaryButton icon={RefreshCw} onClick={() => refreshImports(panel)}>
            Actualizar
          </QuorviSecondaryButton>
          <QuorviPrimaryButton disabled={!imports} onClick={() => openNewImportEditor(panel)}>
            Nueva importación
          </QuorviPrimaryButton>
        </div>
      </header>
      {imports ? <ImportList panel={panel} imports={imports} /> : <ScreenLoading label="Cargando importaciones..." />}
      {isEditorOpen && <ImportEditor panel={panel} shell={shell} />}
      <InventoryOffer panel={panel} />
    </div>
  );
}

function useImportPanel(shell: ImportsShell): ImportPanel {
  const newest = useRef(shell);
  const [panel] = useState(() => createImportPanel(() => newest.current));
  useLayoutEffect(() => {
    newest.current = shell;
  });
  const { followImports } = shell;
  useEffect(() => followImports((imports) => showImports(panel, imports)), [followImports, panel]);
  useEffect(() => keepEditorDraft(panel), [panel]);
  return panel;
}

async function refreshImports(panel: ImportPanel): Promise<void> {
  const { refreshImports: read, showNotification } = panel.getShell();
  const { imports, source } = await read();
  showImports(panel, imports);
  if (source === "cloud") return showNotification("Importaciones sincronizadas.");
  if (source === "device") return showNotification("Importaciones actualizadas desde este dispositivo.");
  showNotification("No se pudo consultar la nube. Tus importaciones locales siguen disponibles.", "error");
}
