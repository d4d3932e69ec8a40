/*
 * Writes a finished report as a few lines of plain text, from counts to a recommended next step.
 * It reads the report alone, so its error texts are the ones already redacted there.
 */
import { getSyncModuleLabel } from "./syncCenterLabels";
import type { LocalPendingSyncReport } from "./syncReport";

/**
 * Keeps the message short. The first errors in the report's order are shown, not the gravest.
 */
const SHOWN_ERRORS = 3;

/** For a chat with support. */
export function buildLocalSyncSummaryText(report: LocalPendingSyncReport): string {
  const { generatedAt, counts, byModule, items } = report;
  const modules = Object.entries(byModule).map(([module, count]) => `${getSyncModuleLabel(module)}: ${count}`);
  // Filtered before the cut, so items without an error don't use up the places.
  const errors = items.filter(({ lastError }) => lastError).slice(0, SHOWN_ERRORS);
  return [
    "Quorvi - Resumen de sincronizacion local",
    `Fecha: ${generatedAt}`,
    `Pendientes: ${counts.pending}`,
    `Fallidos: ${counts.failed}`,
    `Revision manual: ${counts.manualReview}`,
    `Bloqueados: ${counts.blocked}`,
    `Modulos afectados: ${modules.join(", ") || "Sin modulos afectados"}`,
    "Errores principales:",
    ...errors.map(({ moduleLabel, lastError }) => `- ${moduleLabel}: ${lastError}`),
    ...(errors.length === 0 ? ["- Sin errores registrados"] : []),
    `Siguiente accion recomendada: ${recommendAction(counts)}`,
  ].join("\n");
}

/**
 * The first condition that holds wins: with 1 to review and 2 failed, it asks for the review,
 * because a person should look before anything is retried.
 */
function recommendAction({ manualReview, failed, pending }: LocalPendingSyncReport["counts"]): string {
  if (manualReview > 0) return "Revisar manualmente los casos marcados antes de reintentar.";
  if (failed > 0) return "Reintentar cuando haya conexion estable o enviar este diagnostico a soporte.";
  return pending > 0 ? "Sincronizar pendientes cuando haya conexion." : "No hay pendientes activos.";
}
