import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { withTimeout } from "../../core/runtime/timeLimits";
import { enqueueOutboxOperation } from "../../local-first/outbox";
import { showAccount } from "../account/accountActions";
import { listEarlierChangeIds } from "../offline/earlierChanges";
import type { OrderChange } from "../offline/orderChanges";
import { isRestaurantConflictError, isRetryableNetworkError } from "../offline/restaurantErrors";
import { buildRestaurantOperationOutboxOperation } from "../offline/restaurantOutbox";
import type { RestaurantOrder } from "../orders/restaurantOrder";
import { type OperationsQueue, patchReadOrder, type QueueStore, showOrders } from "./operationsQueue";
import { beginVisit, GO_ON_AFTER_MS, type OperationsServices } from "./shellServices";

/** Texts for the person who pressed. */
interface ChangeTexts<Answer> {
  /** The text for a change that is kept on the device until it reaches the cloud. */
  offline: string;
  done: string | ((answer: Answer) => string);
  /** The cloud didn't answer, and the change is kept. */
  kept: string;
  /** The cloud refused, and gave no reason. */
  refused: string;
}

export interface OrderChangeRequest<Answer> {
  order: RestaurantOrder;
  kind: Exclude<OrderChange["kind"], "print_register">;
  actionId: string;
  /** The request, besides who asks and about which order. */
  request: Record<string, unknown>;
  send(request: object): Promise<Answer>;
  /** The order as the cloud has it now. */
  merge(order: RestaurantOrder, answer: Answer): RestaurantOrder;
  texts: ChangeTexts<Answer>;
}

/** A change that the cloud hasn't answered. */
interface Press {
  isKept: boolean;
  keep(): Promise<void>;
}

/**
 * One change goes to the cloud at a time, whatever orders they are about. All are shown at once, and those pressed meanwhile
 * wait their turn: a cook who finishes five dishes in two seconds has finished five. Without a network none of them waits:
 *
 *   shown ──> its turn ──> sent ──┬──> answered
 *     └──────────┴────────────────┴──> kept in the outbox, in the order in which they were pressed
 */
export function createOrderChangeTurns(queue: QueueStore, services: OperationsServices) {
  const unanswered = new Set<Press>();
  let lastTurn: Promise<unknown> = Promise.resolve();
  let lastKeeping: Promise<unknown> = Promise.resolve();

  const takeTurn = <Result>(work: () => Promise<Result>): Promise<Result> => {
    const turn = lastTurn.then(work);
    lastTurn = turn.catch(() => {});
    return turn;
  };

  /** From here on, changes without an answer outlive the page. One that is sent twice is carried out once. */
  const keepUnanswered = (): Promise<void> => {
    const keeping = lastKeeping.then(async () => {
      for (const press of [...unanswered]) if (!press.isKept) await press.keep();
    });
    lastKeeping = keeping.catch(() => {});
    return keeping;
  };

  async function changeOrder<Answer>(wanted: OrderChangeRequest<Answer>): Promise<boolean> {
    const { order, kind, actionId, texts } = wanted;
    const { author, request: place, profileName, isCurrent, tell } = beginVisit(services);
    const request = { ...place, ...wanted.request, orderId: order.id, actionId };
    const actor = { now: new Date().toISOString(), profileId: author.profileId, profileName };
    const change: OrderChange = { actionId, orderId: order.id, kind, request, actor, isKept: false };
    const update = (news: (held: OperationsQueue) => Partial<OperationsQueue>) => {
      if (isCurrent()) queue.setState(news);
    };
    const note = (fields: Partial<OrderChange>) =>
      update((held) => {
        const changes = held.changes.map((known) => (known.actionId === actionId ? { ...known, ...fields } : known));
        return showOrders(held, { changes });
      });

    const press: Press = {
      isKept: false,
      async keep() {
        const dependencies = await listEarlierChangeIds(author.storeId, order.id);
        const input = { ...author, order, kind, actionId, callablePayload: request };
        await enqueueOutboxOperation({ ...buildRestaurantOperationOutboxOperation(input), dependencies });
        press.isKept = true;
        note({ isKept: true });
      },
    };

    const send = async (): Promise<boolean> => {
      // Waiting changes of the order go first: the cloud wouldn't know what this one builds on.
      const isBehind = press.isKept || (await listEarlierChangeIds(author.storeId, order.id)).length > 0;
      if (isBehind) return keepAndTell(texts.offline);
      try {
        const answer = await withTimeout(wanted.send(request), GO_ON_AFTER_MS);
        update((held) => {
          const changes = held.changes.filter((known) => !isEarlierMove(known, order.id));
          return patchReadOrder({ ...held, changes }, order.id, (known) => wanted.merge(known, answer));
        });
        if (isCurrent()) showAccount(queue, toFields(answer));
        note({ settledAt: Date.now() });
        tell(typeof texts.done === "string" ? texts.done : texts.done(answer));
        return true;
      } catch (error) {
        if (!isRetryableNetworkError(error)) throw error;
        return keepAndTell(texts.kept);
      }
    };
    const keepAndTell = async (text: string) => {
      await keepUnanswered();
      tell(text);
      return true;
    };

    update((held) => showOrders(held, { changes: [...held.changes, change] }));
    unanswered.add(press);
    try {
      return await (services.isOnline() ? takeTurn(send) : keepAndTell(texts.offline));
    } catch (error) {
      update((held) => showOrders(held, { changes: held.changes.filter((known) => known.actionId !== actionId) }));
      tell(describeFailure(error, texts.refused), "error");
      if (isCurrent() && isRestaurantConflictError(error)) services.onChangeRefused?.();
      return false;
    } finally {
      unanswered.delete(press);
    }
  }
  return { changeOrder, keepUnanswered };
}

/** The answer says where the order stands now, and it can have come back to where it was: it isn't moved on once more. */
const isEarlierMove = ({ orderId, kind, settledAt }: OrderChange, answeredId: string): boolean =>
  orderId === answeredId && kind === "status_update" && settledAt !== undefined;
