/*
 * Lets the person generate the agent's PDF from the import in the editor, as one of the panel's
 * tasks.
 */
import { useStore } from "zustand";
import { AgentPdfPanel } from "../../AgentPdfPanel";
import { generateImportAgentPdf } from "../../generateAgentPdf";
import type { ImportPartProps } from "../importPanel";
import { readImportHistory, runImportTask } from "../panelState";

export function AgentTab({ panel }: ImportPartProps) {
  const busy = useStore(panel.store, (state) => state.busy);
  const generate = () =>
    runImportTask(panel, "agent_pdf", async () => {
      const { activeInventory, showNotification } = panel.getShell();
      // Reads the draft when the task runs, so edits that aren't saved yet are in the PDF.
      await generateImportAgentPdf(panel.store.getState().draft, { inventory: activeInventory, showNotification });
      await readImportHistory(panel);
    });
  // Any running task disables the button, but only this one shows as generating.
  return <AgentPdfPanel isGenerating={busy === "agent_pdf"} disabled={busy !== ""} onGenerate={generate} />;
}
