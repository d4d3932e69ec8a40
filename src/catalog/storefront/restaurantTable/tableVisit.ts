import { buyersClient } from "../../../core/backend/buyersClient";
import { isUnanswered, readRefusalCode } from "../../../core/backend/refusals";
import { measureSlowOperation } from "../../../core/diagnostics/slowOperations";
import { toFields } from "../../../core/rules/cloudValues";
import { readStored, readStoredJson, removeStored, writeStored } from "../../../core/runtime/deviceStorage";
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
import type { TableSessionContext } from "../../../restaurant/guest/tableSession";
import type { CreatedTableOrder } from "../../../restaurant/guest/useTableOrder";
import { hidePrintedKey } from "./printedKey";

const SLOW_ORDER_MS = 2_500;
/** The printed code was replaced, or the visit is over. */
const NO_ACCESS = ["table_code_invalid", "table_visit_over"];
const NO_ANSWER = "El restaurante no responde. Revisa tu conexión e intenta de nuevo.";

interface OpenedTable {
  catalogId: string;
  tableCode: string;
  /** As the address has it after a scan; empty after that. */
  printedKey: string;
}

export type TableVisit = ReturnType<typeof createTableVisit>;

const opened = new Map<string, Promise<TableVisit>>();

/** The same for as long as the page is open: it asks again whenever the restaurant publishes its menu. */
export function openTableVisit(table: OpenedTable): Promise<TableVisit> {
  const name = `${table.catalogId}/${table.tableCode}`;
  const visit = opened.get(name) ?? joinTable(createTableVisit(table));
  opened.set(name, visit);
  return visit;
}

async function joinTable(visit: TableVisit): Promise<TableVisit> {
  await visit.join();
  return visit;
}

/**
 * A guest's visit at a table, as long as their page is open there. The printed code opens it; its own key stays with the page, also
 * when that is loaded again, and is in no link that somebody shares.
 */
function createTableVisit({ catalogId, tableCode, ...scanned }: OpenedTable) {
  const table = { catalogId, tableCode };
  const participantId = readTableParticipantId(table) || createGuestParticipantId();
  saveTableParticipantId({ ...table, participantId });
  const keptName = `quorvi-restaurant-visit:${catalogId}:${tableCode}`;
  const roundName = `${keptName}:round`;
  let { printedKey } = scanned;
  let visitKey = printedKey ? "" : (readStored(keptName, "sessionStorage") ?? "");
  let isRefused = false;
  let hasLeft = false;
  let session: TableSessionContext | null = null;
  /** Of one choice, however often it is sent. */
  let choiceKey = createGuestParticipantId();

  /** Where nothing is kept, the visit lasts as long as the page. */
  const keepKey = (key: string) => {
    visitKey = key;
    if (key !== readStored(keptName, "sessionStorage")) removeStored(roundName, "sessionStorage");
    if (key) writeStored(keptName, key, "sessionStorage");
    else removeStored(keptName, "sessionStorage");
  };
  /** Loaded again after somebody has sent it, the page says so, and offers nobody the same dishes once more. */
  const showRound = (round: TableSessionContext) => {
    session = round;
    const { tableSessionId, roundId } = round;
    writeStored(roundName, JSON.stringify({ tableSessionId, roundId }), "sessionStorage");
  };
  const identify = () => ({ ...table, participantId, tableAccessKey: visitKey || printedKey });

  async function ask<Answer>(request: () => Promise<Answer>): Promise<Answer> {
    try {
      return await request();
    } catch (error) {
      const reason = readRefusalCode(error);
      if (NO_ACCESS.includes(reason)) keepKey("");
      // What follows is another choice.
      if (reason === "table_choice_sent") choiceKey = createGuestParticipantId();
      throw isUnanswered(error) ? new Error(NO_ANSWER, { cause: error }) : error;
    }
  }

  /** Once for each scan. Where there was no answer, the next call asks again. */
  async function exchange(): Promise<void> {
    if (visitKey || !printedKey) return;
    const request = buildTableAccessPayload(identify());
    const { sessionAccessKey } = await buyersClient.restaurantTableExchangeAccess<{ sessionAccessKey: string }>(
      request,
    );
    keepKey(sessionAccessKey);
    // A page that is still open tomorrow begins no other visit.
    printedKey = "";
    hidePrintedKey();
  }

  async function joinRound(): Promise<void> {
    await exchange();
    const shown = readStoredJson(roundName, "sessionStorage");
    const round = shown
      ? buyersClient.restaurantTableRefreshSession<TableSessionContext>(
          buildTableRefreshPayload({ ...identify(), ...toFields(shown) }),
        )
      : buyersClient.restaurantTableJoinSession<TableSessionContext>(buildTableAccessPayload(identify()));
    showRound(await round);
  }

  /** All that is done at the table. */
  const act = <Answer>(request: () => Promise<Answer>) =>
    ask(async () => {
      await exchange();
      return request();
    });

  const merge = (news: Partial<TableSessionContext>) => {
    if (session) showRound({ ...session, ...news });
  };

  return {
    /** By which the menu takes orders. Empty where the table's code or the visit is over. */
    getAccessKey: () => (isRefused ? "" : visitKey || printedKey),
    getSession: () => session,
    hasLeft: () => hasLeft,
    /** Whoever can't be asked now is asked when the guest orders. */
    async join(): Promise<void> {
      if (!visitKey && !printedKey) return;
      await ask(joinRound).catch((error) => {
        isRefused = NO_ACCESS.includes(readRefusalCode(error));
      });
    },
    async finalize(choice: Pick<TableSelectionRequest, "billingMode" | "guestName" | "items">) {
      const round = await act(() =>
        buyersClient.restaurantTableFinalizeSelection<TableSessionContext>(
          buildTableFinalizeSelectionPayload({ ...identify(), ...choice, idempotencyKey: choiceKey }),
        ),
      );
      showRound(round);
      return round;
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
      // Once the visit is over, there is nobody to tell.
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
