/*
 * Lays out a finished restore preview and leaves the decision to its caller. Counts come first,
 * then the entries that can't be restored, then the rows that can, each marked as new or as an
 * update by whether it has a matchId. It keeps no state of its own: the caller runs the restore
 * and reports it through isRestoring, which also closes the ways out of the dialog.
 */
import { firstText } from "../../core/rules/text";
import { QuorviPrimaryButton, QuorviSecondaryButton } from "../../ui/controls/QuorviButtons";
import { QuorviStatusBadge } from "../../ui/controls/QuorviStatusBadge";
import { FileSummary } from "../../ui/FileSummary";
import { ModalActions } from "../../ui/modal/ModalActions";
import { QuorviModal } from "../../ui/modal/QuorviModal";
import type { CustomerWords } from "../screen/customerWords";
import type { CustomerRestorePreview } from "./customerRestore";

/**
 * With nine errors, eight are listed and a line says that there are more; with exactly eight that
 * line stays away.
 */
const SHOWN_ERRORS = 8;
/**
 * Shortens the list alone. With 40 rows it shows 12, while the figures above it still come from
 * the whole preview.
 */
const SHOWN_ROWS = 12;

interface RestorePreviewDialogProps {
  /**
   * An entry with errors stands in errors and not in rows, so a file can fill either list, both or
   * none.
   */
  preview: CustomerRestorePreview;
  words: CustomerWords;
  /**
   * While true, the modal gets no onClose and the cancel button is disabled, so the dialog can't
   * be left through them halfway through the writing.
   */
  isRestoring: boolean;
  /**
   * Out of reach while rows is empty, as with a file that holds nothing but errors.
   */
  onRestore: () => void;
  /**
   * Serves both the modal's own way of closing and the cancel button.
   */
  onClose: () => void;
}

/** Shows what a file would change, before anything is written. */
export function RestorePreviewDialog({ preview, words, isRestoring, onRestore, onClose }: RestorePreviewDialogProps) {
  // Two rows for the same new customer add one to newCount, so the counts are of customers rather
  // than of lines in the file.
  const { fileName, total, rows, errors, newCount, updateCount } = preview;
  return (
    <QuorviModal
      isOpen
      title={`Restaurar ${words.many}`}
      maxWidth="max-w-3xl"
      mobileFull
      backLayerId="crm:restore-preview"
      backLayerLabel={`Restaurar ${words.many}`}
      backLayerPriority={930}
      onClose={isRestoring ? undefined : onClose}
    >
      <div data-quorvi-update-block="true" className="flex min-h-full flex-col gap-4">
        <FileSummary
          fileName={fileName}
          note={`${total} filas leídas. No se borrará ningún ${words.one} existente.`}
          figures={[
            ["Nuevos", newCount],
            ["Actualizan", updateCount],
            ["Errores", errors.length],
          ]}
        />
        {errors.length > 0 && (
          <div className="rounded-control bg-bad-ground px-3 py-2 text-bad text-small">
            {errors.slice(0, SHOWN_ERRORS).map((row, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the file was read once
              <p key={place}>
                {place + 1}. {row.errors.join(" ")}
              </p>
            ))}
            {errors.length > SHOWN_ERRORS && <p>Hay mas errores ocultos en la vista previa.</p>}
          </div>
        )}
        {rows.length > 0 && (
          <ul className="divide-y divide-line rounded-card border border-line">
            {rows.slice(0, SHOWN_ROWS).map(({ id, payload, matchId, matchName }, place) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: several rows can be for everybody's one customer
              <li key={`${id}:${place}`} className="flex items-center justify-between gap-3 px-3 py-2">
                <div className="min-w-0">
                  <p className="truncate font-medium">{payload.name}</p>
                  <p className="truncate text-muted text-small tabular-nums">
                    {firstText(payload.email, payload.phone, payload.document)}
                  </p>
                  {/* Warns when a row matches a customer of another name, whom it would overwrite. */}
                  {matchName && matchName !== payload.name && (
                    <p className="truncate text-small text-warn">Ahora: {matchName}</p>
                  )}
                </div>
                <QuorviStatusBadge tone={matchId ? "neutral" : "success"}>
                  {matchId ? "Actualiza" : "Nuevo"}
                </QuorviStatusBadge>
              </li>
            ))}
          </ul>
        )}
        <ModalActions className="mt-auto">
          <QuorviSecondaryButton disabled={isRestoring} onClick={onClose}>
            Cancelar
          </QuorviSecondaryButton>
          <QuorviPrimaryButton loading={isRestoring} disabled={rows.length === 0} onClick={onRestore}>
            Restaurar
          </QuorviPrimaryButton>
        </ModalActions>
      </div>
    </QuorviModal>
  );
}
