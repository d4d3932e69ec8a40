import { listQueuedChanges } from "../../local-first/outboxQueue";
import type { SyncRun } from "../../local-first/sync/syncLoop";
import { showNotification } from "../services/notices";

/** The changes that the last problem left. */
let knownTrouble = "";

/** Tells a person who asked how sending went. Otherwise only of problems, and of the same changes once. */
export async function tellSyncOutcome(storeId: string, run: SyncRun): Promise<void> {
  const problem = describeProblem(run);
  if (!problem) {
    if (run.isForPerson) showNotification(describeSuccess(run));
    return;
  }
  const queue = await listQueuedChanges(storeId).catch(() => []);
  const trouble = queue
    .map(({ clientMutationId }) => clientMutationId)
    .sort()
    .join("|");
  if (run.isForPerson || trouble !== knownTrouble) showNotification(problem, "error");
  knownTrouble = trouble;
}

function describeProblem({ conflicts, skipped, failed }: SyncRun): string {
  if (conflicts) return "Hay conflictos de sincronizacion. Revisa stock y vuelve a intentar.";
  if (skipped) return "Algunas operaciones locales aun no tienen sincronizador seguro.";
  if (!failed) return "";
  return "No se pudo sincronizar en segundo plano. Quorvi conservara el pendiente y reintentara automaticamente.";
}

function describeSuccess({ synced }: SyncRun): string {
  return synced
    ? `Sincronizacion local completada: ${synced} operacion(es).`
    : "No hay operaciones locales pendientes.";
}
