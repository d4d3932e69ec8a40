import { toFields } from "../../core/rules/cloudValues";
import { firstText } from "../../core/rules/text";
import { listQueuedChanges, readOutboxOperations } from "../../local-first/outboxQueue";
import type { OutboxOperation } from "../../local-first/outboxTypes";
import type { SyncRun } from "../../local-first/sync/syncLoop";
import { isRefusedTicket } from "../../restaurant/offline/restaurantOutbox";
import { normalizeTicketItems } from "../../restaurant/tables/ticketItems";
import { showNews, showNotification } from "../services/notices";
import { renewRefused } from "./refusedChanges";

const TICKET_NOTICE_MS = 30 * 60_000;

/** The changes that the last problem left. One that the cloud has refused also says when: it may be refused again. */
let knownTrouble: string[] = [];

/**
 * Tells a person who asked how sending went. Otherwise it reports only problems, and the same changes once. A waiter can
 * have a refused ticket sent again from the notice, for which `sendNow` is called.
 */
export async function tellSyncOutcome(storeId: string, run: SyncRun, sendNow: () => void): Promise<void> {
  const problem = describeProblem(run);
  if (!problem) {
    if (run.isForPerson) showNotification(describeSuccess(run));
    return;
  }
  const queue = await listQueuedChanges(storeId).catch(() => []);
  const [refusedIds, waitingIds] = [true, false].map((isRefused) =>
    queue.filter(({ status }) => (status === "conflict") === isRefused).map(({ clientMutationId }) => clientMutationId),
  ) as [string[], string[]];
  const refused = await readOutboxOperations(refusedIds).catch(() => []);
  const trouble = [...waitingIds, ...refused.map(nameRefusal)].sort();
  const isNew = trouble.join("|") !== knownTrouble.join("|");
  const newlyRefused = refused.filter(
    (operation) => !knownTrouble.includes(nameRefusal(operation)) && isRecent(operation),
  );
  knownTrouble = trouble;
  if (!run.isForPerson && !isNew) return;
  const orders = newlyRefused.filter(({ entityType }) => entityType === "restaurant_order");
  const tell = run.isForPerson ? showNotification : showNews;
  if (orders.length === 0) tell(problem, "error");
  else tellRefusedOrders(orders, { sendNow, rest: orders.length < newlyRefused.length ? problem : "" });
}

const nameRefusal = ({ clientMutationId, updatedAtLocal }: OutboxOperation) => `${clientMutationId} ${updatedAtLocal}`;

/** After a reload, what was refused days ago isn't news. Nobody should have it cooked together with tonight's. */
const isRecent = ({ updatedAtLocal }: OutboxOperation) => Date.now() - Date.parse(updatedAtLocal) < TICKET_NOTICE_MS;

function describeProblem({ conflicts, skipped, failed }: SyncRun): string {
  if (conflicts) return "Hay conflictos de sincronizacion. Revisa stock y vuelve a intentar.";
  if (skipped) return "Algunas operaciones locales aun no tienen sincronizador seguro.";
  if (!failed) return "";
  return "No se pudo sincronizar en segundo plano. Quorvi conservara el pendiente y reintentara automaticamente.";
}

/** The kitchen has to know at which table something stands otherwise than it thought. */
function tellRefusedOrders(
  refused: readonly OutboxOperation[],
  { sendNow, rest }: { sendNow: () => void; rest: string },
): void {
  const changes = refused.filter((operation) => !isRefusedTicket(operation));
  const tickets = refused.filter(isRefusedTicket);
  const texts = [
    ...tickets.map(describeRefusedTicket),
    changes.length > 0 ? describeRefusedChanges(changes) : "",
    rest,
  ];
  const sendAgain = async () => {
    await Promise.all(tickets.map(renewRefused));
    sendNow();
  };
  // The network often comes back while the phone is in its waiter's pocket.
  const untilRead = { label: "Volver a enviar", onClick: sendAgain, durationMs: TICKET_NOTICE_MS };
  showNotification(texts.filter(Boolean).join(" "), "error", tickets.length > 0 ? untilRead : undefined);
}

/** Guests wait for something that no kitchen knows of: whoever took it down reads what it was. */
function describeRefusedTicket({ payload, providerResult }: OutboxOperation): string {
  const { tableLabel } = toFields(payload.summary);
  const dishes = normalizeTicketItems(toFields(payload.callablePayload).items);
  const ordered = dishes.map(({ quantity, name }) => `${quantity} × ${name}`).join(", ");
  const reason = firstText(toFields(providerResult).reason);
  return `${firstText(tableLabel, "Una mesa")}: la comanda no llegó a cocina. ${reason} Pidieron: ${ordered}.`;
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
