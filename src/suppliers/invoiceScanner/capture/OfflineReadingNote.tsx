import type { OfflinePreparation } from "./useReaderReadiness";

/** Whether photos and PDFs can be read when the network is gone. It keeps nobody from reading now. */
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
      const counts = totalCount > 0 ? ` (${cachedCount} de ${totalCount} activos verificados)` : "";
      return `No se pudo completar la preparación offline${counts}. El escaneo seguirá disponible con conexión.`;
    }
    default:
      return "La preparación offline del OCR no está disponible todavía. Mantén conexión para escanear.";
  }
}
