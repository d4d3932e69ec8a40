import { restaurantClient } from "../../core/backend/backendClients";
import { describeFailure } from "../../core/backend/refusals";
import { toFields } from "../../core/rules/cloudValues";
import { formatMoney } from "../../core/rules/money";
import { withTimeout } from "../../core/runtime/timeLimits";
import type { ShowNotification } from "../../ui/feedback/notification";
import { isRetryableNetworkError } from "../offline/restaurantErrors";
import { createKeyedRequests, describeLostAnswer } from "../operations/keyedRequests";
import { ANSWER_LIMIT_MS, beginVisit, type OperationsServices } from "../operations/shellServices";
import type { FiguresStore } from "../reports/restaurantFigures";
import { type CashMovement, readRestaurantShift, type ShiftClosing } from "./cashShift";

type Visit = ReturnType<typeof beginVisit>;

/** What the panel of the restaurant's drawer does. `false` is what failed, and whoever pressed has read why. */
export interface ShiftActions {
  onRefresh(options?: { notify?: boolean }): Promise<boolean>;
  onOpen(opening: { openingCash: number }): Promise<boolean>;
  onClose(closing: ShiftClosing): Promise<boolean>;
  onRecordCashMovement(movement: CashMovement): Promise<boolean>;
}

interface DrawerChange {
  prefix: string;
  /** What somebody entered. Until the answer comes, the same content is the same change. */
  content: object;
  send(request: object): Promise<unknown>;
  done(): Parameters<ShowNotification>;
  refused: string;
  offline: string;
}

/** The drawer's money is the cloud's to count: nothing of it waits on the device. */
export function createShiftActions(figures: FiguresStore, services: OperationsServices): ShiftActions {
  const sendKeyed = createKeyedRequests();

  function keep({ isCurrent }: Visit, answer: unknown): void {
    const { shift, preview } = toFields(answer);
    if (isCurrent()) figures.setState({ shift: readRestaurantShift(shift, preview) });
  }

  async function read(visit: Visit): Promise<void> {
    keep(visit, await withTimeout(restaurantClient.restaurantShiftGetCurrent(visit.request), ANSWER_LIMIT_MS));
  }

  /** Makes one change of the drawer at a time. */
  async function atDrawer(work: (visit: Visit) => Promise<boolean>): Promise<boolean> {
    if (figures.getState().isShiftBusy) return false;
    const visit = beginVisit(services);
    figures.setState({ isShiftBusy: true });
    try {
      return await work(visit);
    } finally {
      if (visit.isCurrent()) figures.setState({ isShiftBusy: false });
    }
  }

  const change = ({ prefix, content, send, done, refused, offline }: DrawerChange) =>
    atDrawer(async (visit) => {
      const { request, tell } = visit;
      if (!services.isOnline()) {
        tell(offline, "error");
        return false;
      }
      const { revision: expectedRevision = 0, id, status, cashPayIn, cashPayOut } = figures.getState().shift ?? {};
      // Once the drawer shows the lost change, the same entry is a new one: each evening begins with the same coins.
      const known = { ...request, ...content, drawer: [id, status, cashPayIn, cashPayOut] };
      try {
        const answer = await sendKeyed(prefix, known, (actionId) =>
          withTimeout(send({ ...request, ...content, actionId, expectedRevision }), ANSWER_LIMIT_MS),
        );
        keep(visit, answer);
        tell(...done());
        return true;
      } catch (error) {
        if (isRetryableNetworkError(error)) {
          tell(describeLostAnswer("la jornada"), "error");
          return false;
        }
        tell(describeFailure(error, refused), "error");
        // The drawer or the orders stand otherwise than this device shows them.
        await read(visit).catch(() => {});
        if (visit.isCurrent()) services.onChangeRefused?.();
        return false;
      }
    });

  return {
    onRefresh: ({ notify = true } = {}) =>
      atDrawer(async (visit) => {
        const say: Visit["tell"] = (...notice) => {
          if (notify) visit.tell(...notice);
        };
        if (!services.isOnline()) {
          say("Conéctate para consultar la jornada de caja.", "error");
          return false;
        }
        try {
          await read(visit);
          say("Jornada de caja actualizada.");
          return true;
        } catch (error) {
          say(describeFailure(error, "No fue posible consultar la jornada."), "error");
          return false;
        }
      }),

    onOpen: (opening) =>
      change({
        prefix: "shift-open",
        content: opening,
        send: (request) => restaurantClient.restaurantShiftOpen(request),
        done: () => ["Jornada de caja abierta."],
        refused: "No fue posible abrir la jornada.",
        offline: "Conéctate para abrir la jornada de caja.",
      }),

    onClose: (closing) =>
      change({
        prefix: "shift-close",
        content: closing,
        send: (request) => restaurantClient.restaurantShiftClose(request),
        done() {
          const { cashDifference = 0 } = figures.getState().shift ?? {};
          const text = `Jornada cerrada. Diferencia: ${formatMoney(cashDifference)}.`;
          return [text, cashDifference === 0 ? "success" : "info"];
        },
        refused: "No fue posible cerrar la jornada.",
        offline: "Conéctate para cerrar la jornada de caja.",
      }),

    onRecordCashMovement: (movement) =>
      change({
        prefix: "shift-cash",
        content: movement,
        send: (request) => restaurantClient.restaurantShiftRecordCashMovement(request),
        done: () => [
          movement.movementType === "pay_out" ? "Salida de caja registrada." : "Entrada de caja registrada.",
        ],
        refused: "No fue posible registrar el movimiento de caja.",
        offline: "Conéctate para registrar movimientos de caja.",
      }),
  };
}
