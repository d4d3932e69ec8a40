/*
 * Compares one fixed earlier signal with a later one per case, and checks what a device with
 * certain rights says aloud. Both go through `readOperationSignal` first, so the cases are written
 * as stored documents and may leave out the kinds of news that they don't need.
 */
import { expect, test } from "vitest";
import type { RestaurantOperationCapabilities } from "../staff/operationCapabilities";
import { compareSignals, readOperationSignal } from "./operationNews";
import { formatOperationTime } from "./orderTexts";

const TONIGHT = "2026-03-05T20:00:00.000Z";

const order = { signalNonce: "1", actionId: "", place: "Mesa 4", count: 4 };
/**
 * What the device already knows: signal 1, with four orders counted so far. A case that repeats
 * `order` unchanged has no new order to tell.
 */
const before = { signalNonce: "1", actionId: "", news: { order } };
const cook = { kitchen: true };
const waiter = { tablesView: true, serve: true };
const ready = { signalNonce: "2", actionId: "kds-1", place: "Mesa 8", detail: "Ajiaco" };

/**
 * A case without `who` passes empty capabilities, with which orders, voids, requests and the inbox
 * are all heard.
 */
const hear = (now: object, capabilities: RestaurantOperationCapabilities = {}, ownId = "") =>
  compareSignals(readOperationSignal(before), readOperationSignal(now), {
    capabilities,
    // An empty id is nobody's own. Without the first check, signals that carry no `actionId` would
    // match the default `ownId` and be passed over.
    isOwn: (id) => id !== "" && id === ownId,
  });

interface Case {
  told: string;
  now: object;
  who?: RestaurantOperationCapabilities;
  ownId?: string;
  hasNews: boolean;
  aloud: string[];
  isWarning?: boolean;
  isInInbox?: boolean;
  tableId?: string;
}

// After a gap in the network the count goes from 4 to 7: one order is told by name, and 7 - 4 - 1
// = 2 are added as "Y 2 más". When an own press came last, its outer signal is skipped, but the
// order's news has its own nonce and is still told.
test.each<Case>([
  { told: "nothing new", now: before, hasNews: false, aloud: [] },
  {
    told: "a press that only the board has to know of",
    now: { ...before, signalNonce: "2" },
    hasNews: true,
    aloud: [],
  },
  {
    told: "a dish that is ready, to who brings it",
    now: { signalNonce: "2", news: { order, ready } },
    who: waiter,
    hasNews: true,
    aloud: ["Listo: Ajiaco · Mesa 8."],
  },
  {
    told: "a dish that won't come, to who has to tell the guests",
    now: { signalNonce: "2", news: { order, missing: { ...ready, detail: "Ajiaco · Sin guascas" } } },
    who: waiter,
    hasNews: true,
    aloud: ["Faltante en Mesa 8: Ajiaco · Sin guascas."],
    isWarning: true,
  },
  {
    told: "an order for later, and when it is for",
    now: { signalNonce: "2", news: { order: { ...order, signalNonce: "2", detail: TONIGHT } } },
    who: cook,
    hasNews: true,
    aloud: [`Pedido nuevo para el ${formatOperationTime(TONIGHT)}: Mesa 4.`],
  },
  {
    told: "a dish that is ready, to another cook",
    now: { signalNonce: "2", news: { order, ready } },
    who: cook,
    hasNews: true,
    aloud: [],
  },
  {
    told: "a dish that is ready, where it was finished",
    now: { signalNonce: "2", actionId: "kds-1", news: { order, ready } },
    ownId: "kds-1",
    hasNews: false,
    aloud: [],
  },
  {
    told: "a new order that a press here came right after",
    now: { signalNonce: "3", actionId: "kds-1", news: { order: { ...order, signalNonce: "2" } } },
    ownId: "kds-1",
    hasNews: true,
    aloud: ["Pedido nuevo: Mesa 4."],
  },
  {
    told: "all that came while there was no network",
    now: {
      signalNonce: "5",
      news: {
        order: { ...order, signalNonce: "3", count: 7 },
        void: { signalNonce: "4", place: "Mesa 2" },
        request: { signalNonce: "5", place: "Mesa 7", detail: "check", tableId: "t7" },
      },
    },
    hasNews: true,
    aloud: ["Pedido nuevo: Mesa 4. Y 2 más.", "Anulado: Mesa 2. No lo prepares.", "Mesa 7 pide la cuenta."],
    isWarning: true,
    tableId: "t7",
  },
  {
    told: "a delivery without a price, which isn't on the board",
    now: { signalNonce: "2", news: { order, inbox: { signalNonce: "2", place: "CAT-1" } } },
    hasNews: true,
    aloud: ["Domicilio por acordar: CAT-1. Está en Tomar pedido › Pedidos."],
    isInInbox: true,
  },
])("$told: $aloud", ({ now, who, ownId, hasNews, aloud, isWarning = false, isInInbox = false, tableId = "" }) => {
  const heard = { aloud, isWarning, isInInbox, tableId };
  // Compares the whole result, so a case also fails on a warning or a table that it doesn't
  // expect. No case has a signal for guests, hence the constant `false`.
  expect(hear(now, who, ownId)).toEqual({ hasNews, haveGuestsChanged: false, ...heard });
});
