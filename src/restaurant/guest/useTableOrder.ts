/*
 * Keeps one guest's part in a table's order as React state and gives the view its values and
 * actions. `finalized` is the pivot: null while the guest chooses, the round's context once their
 * choice is sent, and the same context with an order id or number once the order exists. The
 * counts and the created order are derived from it on each render. Requests go out through the
 * callbacks in `table`, and `run` lets one through at a time and turns a failure into the text in
 * `error`.
 */
import { useRef, useState } from "react";
import { toText } from "../../core/rules/text";
import type { TableBillingMode, TableServiceRequestType } from "./tableRequests";
import type { GuestCheck, TableSessionContext } from "./tableSession";

/** What a guest has put in their order. */
export interface TableDish {
  cartKey: string;
  name: string;
  variantName: string;
  addonNames: readonly string[];
  /**
   * For one piece: the total multiplies it by the quantity.
   */
  price: number;
  quantity: number;
  /** `UNLIMITED_STOCK` where nobody counts it. */
  stock: number;
  /** True if all guests of the table eat from it. */
  sharedItem: boolean;
}

/**
 * Either field alone is enough to count as an order, see `readOrder`.
 */
export interface CreatedTableOrder {
  orderId?: string;
  orderNumber?: string;
}

export interface TableOrderServices<Dish extends TableDish> {
  items: readonly Dish[];
  /** The round that their telephone joined; null without one. */
  sessionContext: TableSessionContext | null;
  /** True if the guest left the round, and hasn't scanned a code since. */
  hasLeft?: boolean;
  /** What the guest has chosen earlier in this visit. */
  check?: GuestCheck;
  /**
   * Gets the whole check after a change, not just the changed part, so the caller can store it as
   * it is.
   */
  onCheckChange?: (check: GuestCheck) => void;
  /**
   * The answer must have a `tableSessionId`, or the choice counts as not confirmed.
   */
  onFinalize: (choice: {
    billingMode: TableBillingMode;
    guestName: string;
    items: readonly Dish[];
  }) => Promise<TableSessionContext>;
  /**
   * May answer with part of the context: fields that it omits keep their last value. `isReady:
   * false` says that the choice no longer counts.
   */
  onRefreshSession: (session: TableSessionContext) => Promise<Partial<TableSessionContext>>;
  onCreateOrder: (session: TableSessionContext) => Promise<CreatedTableOrder>;
  onWithdraw: (session: TableSessionContext) => Promise<unknown>;
  onLeave: (session: TableSessionContext) => Promise<unknown>;
  onServiceRequest: (session: TableSessionContext, requestType: TableServiceRequestType) => Promise<unknown>;
  onStartNewRound: () => void;
}

/**
 * The name of the running task is shown as `busy`. Each service request has its own, such as
 * "service-check", so that a view can mark the right button.
 */
type Task = "finalize" | "refresh" | "create" | "withdraw" | "leave" | `service-${TableServiceRequestType}`;

const LEFT = "Saliste de esta ronda. Para volver a participar, escanea nuevamente el QR de la mesa.";

const FORGOTTEN = "Nadie envió tu elección a tiempo y ya no cuenta. Finalízala de nuevo si todavía la quieres.";

const serviceNotices: Record<TableServiceRequestType, string> = {
  help: "El restaurante recibió tu solicitud de ayuda.",
  check: "El restaurante recibió tu solicitud de cuenta.",
  waiter: "Avisamos a un mesero para que se acerque.",
};

/**
 * How a guest orders with the others at their table:
 *
 *   choosing ──finalize──► ready ──refresh until all are──► create ──► created ──another order──► choosing
 *       ▲                    │
 *       └──────edit──────────┴──leave──► nothing more, until they scan the table's code again
 */
export function useTableOrder<Dish extends TableDish>(table: TableOrderServices<Dish>) {
  const { items, sessionContext } = table;
  // Read on the first render only. A later change of `table.check` doesn't reach this state.
  const [check, setCheck] = useState<GuestCheck>(table.check ?? { isSeparate: false, guestName: "" });
  // A guest who comes back to the page finds their choice as they left it.
  const [finalized, setFinalized] = useState(() => (sessionContext?.isReady ? sessionContext : null));
  const [busy, setBusy] = useState<Task | "">("");
  const [error, setError] = useState(table.hasLeft ? LEFT : "");
  const [notice, setNotice] = useState("");
  const [isWaiting, setIsWaiting] = useState(false);
  // Nothing here sets it back to false, so a guest who has left can take part again only when the
  // hook is mounted anew.
  const [isGone, setIsGone] = useState(table.hasLeft === true);
  // A ref changes at once, while `busy` changes with the next render. A second tap in between
  // would still see the old `busy` and send the request twice.
  const isRunning = useRef(false);

  const created = readOrder(finalized);
  // The finalized context comes first because refreshing updates it. It is null after leaving,
  // which also stops `leave` and `requestService`.
  const session = isGone ? null : (finalized ?? sessionContext);
  const readyCount = Math.max(0, finalized?.readyCount ?? 0);
  const joinedCount = Math.max(0, finalized?.joinedCount ?? 0);
  // Without the first condition, 0 of 0 would count as everyone. 2 of 3 is false, 3 of 3 is true.
  const isEveryoneReady = joinedCount > 0 && readyCount >= joinedCount;

  /** Runs one task at a time. Resolves to true if it succeeded. */
  async function run(task: Task, work: () => Promise<void>, failureText: string): Promise<boolean> {
    // A refused task gives false like a failed one, but leaves the shown error and the running
    // task alone.
    if (isRunning.current) return false;
    isRunning.current = true;
    setBusy(task);
    setError("");
    try {
      await work();
      return true;
    } catch (failure) {
      setError(toText((failure as Partial<Error>).message) || failureText);
      return false;
    } finally {
      isRunning.current = false;
      setBusy("");
    }
  }

  // Back to choosing. The check stays, since it holds for the whole visit.
  const begin = () => setFinalized(null);

  function changeCheck(changes: Partial<GuestCheck>): void {
    const changed = { ...check, ...changes };
    setCheck(changed);
    table.onCheckChange?.(changed);
    setError("");
  }

  return {
    ...check,
    finalized,
    created,
    busy,
    error,
    notice,
    isWaiting,
    session,
    readyCount,
    joinedCount,
    isEveryoneReady,
    total: items.reduce((sum, { price, quantity }) => sum + price * quantity, 0),
    changeCheck,
    async finalize(): Promise<void> {
      if (finalized || isGone || isRunning.current || items.length === 0) return;
      const { isSeparate, guestName } = check;
      // A name typed for a separate check isn't sent once the guest has gone back to the shared
      // one.
      const name = isSeparate ? guestName.trim() : "";
      if (isSeparate && !name) return setError("Escribe tu nombre para identificar la cuenta separada.");
      const ask = async () => {
        const billingMode = isSeparate ? "separate" : "shared";
        const ready = await table.onFinalize({ billingMode, guestName: name, items });
        if (!ready?.tableSessionId) throw new Error("No fue posible confirmar tu elección. Intenta nuevamente.");
        setFinalized(ready);
      };
      await run("finalize", ask, "No fue posible confirmar tu elección.");
    },
    async refresh(): Promise<void> {
      setIsWaiting(false);
      if (!finalized) return;
      const ask = async () => {
        const news = { ...finalized, ...(await table.onRefreshSession(finalized)) };
        // `begin` comes before the throw, so the guest can choose again, and `run` then shows why.
        if (news.isReady === false) {
          begin();
          throw new Error(FORGOTTEN);
        }
        // Another guest may have sent the order for all.
        setFinalized(news);
      };
      await run("refresh", ask, "No pudimos actualizar la mesa.");
    },
    async create(): Promise<void> {
      if (!finalized || isRunning.current) return;
      // While others are still choosing, no request is made. The view learns it from `isWaiting`,
      // which `refresh` and `stopWaiting` end.
      if (!isEveryoneReady) return setIsWaiting(true);
      const ask = async () => {
        const order = readOrder(await table.onCreateOrder(finalized));
        if (!order) throw new Error("La orden todavía no pudo crearse. Actualiza la mesa e intenta nuevamente.");
        // Puts the order into the finalized context, from which `created` is read on the next
        // render.
        setFinalized({ ...finalized, ...order });
      };
      await run("create", ask, "No fue posible crear la orden de la mesa.");
    },
    async edit(): Promise<void> {
      if (!finalized) return;
      const ask = async () => void (await table.onWithdraw(finalized));
      // The choice is reopened only after the withdrawal has succeeded. Otherwise the guest would
      // edit dishes that still count at the table.
      if (await run("withdraw", ask, "No fue posible volver a editar tu elección.")) begin();
    },
    // Also works before finalizing, as `session` then is the joined round.
    async leave(): Promise<void> {
      if (!session) return;
      const ask = async () => void (await table.onLeave(session));
      if (!(await run("leave", ask, "No fue posible salir de esta ronda."))) return;
      begin();
      setIsGone(true);
      // Must follow `run`, which clears the error when it starts.
      setError(LEFT);
    },
    async requestService(type: TableServiceRequestType): Promise<void> {
      // Checked before the notice is cleared, so that a tap during another task doesn't wipe the
      // last confirmation.
      if (!session || isRunning.current) return;
      setNotice("");
      const ask = async () => void (await table.onServiceRequest(session, type));
      if (await run(`service-${type}`, ask, "No fue posible avisar al restaurante.")) setNotice(serviceNotices[type]);
    },
    orderAgain(): void {
      table.onStartNewRound();
      begin();
      setError("");
    },
    stopWaiting: () => setIsWaiting(false),
  };
}

export type TableOrderState = ReturnType<typeof useTableOrder>;

/** The order; null while there is none. */
function readOrder(answer: CreatedTableOrder | null | undefined): CreatedTableOrder | null {
  // Takes a whole session context as well as the answer to a creation, and null for neither.
  const { orderId = "", orderNumber = "" } = answer ?? {};
  // With only the number "12" the result is an empty id and "12". With both empty it is null,
  // which `create` treats as a failure.
  return orderId || orderNumber ? { orderId, orderNumber } : null;
}
