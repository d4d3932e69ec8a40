/*
 * Turns the state of the offline preparation into one Spanish sentence, in an element whose
 * changes screen readers announce.
 */
import type { OfflinePreparation } from "./useReaderReadiness";

/** Tells whether photos and PDFs can be read without a network. Reading them now works in any case. */
export function OfflineReadingNote({ offline }: { offline: OfflinePreparation }) {
  return (
    <p role="status" className="text-muted text-small">
      {describePreparation(offline)}
    </p>
  );
}

function describePreparation({ status, cachedCount, totalCount }: OfflinePreparation): string {
  switch (status) {
    case "preparing":
      return "Preparando OCR local para usarlo sin conexión; esperando la verificación del navegador…";
    case "ready":
      return "OCR local verificado y listo para leer fotos y PDF sin conexión en este dispositivo.";
    case "incomplete": {
      // A total of 0 leaves the counts out, so the text can't say "0 de 0"; 3 of 8 adds "(3 de 8
      // activos verificados)".
      const counts = totalCount > 0 ? ` (${cachedCount} de ${totalCount} activos verificados)` : "";
      return `No se pudo completar la preparación offline${counts}. El escaneo seguirá disponible con conexión.`;
    }
    // Any status without its own case gets this text.
    default:
      return "La preparación offline del OCR no está disponible todavía. Mantén conexión para escanear.";
  }
}
