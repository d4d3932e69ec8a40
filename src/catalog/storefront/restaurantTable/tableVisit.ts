import { buyersClient } from "../../../core/backend/buyersClient";
import { isUnanswered, readRefusalCode } from "../../../core/backend/refusals";
import { measureSlowOperation } from "../../../core/diagnostics/slowOperations";
import { toFields } from "../../../core/rules/cloudValues";
import { formatMoney } from "../../../core/rules/money";
import { toAmount } from "../../../core/rules/recordAmounts";
import { toText } from "../../../core/rules/text";
import { readStored, readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
import { getLastingCatalogId } from "../../../core/settings/storeAddresses";
import {
  createGuestParticipantId,
  readTableParticipantId,
  saveTableParticipantId,
} from "../../../restaurant/guest/tableParticipant";
import {
  buildTableAccessPayload,
  buildTableCreateOrderPayload,
  buildTableFinalizeSelectionPayload,
  buildTableRefreshPayload,
  buildTableRoundPayload,
  buildTableServiceRequestPayload,
  type TableSelectionRequest,
  type TableServiceRequestType,
} from "../../../restaurant/guest/tableRequests";
import {
  type GuestCheck,
  PRICES_CHANGED,
  type TableSessionContext,
  VISIT_OVER,
} from "../../../restaurant/guest/tableSession";
import type { CreatedTableOrder } from "../../../restaurant/guest/useTableOrder";
import { hidePrintedKey } from "./printedKey";

const SLOW_ORDER_MS = 2_500;
/** The errors that mean that the printed code was replaced, or that the visit has ended. */
const NO_ACCESS = ["table_code_invalid", "table_visit_over"];
const NO_ANSWER = "El restaurante no responde. Revisa tu conexión e intenta de nuevo.";

interface OpenedTable {
  catalogId: string;
  tableCode: string;
  /** The key that the address contains after a scan. Empty otherwise. */
  printedKey: string;
}

export type TableVisit = ReturnType<typeof createTableVisit>;

const opened = new Map<string, Promise<TableVisit>>();

/**
 * Returns the same visit for as long as the page is open. It is called again whenever the restaurant publishes its menu,
 * which may have another name then.
 */
export function openTableVisit(table: OpenedTable): Promise<TableVisit> {
  const name = `${getLastingCatalogId(table.catalogId)}/${table.tableCode}`;
  const visit = opened.get(name) ?? joinTable(createTableVisit(table));
  opened.set(name, visit);
  return visit;
}

async function joinTable(visit: TableVisit): Promise<TableVisit> {
  await visit.join();
  return visit;
}

/**
 * A guest's visit at a table, for as long as their page is open. The printed code starts it. The visit then has a key
 * of its own, which survives a reload and is never part of a link that somebody shares.
 */
function createTableVisit({ catalogId, tableCode, ...scanned }: OpenedTable) {
  const table = { catalogId, tableCode };
  const participantId = readTableParticipantId(table) || createGuestParticipantId();
  saveTableParticipantId({ ...table, participantId });
  const keptName = `quorvi-restaurant-visit:${catalogId}:${tableCode}`;
  const roundName = `${keptName}:round`;
  const checkName = `${keptName}:check`;
  let { printedKey } = scanned;
  let visitKey = printedKey ? "" : (readStored(keptName, "sessionStorage") ?? "");
  let isRefused = false;
  let hasLeft = false;
  let session: TableSessionContext | null = null;
  let check: GuestCheck | undefined;
  /** The table where the guest sits now. Empty until the restaurant has answered. */
  let tableLabel = "";
  let tellTable: (label: string) => void = () => {};
  /**
   * What the restaurant has said that a choice costs. The page itself may go on showing another price, if the phone's
   * clock is wrong and prices change with the hour.
   */
  let toldPrice = { dishes: "", total: 0 };
  /** Identifies one choice, however often it is sent. */
  let choiceKey = createGuestParticipantId();

  /** Stores the visit's key. If the browser can't store anything, the visit lasts as long as the page. */
  const keepKey = (key: string) => {
    visitKey = key;
    if (key !== readStored(keptName, "sessionStorage")) removeStored(roundName, "sessionStorage");
    if (key) writeStored(keptName, key, "sessionStorage");
    else removeStored(keptName, "sessionStorage");
  };
  /**
   * Notes the round. If the page is reloaded after the order was sent, it says so instead of offering the same dishes
   * again.
   */
  const showRound = (round: TableSessionContext) => {
    session = round;
    const { tableSessionId, roundId } = round;
    writeStored(roundName, JSON.stringify({ tableSessionId, roundId }), "sessionStorage");
  };
  /** Returns the check that was kept on this phone, unless it is of an earlier visit. */
  const readCheck = (): GuestCheck | undefined => {
    const { tableSessionId, isSeparate, guestName } = toFields(readStoredJson(checkName));
    if (!session || tableSessionId !== session.tableSessionId) return undefined;
    return { isSeparate: isSeparate === true, guestName: toText(guestName) };
  };
  const identify = () => {
    const tableAccessKey = visitKey || printedKey;
    // A page that is still open after the visit has no key any more.
    if (!tableAccessKey) throw new Error(VISIT_OVER);
    return { ...table, participantId, tableAccessKey };
  };

  async function ask<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    try {
      const answer = await request();
      const label = toText(toFields(answer).tableLabel) || tableLabel;
      if (label !== tableLabel) tellTable(label);
      tableLabel = label;
      return answer;
    } catch (error) {
      const reason = readRefusalCode(error);
      if (NO_ACCESS.includes(reason)) keepKey("");
      // The choice was already sent, so the next one is a new choice.
      if (reason === "table_choice_sent") choiceKey = createGuestParticipantId();
      throw isUnanswered(error) ? new Error(NO_ANSWER, { cause: error }) : error;
    }
  }

  /**
   * Exchanges the printed key for the visit's own, once for each scan. If there was no answer, the next call tries
   * again.
   */
  async function exchange(): Promise<void> {
    if (visitKey || !printedKey) return;
    const request = buildTableAccessPayload(identify());
    const { sessionAccessKey } = await buyersClient.restaurantTableExchangeAccess<{ sessionAccessKey: string }>(
      request,
    );
    keepKey(sessionAccessKey);
    // The printed key is forgotten, so that a page that is still open tomorrow can't start another visit.
    printedKey = "";
    hidePrintedKey();
  }

  async function joinRound(): Promise<TableSessionContext> {
    await exchange();
    const shown = readStoredJson(roundName, "sessionStorage");
    const round = await (shown
      ? buyersClient.restaurantTableRefreshSession<TableSessionContext>(
          buildTableRefreshPayload({ ...identify(), ...toFields(shown) }),
        )
      : buyersClient.restaurantTableJoinSession<TableSessionContext>(buildTableAccessPayload(identify())));
    showRound(round);
    return round;
  }

  /** Runs any action at the table. */
  const act = <Answer>(request: () => Promise<Answer>) =>
    ask(async () => {
      await exchange();
      return request();
    });

  const merge = (news: Partial<TableSessionContext>) => {
    if (session) showRound({ ...session, ...news });
  };

  return {
    /** Returns the key that allows ordering. Empty if the table's code is no longer valid or the visit has ended. */
    getAccessKey: () => (isRefused ? "" : visitKey || printedKey),
    getSession: () => session,
    getTableLabel: () => tableLabel,
    /** Tells the page when a waiter has given the guest another table. */
    followTable(tell: typeof tellTable): void {
      tellTable = tell;
    },
    /** Asks where the guest sits now, without joining them to a round. */
    async look(): Promise<void> {
      if (!session || !visitKey) return;
      const request = { ...buildTableRefreshPayload({ ...identify(), ...session }), isLook: true };
      await ask(() => buyersClient.restaurantTableRefreshSession(request)).catch(() => {});
    },
    hasLeft: () => hasLeft,
    /** Returns the check that the guest has chosen during this visit. Undefined until they do. */
    getCheck: () => check ?? readCheck(),
    /** Keeps the guest's check until the visit ends, also if the table's code is scanned again, which opens another page. */
    keepCheck(chosen: GuestCheck): void {
      check = chosen;
      writeStored(checkName, JSON.stringify({ ...chosen, tableSessionId: session?.tableSessionId }));
    },
    /** Joins the table. If the restaurant doesn't answer, this is tried again when the guest orders. */
    async join(): Promise<void> {
      if (!visitKey && !printedKey) return;
      await ask(joinRound).catch((error) => {
        isRefused = NO_ACCESS.includes(readRefusalCode(error));
      });
    },
    async finalize(choice: Pick<TableSelectionRequest, "billingMode" | "guestName" | "items" | "shownTotal">) {
      const dishes = JSON.stringify(choice.items);
      const { shownTotal = 0 } = choice;
      const read = toldPrice.dishes === dishes ? Math.max(shownTotal, toldPrice.total) : choice.shownTotal;
      try {
        const round = await act(() =>
          buyersClient.restaurantTableFinalizeSelection<TableSessionContext>(
            buildTableFinalizeSelectionPayload({
              ...identify(),
              ...choice,
              shownTotal: read,
              idempotencyKey: choiceKey,
            }),
          ),
        );
        showRound(round);
        return round;
      } catch (error) {
        if (readRefusalCode(error) !== PRICES_CHANGED) throw error;
        const { details } = toFields(error);
        toldPrice = { dishes, total: toAmount(toFields(details).total) };
        const text = `Cambiaron los precios: tu elección suma ${formatMoney(toldPrice.total)}. Finalízala de nuevo si la quieres.`;
        throw Object.assign(new Error(text, { cause: error }), { details });
      }
    },
    async refresh(round: TableSessionContext) {
      const request = buildTableRefreshPayload({ ...identify(), ...round });
      const news = await act(() => buyersClient.restaurantTableRefreshSession<TableSessionContext>(request));
      merge(news);
      return news;
    },
    async createOrder(round: TableSessionContext) {
      const idempotencyKey = `${round.roundId}-create`;
      const request = buildTableCreateOrderPayload({ ...identify(), ...round, idempotencyKey });
      const order = await measureSlowOperation(
        "restaurant.order.create",
        () => act(() => buyersClient.restaurantTableCreateOrder<CreatedTableOrder>(request)),
        { module: "restaurants", channel: "table", thresholdMs: SLOW_ORDER_MS },
      );
      merge(order);
      return order;
    },
    async withdraw(round: TableSessionContext): Promise<void> {
      const request = buildTableRoundPayload({ ...identify(), ...round });
      merge(await act(() => buyersClient.restaurantTableWithdrawSelection<TableSessionContext>(request)));
      choiceKey = createGuestParticipantId();
    },
    async leave(round: TableSessionContext): Promise<void> {
      // After the visit has ended, the restaurant needn't be told.
      if (visitKey || printedKey) {
        const request = buildTableRoundPayload({ ...identify(), ...round });
        await act(() => buyersClient.restaurantTableLeaveSession(request)).catch((error) => {
          if (!NO_ACCESS.includes(readRefusalCode(error))) throw error;
        });
      }
      session = null;
      hasLeft = true;
      keepKey("");
    },
    requestService(round: TableSessionContext, requestType: TableServiceRequestType) {
      const request = buildTableServiceRequestPayload({ ...identify(), ...round, requestType });
      return act(() => buyersClient.restaurantTableCreateServiceRequest(request));
    },
    startNewRound(): void {
      choiceKey = createGuestParticipantId();
      merge({ isReady: false, orderId: "", orderNumber: "" });
      removeStored(roundName, "sessionStorage");
    },
  };
}
