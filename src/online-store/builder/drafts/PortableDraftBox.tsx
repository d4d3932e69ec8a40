/*
 * Takes a design out as JSON text and brings one in, through a single text area that holds both
 * the exported text and whatever the owner pastes. The two buttons call the handlers from the
 * props, which do the actual work, and turn the answers into one message in the status line. A
 * failed export or import leaves the text as it was, so the owner can correct it and try again.
 */
import { Download, Upload } from "lucide-react";
import { useState } from "react";
import { getUtf8ByteLength } from "../../../core/rules/recordSize";
import { CopyButton } from "../../../ui/controls/CopyButton";
import { QuorviStatusBadge } from "../../../ui/controls/QuorviStatusBadge";
import { PremiumTextArea } from "../controls/fields";
import { PanelButton } from "../controls/PanelButton";
import { PanelCard } from "../controls/panelParts";
import { DRAFT_TOO_LARGE, type PremiumDraftImport } from "./importDraft";
import { MAX_DRAFT_BYTES } from "./portableDraft";

export interface PortableDraftBoxProps {
  /** Returns the design as a text, or an empty one if that failed. */
  onExportPortableDraft: () => string;
  /**
   * Failure is reported in the answer, with ok set to false, and the box shows the error that
   * comes with it.
   */
  onImportPortableDraft: (text: string) => PremiumDraftImport;
}

/** Exports the design as a text, and imports one. */
export function PortableDraftBox({ onExportPortableDraft, onImportPortableDraft }: PortableDraftBoxProps) {
  const [text, setText] = useState("");
  const [feedback, setFeedback] = useState("");
  const exportDraft = () => {
    const exported = onExportPortableDraft();
    // An empty text is the only sign of a failed export. Returning here keeps what the text area
    // already holds.
    if (!exported) return setFeedback("No se pudo generar el borrador portable.");
    // A text of this size couldn't be imported again.
    if (getUtf8ByteLength(exported) > MAX_DRAFT_BYTES) return setFeedback(DRAFT_TOO_LARGE);
    // Filling the text area also makes the copy button appear, and a press on the import button
    // would now read this same text.
    setText(exported);
    setFeedback("Borrador JSON generado localmente. No se ha guardado ni publicado.");
  };
  const importDraft = () => {
    // The text area passes typing on after a short pause or when it is left, so this state can
    // trail what is on screen until then.
    const answer = onImportPortableDraft(text);
    if (!answer.ok) return setFeedback(answer.error || "No se pudo importar el borrador.");
    // A count that the summary lacks is shown as 0 instead of "undefined".
    const { pageCount = 0, visibleSectionCount = 0 } = answer.summary;
    setFeedback(`Borrador importado como draft: ${pageCount} paginas, ${visibleSectionCount} secciones visibles.`);
  };
  return (
    <PanelCard
      data-premium-builder-portable-draft="true"
      title="Borrador portable"
      text="Exporta o pega un JSON local del builder. Importar crea rollback automatico y queda en draft."
      aside={<QuorviStatusBadge label="Local" />}
    >
      <div className="grid grid-cols-2 gap-2">
        <PanelButton icon={Download} onClick={exportDraft}>
          Exportar
        </PanelButton>
        <PanelButton icon={Upload} onClick={importDraft}>
          Importar
        </PanelButton>
      </div>
      <PremiumTextArea
        aria-label="Borrador portable"
        placeholder="Pega aqui el JSON portable del builder premium..."
        rows={7}
        spellCheck={false}
        value={text}
        onChange={({ target }) => setText(target.value)}
        className="font-mono"
      />
      {text && (
        <CopyButton text={text} className="min-h-9! text-small">
          Copiar texto
        </CopyButton>
      )}
      <p role="status" className="text-caption text-muted empty:hidden">
        {feedback}
      </p>
    </PanelCard>
  );
}
