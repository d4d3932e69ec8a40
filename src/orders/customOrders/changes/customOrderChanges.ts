/*
 * Changes the step, tasks, note or due date of an order and tells the person how it went. Each
 * change goes through one save, which lays the changed fields over the work as the caller saw it
 * and passes that on beside the untouched order. Moving to another step does more, in a fixed
 * sequence: choose the step, save it, try to make the sale if the work is completed, notify the
 * team, then show a message that may offer an undo. The only state kept here is the set of orders
 * being moved; everything else is read from the shell when needed.
 */
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { hasCustomOrderBalanceDue } from "../../../core/rules/orderState";
import type { TeamProfile } from "../../../core/rules/profiles";
import type { StoreRow } from "../../../core/rules/storeRow";
import { toText } from "../../../core/rules/text";
import type { MadeToOrderTask } from "../../../goods/model/productRecord";
import { applyChecklist, tickTask } from "../../../sales/customOrders/checklistEdit";
import { isBalancePaidAtDoor } from "../../../sales/customOrders/customOrderState";
import { type CustomOrderStatus, paymentPendingStatus } from "../../../sales/customOrders/customOrderStatuses";
import type { TeamNotices } from "../../../sales/records/recordServices";
import type { Notification, ShowNotification } from "../../../ui/feedback/notification";
import { getCustomOrderPageStatuses, type StatusFields, takeCustomOrderStep } from "../customOrderSteps";
import type { SaveCustomOrder } from "../saveCustomOrder";

/** What changing the work on an order needs of the application around it. */
export interface CustomOrderChangesShell extends Pick<TeamNotices, "onCustomOrderNotification"> {
  /**
   * A function and not a value, so that an undo clicked seconds later works with the profile,
   * store and network of that moment.
   */
  readSituation: () => {
    activeStoreId: string;
    selectedProfile: TeamProfile | null;
    isOnline: boolean;
    /** The store's own. */
    customOrderStatuses: readonly CustomOrderStatus[];
  };
  saveCustomOrderLocalFirst: SaveCustomOrder;
  /** Counts finished and paid work as a sale. Tells whether there is one now. */
  accountForCustomOrder: (order: StoreRow, status?: CustomOrderStatus) => Promise<boolean>;
  showNotification: ShowNotification;
}

export type CustomOrderChanges = ReturnType<typeof createCustomOrderChanges>;

/** Whatever changes an order answers whether it is saved, and has told the person how it went. */
export function createCustomOrderChanges(shell: CustomOrderChangesShell) {
  const { showNotification } = shell;
  // Ids of orders, so several can be moving at once. An id is held from before the save until the
  // message is shown.
  const moving = new Set<string>();

  // The new time is spread last, so it wins over an updatedAt in the order or the changes. A
  // failing save rejects here; each caller turns that into its own message.
  const save = async (order: StoreRow, changes: Fields, now: string): Promise<StoreRow> => {
    const customOrder = { ...toFields(order.customOrder), ...changes, updatedAt: now };
    const saved = await shell.saveCustomOrderLocalFirst({ order, customOrder });
    // Comes after the save, since the text says that the change is applied. After a move, the
    // message about the step follows it.
    if (!shell.readSituation().isOnline) {
      showNotification("Cambio aplicado localmente. Se sincronizara cuando haya conexion.", "warning");
    }
    return saved.order;
  };

  /** The device is full, or its storage fails: nothing is changed. */
  const tellFailure = (message: string) => (error: unknown) => {
    console.error(message, error);
    showNotification(message, "error");
    // Stands where the saved order would be, so that Boolean() of the result gives callers false.
    return undefined;
  };

  // A caller that has already stamped a time into its changes passes the same one, so that both
  // agree.
  const saveDetails = async (order: StoreRow, changes: Fields, now = new Date().toISOString()): Promise<boolean> => {
    const failure = "No se pudieron guardar los detalles del encargo en la cola local.";
    return Boolean(await save(order, changes, now).catch(tellFailure(failure)));
  };

  const takeStep = (order: StoreRow, status: StatusFields, now: string) =>
    takeCustomOrderStep(order, status, { ...shell.readSituation(), now });

  /** Undoes only the step: what others have ticked or written since stays. */
  const offerUndo = (changed: StoreRow, before: StatusFields): Notification["action"] => ({
    label: "DESHACER",
    durationMs: 10_000,
    // Works from the order as the step left it, so compared with that copy only the status and its
    // history differ. Time and profile are read at the click.
    onClick: () => {
      const now = new Date().toISOString();
      return save(changed, takeStep(changed, before, now), now).catch(tellFailure(STATUS_FAILURE));
    },
  });

  // By now the step is saved. A rejection must end here as "failed", because in moveToStatus it
  // would be reported as a step that couldn't be changed.
  const account = async (order: StoreRow, status: CustomOrderStatus): Promise<"made" | "none" | "failed"> => {
    try {
      return (await shell.accountForCustomOrder(order, status)) ? "made" : "none";
    } catch (error) {
      console.error("No se pudo contabilizar el encargo:", error);
      return "failed";
    }
  };

  // The key contains the step, so an order that reaches the same step twice gives the same key
  // both times, such as "custom_order_completed:s1:cake:done".
  const tellTeam = (orderId: string, { statusId: status, isCompleted }: StatusFields) => {
    const eventType = isCompleted ? "custom_order_completed" : "custom_order_status_changed";
    const dedupeKey = [eventType, shell.readSituation().activeStoreId, orderId, status].join(":");
    shell.onCustomOrderNotification({ eventType, orderId, status, dedupeKey });
  };

  return {
    showNotification,

    /** The steps to which somebody can move the order by hand. Those of the delivery aren't among them. */
    listStatuses: (order: StoreRow): CustomOrderStatus[] =>
      getCustomOrderPageStatuses(order, shell.readSituation().customOrderStatuses),

    /** True while the order changes its step, and perhaps becomes a sale. */
    isMoving: (orderId: string) => moving.has(orderId),

    async moveToStatus(order: StoreRow, target: CustomOrderStatus): Promise<boolean> {
      // Read before anything is saved, since the undo needs the fields of the step being left.
      const before = readStatusFields(order);
      if (target.id === before.statusId) return false;
      moving.add(order.id);
      try {
        // One time serves the step, its completion and the save.
        const now = new Date().toISOString();
        const { step, isUnpaid } = chooseStep(order, target, now);
        const changed = await save(order, takeStep(order, step, now), now);
        // The sale is made from the saved order, not the one shown. Passing the target is right
        // here: a completed step is always the target itself, never the wait for payment.
        const sale = step.isCompleted ? await account(changed, target) : "none";
        tellTeam(order.id, step);
        // Going back after a sale would leave a sale for work that is being made again. Without
        // one, or when making it failed, the step can still be undone.
        const undo = sale === "made" ? undefined : offerUndo(changed, before);
        if (sale === "failed") {
          showNotification("Encargo actualizado, pero no se pudo crear la venta contable.", "error", undo);
        } else if (isUnpaid) {
          const next = isBalancePaidAtDoor(order)
            ? "El comprador paga el saldo al recibir."
            : "Queda pendiente confirmar el pago final.";
          showNotification(`Encargo terminado. ${next}`, "success", undo);
        } else {
          showNotification(`Encargo actualizado a ${step.statusLabel}.`, "success", undo);
        }
        return true;
      } catch (error) {
        tellFailure(STATUS_FAILURE)(error);
        return false;
      } finally {
        // Also runs when the save fails; otherwise the order would stay marked as moving.
        moving.delete(order.id);
      }
    },

    async toggleTask(order: StoreRow, task: MadeToOrderTask): Promise<boolean> {
      const now = new Date().toISOString();
      // Sets the opposite of what the person saw, not of what is stored: if two people tick the
      // same open task, it ends up done instead of flipping back.
      const ticked = tickTask(toFields(order.customOrder), task.id, !task.done, now);
      const failure = "No se pudo actualizar la tarea del encargo.";
      return Boolean(await save(order, ticked, now).catch(tellFailure(failure)));
    },

    saveNote: (order: StoreRow, note: string) => saveDetails(order, { note: note.trim() }),

    /** The order as it was when somebody began to write: what others tick meanwhile stays ticked. */
    saveChecklist(order: StoreRow, tasks: readonly MadeToOrderTask[]): Promise<boolean> {
      // The same time goes into the edited tasks and the save.
      const now = new Date().toISOString();
      return saveDetails(order, applyChecklist(toFields(order.customOrder), tasks, now), now);
    },

    /** A local day, as YYYY-MM-DD. */
    async setDueDate(order: StoreRow, dueDate: string): Promise<boolean> {
      // An empty date is refused before saving, so a due date can be replaced here but not
      // cleared.
      if (!dueDate) {
        showNotification("Selecciona una fecha de vencimiento.", "error");
        return false;
      }
      // A failure has already been told by saveDetails, so only success needs a message.
      const isSaved = await saveDetails(order, { dueDate });
      if (isSaved) showNotification("Vencimiento asignado.");
      return isSaved;
    },
  };
}

/**
 * Declared below its uses, which works because they read it only when called, after the module has
 * loaded.
 */
const STATUS_FAILURE = "No se pudo cambiar el estado del encargo.";

/** Finished work whose rest isn't paid yet waits for the payment. */
function chooseStep(order: StoreRow, target: CustomOrderStatus, now: string) {
  // With 20,000 of 50,000 paid, a final target gives the payment pending step, isCompleted false
  // and completedAt null. A target that isn't final is taken as it is, whatever is owed.
  const isUnpaid = target.final && hasCustomOrderBalanceDue(order);
  const { id: statusId, label: statusLabel, color: statusColor } = isUnpaid ? paymentPendingStatus : target;
  const isCompleted = target.final && !isUnpaid;
  const step: StatusFields = { statusId, statusLabel, statusColor, isCompleted, completedAt: isCompleted ? now : null };
  return { step, isUnpaid };
}

/**
 * A missing completedAt becomes null and not undefined: fields that are undefined are skipped when
 * changes are compared, so an undo would otherwise leave the completion time in place.
 */
function readStatusFields({ customOrder }: StoreRow): StatusFields {
  const { statusId, statusLabel, statusColor, isCompleted, completedAt } = toFields(customOrder);
  return {
    statusId: toText(statusId),
    statusLabel: toText(statusLabel),
    statusColor: toText(statusColor),
    isCompleted: isCompleted === true,
    completedAt: completedAt ?? null,
  };
}
