import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncRun } from "../../local-first/sync/syncLoop";
import { isRefusedTicket } from "../../restaurant/offline/restaurantOutbox";
import { normalizeTicketItems } from "../../restaurant/tables/ticketItems";
import { showNotification } from "../services/notices";

const TICKET_NOTICE_MS = 30 * 60_000;

/** The changes that the last problem left. */
let knownTrouble: string[] = [];

/** Tells a person who asked how sending went. Otherwise it reports only problems, and the same changes once. */
export async function tellSyncOutcome(storeId: string, run: SyncRun): Promise<void> {
  const problem = describeProblem(run);
  if (!problem) {
    if (run.isForPerson) showNotification(describeSuccess(run));
    return;
  }
  const queue = await listQueuedChanges(storeId).catch(() => []);
  const trouble = queue.map(({ clientMutationId }) => clientMutationId).sort();
  const isNew = trouble.join("|") !== knownTrouble.join("|");
  const refused = queue.filter((change) => change.status === "conflict");
  const newlyRefused = refused.filter(({ clientMutationId }) => !knownTrouble.includes(clientMutationId));
  knownTrouble = trouble;
  if (!run.isForPerson && !isNew) return;
  const isAboutRestaurant =
    newlyRefused.length > 0 && newlyRefused.every(({ entityType }) => entityType === "restaurant_order");
  if (isAboutRestaurant) await tellRefusedOrders(newlyRefused);
  else showNotification(problem, "error");
}

function describeProblem({ conflicts, skipped, failed }: SyncRun): string {
  if (conflicts) return "Hay conflictos de sincronizacion. Revisa stock y vuelve a intentar.";
  if (skipped) return "Algunas operaciones locales aun no tienen sincronizador seguro.";
  if (!failed) return "";
  return "No se pudo sincronizar en segundo plano. Quorvi conservara el pendiente y reintentara automaticamente.";
}

/** The kitchen has to know at which table something stands otherwise than it thought. */
async function tellRefusedOrders(refused: readonly { clientMutationId: string }[]): Promise<void> {
  const operations = await readOutboxOperations(refused.map(({ clientMutationId }) => clientMutationId));
  const changes = operations.filter((operation) => !isRefusedTicket(operation));
  const texts = operations.filter(isRefusedTicket).map(describeRefusedTicket);
  const text = [...texts, ...(changes.length > 0 ? [describeRefusedChanges(changes)] : [])].join(" ");
  // The network often comes back while the phone is in its waiter's pocket.
  const untilRead = { label: "Entendido", onClick: () => {}, durationMs: TICKET_NOTICE_MS };
  showNotification(text, "error", texts.length > 0 ? untilRead : undefined);
}

/** Guests wait for something that no kitchen knows of: whoever took it down can take it again from here. */
function describeRefusedTicket({ payload, providerResult }: OutboxOperation): string {
  const { tableLabel } = toFields(payload.summary);
  const dishes = normalizeTicketItems(toFields(payload.callablePayload).items);
  const ordered = dishes.map(({ quantity, name }) => `${quantity} × ${name}`).join(", ");
  const reason = firstText(toFields(providerResult).reason);
  return `${firstText(tableLabel, "Una mesa")}: la comanda no llegó a cocina. ${reason} Tómala de nuevo: ${ordered}.`;
}

function describeRefusedChanges(operations: readonly OutboxOperation[]): string {
  const names = operations.map(({ payload }) => {
    const { tableLabel, orderNumber } = toFields(payload.summary);
    return firstText(tableLabel, orderNumber, "Un pedido");
  });
  const reasons = operations.map(({ providerResult }) => firstText(toFields(providerResult).reason));
  return `${joinOnce(names, ", ")}: lo que se hizo sin conexión no se pudo aplicar. ${joinOnce(reasons, " ")}`.trim();
}

const joinOnce = (texts: readonly string[], mark: string) => [...new Set(texts)].join(mark);

function describeSuccess({ synced }: SyncRun): string {
  return synced
    ? `Sincronizacion local completada: ${synced} operacion(es).`
    : "No hay operaciones locales pendientes.";
}
