/*
 * Runs `sendTicket` and `keepUnansweredTicket` against a real sale store and a stubbed cloud, and
 * follows what happens to the cart when a ticket arrives, is refused or gets no answer.
 * `openPhone` builds each phone, records the tickets it sends and lets a test set the next answer.
 * Much of it turns on the idempotency key: a ticket sent again must keep its key, while dishes
 * added later need another.
 */
import { expect, test, vi } from "vitest";
import { createStore } from "zustand";
import type { CartLine } from "../../sales/records/cartLine";
import { createPosSaleStore, type PosSaleState } from "../sale/posSaleState";
import { settleSale } from "../sale/saleRules";
import { normalizeCartDraft } from "../storage/cartDraft";
import { createTestShell } from "../testing/posShell";
import { keepUnansweredTicket, sendTicket } from "./sendTicket";
import type { StaffTable, TicketOutcome, WaiterTicket } from "./tableService";

const soup: CartLine = { id: "soup", name: "Sopa", price: 10_000, cost: 0, quantity: 2, notes: "Sin sal" };
const beer: CartLine = { id: "beer", name: "Cerveza", price: 9_000, cost: 0, quantity: 1 };
const table: StaffTable = {
  id: "t7",
  name: "Mesa 7",
  operationalStatus: "occupied",
  accountId: "R-6",
  declaredGuestCount: 0,
  allergyWarning: "",
  awaitsFirstOrder: false,
  openOrders: [],
  dishProgress: "",
  assignedProfileId: "",
  assignedProfileName: "",
  ownTable: false,
  calls: [],
};
const arrived: TicketOutcome = {
  kind: "sent",
  orderNumber: "R-7",
  queuedInRound: false,
  readyCount: 0,
  joinedCount: 0,
};

/** A waiter's phone, whose cloud answers as it is told. */
function openPhone(kept: Partial<PosSaleState>) {
  const { tableService } = createTestShell().actions;
  const sent: WaiterTicket[] = [];
  // Tickets arrive unless a test queues another answer; a queued one counts for a single call.
  const answer = vi.fn<() => Promise<TicketOutcome>>(async () => arrived);
  const keepTicket = vi.fn(async (_ticket: WaiterTicket) => {});
  const showNotification = vi.fn();
  const sendToCloud = (ticket: WaiterTicket) => {
    // Recorded before the answer, so refused and lost tickets are in the list too. The object
    // itself is kept, which lets a test check identity with `toBe`.
    sent.push(ticket);
    return answer();
  };
  const service = { ...tableService, sendTicket: sendToCloud, keepTicket };
  const shell = createStore(() => createTestShell({ actions: { tableService: service, showNotification } }));
  const sale = createPosSaleStore(kept);
  // As the sale screen does after each change.
  let settled = sale.getState();
  // Each call compares the sale with the state that the previous call settled, so `settled` has to
  // be carried along.
  const settle = () => {
    settled = settleSale(sale.getState(), settled, shell.getState());
    return settled;
  };
  sale.setState(settle());
  const stores = { sale, shell };
  const add = (line: CartLine) => sale.setState(({ cart }) => ({ cart: [...cart, line] }));
  const send = async (guests = 2) => {
    // Settles what the test has changed since, such as an added dish, before the ticket is built.
    sale.setState(settle());
    await sendTicket(stores, table, guests);
  };
  const getDishes = () => sale.getState().cart.map(({ name, quantity }) => `${quantity} ${name}`);
  return { stores, sale, sent, answer, keepTicket, showNotification, add, send, getDishes };
}

test("what the kitchen refuses stays in the cart, and goes as it was changed under the same key", async () => {
  const phone = openPhone({ cart: [soup, beer] });
  phone.answer.mockResolvedValueOnce({ kind: "refused", reason: "Cerveza está agotado." });
  // Zero guests are sent as 1, because `buildTicket` never goes below that.
  await phone.send(0);
  expect(phone.showNotification).toHaveBeenLastCalledWith("Cerveza está agotado.", "error");
  expect(phone.getDishes()).toEqual(["2 Sopa", "1 Cerveza"]);
  // The refusal cleared `sentTicket`, so the next send builds a new ticket from this shorter cart.
  // Its key stays the same because it comes from the cart's mark.
  phone.sale.setState({ cart: [soup] });
  await phone.send();
  expect(phone.getDishes()).toEqual([]);
  const [refused, accepted] = phone.sent;
  expect(refused).toMatchObject({
    guestCount: 1,
    tableId: "t7",
    accountId: "R-6",
    items: [{ quantity: 2, note: "Sin sal" }, {}],
  });
  expect(accepted?.items).toHaveLength(1);
  expect(accepted?.idempotencyKey).toBe(refused?.idempotencyKey);
});

test("a waiter reads what a ticket costs if that has changed since they wrote it down", async () => {
  const phone = openPhone({ cart: [soup] });
  // Equal to what the waiter saw, 2 × 10,000, so the message says nothing of prices.
  phone.answer.mockResolvedValueOnce({ ...arrived, total: 20_000 });
  await phone.send();
  expect(phone.showNotification).toHaveBeenLastCalledWith("Comanda R-7 enviada a caja y cocina.", "success");
  phone.add(beer);
  // The beer was shown at 9,000, so this total has to be announced.
  phone.answer.mockResolvedValueOnce({ ...arrived, total: 9_500 });
  await phone.send();
  expect(phone.showNotification.mock.lastCall?.[0]).toMatch(/Cambiaron los precios: suma \$\s9\.500\.$/);
});

const extra = { id: "special", name: "Personalizado", description: "Con queso", cost: 0, price: 2_000 };

test.each([
  { what: "more of a dish than a ticket holds", line: { quantity: 120 }, text: /^Una comanda lleva hasta 99 de cada/ },
  { what: "an extra with a price of its own", line: { customOptions: [extra] }, text: /^Una comanda no lleva indicac/ },
])("$what stays in the cart, and the kitchen gets nothing else instead", async ({ line, text }) => {
  const phone = openPhone({ cart: [{ ...soup, ...line }] });
  await phone.send();
  expect(phone.showNotification.mock.lastCall?.[0]).toMatch(text);
  // The second case sets no quantity and keeps the soup's 2.
  expect([phone.sent.length, phone.getDishes()]).toEqual([0, [`${line.quantity ?? 2} Sopa`]]);
});

test("a drink that is added while nobody knows of the ticket before is a ticket of its own", async () => {
  const phone = openPhone({ cart: [soup] });
  // A rejection leaves `sentTicket` in place, since the kitchen may have the ticket or not.
  phone.answer.mockRejectedValueOnce(new Error("El dispositivo no tiene espacio."));
  await phone.send();
  phone.add(beer);
  // The cart now holds soup and beer, but the stored ticket goes again with the soup alone. When
  // it arrives only its own dishes are taken out, and the beer remains.
  await phone.send();
  expect(phone.getDishes()).toEqual(["1 Cerveza"]);
  await phone.send();
  expect(phone.getDishes()).toEqual([]);
  const [lost, again, drink] = phone.sent;
  // The very same object, not one rebuilt from the larger cart.
  expect(again).toBe(lost);
  expect(drink?.idempotencyKey).not.toBe(lost?.idempotencyKey);
  expect(drink?.items).toMatchObject([{ productId: "beer" }]);
});

test("a page that is closed before the answer leaves the ticket to the device, and an empty cart", async () => {
  const phone = openPhone({ cart: [soup] });
  // This promise never settles, as if the page had closed while waiting.
  phone.answer.mockReturnValueOnce(new Promise(() => {}));
  // Awaiting this would hang the test. `sendTicket` runs up to its first await at once, so
  // `sentTicket` is already in the store on the next line.
  void phone.send();
  // The trip through JSON leaves only what a stored draft can hold. The draft must also come back
  // without `isProcessing` set, or `keepUnansweredTicket` would return early.
  const { updatedAt: _savedAt, ...draft } = normalizeCartDraft(JSON.parse(JSON.stringify(phone.sale.getState())));
  const reopened = openPhone(draft);
  await keepUnansweredTicket(reopened.stores);
  // Compared by content, because the reopened ticket is a copy.
  expect(reopened.keepTicket).toHaveBeenCalledExactlyOnceWith(phone.sent[0]);
  expect(reopened.getDishes()).toEqual([]);
});
