// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from "vitest";

const calls: [name: string, request: Record<string, unknown>][] = [];
/**
 * Replies are functions, so that a test can also make one throw. They are looked up at the time of
 * the call under the full method name, so a test can change them while a visit is open.
 */
const answers: Record<string, () => unknown> = {};
/**
 * The call is noted before its reply is made, so refused and unanswered calls are in the list too,
 * under the name without its prefix.
 */
const ask = (name: string) => async (request: Record<string, unknown>) => {
  calls.push([name.replace("restaurantTable", ""), request]);
  return answers[name]?.() ?? { tableSessionId: "v1", roundId: "r1", joinedCount: 1, readyCount: 0 };
};
// Vitest hoists this mock above the constants. That works because ask is only read when a method
// of the client is used, which is after they are set.
vi.mock("../../../core/backend/buyersClient", () => ({
  buyersClient: new Proxy({}, { get: (_, name) => ask(String(name)) }),
}));

const SCAN = "/catalogo/fogon?servicio=mesa&mesa=4&acceso=printed&x=1#postres";
const items = [{ productId: "soup" }] as never;
const choice = { billingMode: "shared", guestName: "", items } as const;

/** Opens the page anew. It only knows what is stored on the phone. */
async function open(printedKey = "") {
  // Drops the module's map of opened visits. Without this, a second opening would return the visit
  // that is already in memory.
  vi.resetModules();
  const { openTableVisit } = await import("./tableVisit");
  return openTableVisit({ catalogId: "fogon", tableCode: "4", printedKey });
}

/**
 * The visit decides by the code in details, not by the outer one, and passes the message on
 * unchanged.
 */
const refuse = (code: string, message: string) => () => {
  throw Object.assign(new Error(message), { code: "functions/not-found", details: { code } });
};
/**
 * Without details this counts as no answer, so the guest reads the visit's own text instead of
 * this message.
 */
const loseAnswer = () => {
  throw Object.assign(new Error("payments"), { code: "functions/unavailable" });
};

beforeEach(() => {
  calls.length = 0;
  for (const name of Object.keys(answers)) delete answers[name];
  // The default round has no sessionAccessKey, so the exchange needs a reply of its own.
  answers.restaurantTableExchangeAccess = () => ({ sessionAccessKey: "v1.key" });
  localStorage.clear();
  sessionStorage.clear();
  // The key is both in the address and in the list of earlier ones, since both must lose it.
  history.replaceState({ beneath: [SCAN] }, "", SCAN);
});

test("a scanned key opens the visit once, and is in no address afterwards; the page goes on when it is loaded again", async () => {
  const visit = await open("printed");
  expect(calls.map(([name, { tableAccessKey }]) => [name, tableAccessKey])).toEqual([
    ["ExchangeAccess", "printed"],
    ["JoinSession", "v1.key"],
  ]);
  expect(visit.getAccessKey()).toBe("v1.key");
  const clean = SCAN.replace("acceso=printed&", "");
  expect([location.pathname + location.search + location.hash, history.state.beneath]).toEqual([clean, [clean]]);

  // Without a printed key, the visit takes v1.key from the session storage and exchanges nothing.
  const again = await open();
  expect(again.getAccessKey()).toBe("v1.key");
  const [first, last] = [calls[0]?.[1], calls.at(-1)?.[1]];
  expect(last).toMatchObject({ tableAccessKey: "v1.key", participantId: first?.participantId });
});

test("a visit goes on when the restaurant publishes its menu under another name", async () => {
  // Done only once here, because the three openings must share one map of visits.
  vi.resetModules();
  const { openTableVisit } = await import("./tableVisit");
  const table = { tableCode: "4", printedKey: "" };
  const visit = await openTableVisit({ ...table, catalogId: "fogon-ana_f1", printedKey: "printed" });
  expect(await openTableVisit({ ...table, catalogId: "brasa-ana_f1" })).toBe(visit);
  expect(await openTableVisit({ ...table, catalogId: "fogon-ana_f2" })).not.toBe(visit);
});

test("who reads that their dishes cost more orders them by pressing again, whatever the phone's clock says", async () => {
  const visit = await open("printed");
  const details = { code: "table_prices_changed", total: 9_000 };
  answers.restaurantTableFinalizeSelection = () => {
    throw Object.assign(new Error("Cambiaron"), { code: "functions/failed-precondition", details });
  };
  await expect(visit.finalize({ ...choice, shownTotal: 6_000 })).rejects.toThrow(/suma \$\s9\.000/);
  delete answers.restaurantTableFinalizeSelection;
  // The dishes are the same as in the refused choice, so the higher of 6,000 and the told 9,000 is
  // sent.
  await visit.finalize({ ...choice, shownTotal: 6_000 });
  const others = [{ productId: "beer" }] as never;
  // Other dishes don't match the told price, so their 4,000 goes out as shown.
  await visit.finalize({ ...choice, items: others, shownTotal: 4_000 });
  const sent = calls.filter(([name]) => name === "FinalizeSelection").map(([, { shownTotal }]) => shownTotal);
  expect(sent).toEqual([6_000, 9_000, 4_000]);
});

test("loaded again, the page shows what somebody has sent meanwhile, until the guest orders something else", async () => {
  const visit = await open("printed");
  await visit.finalize(choice);
  const sent = { tableSessionId: "v1", roundId: "r1", isReady: true, orderId: "o1" };
  answers.restaurantTableRefreshSession = () => sent;
  const again = await open();
  expect(calls.at(-1)).toMatchObject(["RefreshSession", { tableSessionId: "v1", roundId: "r1" }]);
  expect(again.getSession()).toEqual(sent);
  // Forgets the stored round, so the next opening joins instead of refreshing.
  again.startNewRound();
  await open();
  expect(calls.at(-1)?.[0]).toBe("JoinSession");

  // The next visit doesn't know the rounds of the last one.
  answers.restaurantTableExchangeAccess = () => ({ sessionAccessKey: "v2.key" });
  // The new key differs from the stored v1.key, which removes the round noted under it before
  // joinRound looks for one.
  await open("printed");
  expect(calls.at(-1)?.[0]).toBe("JoinSession");
});

test("a guest's own check is theirs until the visit ends, also on another page of the same phone", async () => {
  const check = { isSeparate: true, guestName: "Ana" };
  const visit = await open("printed");
  expect(visit.getCheck()).toBeUndefined();
  visit.keepCheck(check);
  visit.startNewRound();
  expect(visit.getCheck()).toEqual(check);
  // Stands for another page on the same phone: the key and the round are gone, but the check is
  // kept outside the session storage.
  sessionStorage.clear();
  expect((await open("printed")).getCheck()).toEqual(check);
  answers.restaurantTableJoinSession = () => ({ tableSessionId: "v2", roundId: "r9" });
  // The exchange returns v1.key again, so a round left in storage would be refreshed as v1, and
  // the check would still match. Once cleared, the page joins v2 and the check of v1 no longer
  // counts.
  sessionStorage.clear();
  expect((await open("printed")).getCheck()).toBeUndefined();
});

test("a page that is still open after the visit opens no other one", async () => {
  const visit = await open("printed");
  answers.restaurantTableFinalizeSelection = refuse("table_visit_over", "Tu visita a esta mesa terminó.");
  await expect(visit.finalize(choice)).rejects.toThrow("Tu visita a esta mesa terminó.");
  calls.length = 0;
  const round = { tableSessionId: "v1", roundId: "r1", joinedCount: 1, readyCount: 0 };
  // requestService isn't async and throws at once when there is no key. The async wrapper turns
  // that into a rejection, as with the others.
  const acts = [() => visit.finalize(choice), async () => visit.requestService(round, "check")];
  for (const act of [...acts, () => visit.withdraw(round), () => visit.createOrder(round)]) {
    await expect(act()).rejects.toThrow("Tu visita a esta mesa terminó. Escanea de nuevo el QR de la mesa.");
  }
  expect(calls).toEqual([]);
  expect((await open()).getAccessKey()).toBe("");
});

test("a guest whose visit is over can leave, whether or not the page knows it already", async () => {
  const visit = await open("printed");
  const round = await visit.finalize(choice);
  answers.restaurantTableLeaveSession = refuse("table_visit_over", "Tu visita a esta mesa terminó.");
  await visit.leave(round);
  // The first call has already dropped the key, so this one sends nothing and still succeeds.
  await visit.leave(round);
  expect([visit.hasLeft(), visit.getSession()]).toEqual([true, null]);
  answers.restaurantTableLeaveSession = loseAnswer;
  // Only a refusal that ends access counts as having left. A lost answer is thrown on, so the
  // guest can try again.
  await expect((await open("printed")).leave(round)).rejects.toThrow("El restaurante no responde.");
});

test("an old code takes no orders; without an answer the guest's order asks again", async () => {
  answers.restaurantTableExchangeAccess = refuse("table_code_invalid", "El código de esta mesa ya no sirve.");
  expect((await open("printed")).getAccessKey()).toBe("");
  answers.restaurantTableExchangeAccess = loseAnswer;
  const visit = await open("printed");
  // The printed key is only forgotten after a successful exchange, so it remains for the next
  // attempt.
  expect(visit.getAccessKey()).toBe("printed");
  await expect(visit.finalize(choice)).rejects.toThrow("El restaurante no responde.");
  answers.restaurantTableExchangeAccess = () => ({ sessionAccessKey: "v1.key" });
  // The exchange runs before the payload is built, so the order already carries v1.key.
  await visit.finalize(choice);
  expect(calls.at(-1)).toMatchObject(["FinalizeSelection", { tableAccessKey: "v1.key" }]);
});

test("a choice keeps its name until it is taken back or sent, and each round is created under its own", async () => {
  const visit = await open("printed");
  answers.restaurantTableFinalizeSelection = loseAnswer;
  await expect(visit.finalize(choice)).rejects.toThrow();
  delete answers.restaurantTableFinalizeSelection;
  const round = await visit.finalize(choice);
  await visit.withdraw(round);
  await visit.finalize(choice);
  answers.restaurantTableFinalizeSelection = refuse("table_choice_sent", "ya se envió");
  await expect(visit.finalize(choice)).rejects.toThrow("ya se envió");
  delete answers.restaurantTableFinalizeSelection;
  await visit.finalize(choice);
  const keys = calls.filter(([name]) => name === "FinalizeSelection").map(([, { idempotencyKey }]) => idempotencyKey);
  // The lost answer keeps the first key for the retry. Withdrawing makes a second, which the
  // refused choice still uses, and that refusal makes the third.
  expect(keys).toEqual([keys[0], keys[0], keys[2], keys[2], keys[4]]);
  expect(new Set(keys).size).toBe(3);

  await visit.createOrder(round);
  await visit.createOrder({ ...round, roundId: "r2" });
  const created = calls.filter(([name]) => name === "CreateOrder").map(([, { idempotencyKey }]) => idempotencyKey);
  // These keys come from the round's id, so sending the same round again would repeat its key.
  expect(created).toEqual(["r1-create", "r2-create"]);
  await visit.leave(round);
  expect([visit.hasLeft(), visit.getSession(), visit.getAccessKey()]).toEqual([true, null, ""]);
});

test("a guest whom a waiter gives another table reads so when they look at their phone", async () => {
  answers.restaurantTableJoinSession = () => ({ tableSessionId: "v1", roundId: "r1", tableLabel: "Mesa 4" });
  const visit = await open("printed");
  const tell = vi.fn();
  visit.followTable(tell);
  answers.restaurantTableRefreshSession = () => ({ tableSessionId: "v1", roundId: "r1", tableLabel: "Mesa 9" });
  await visit.look();
  // The label is already "Mesa 9" by now, so the page isn't told twice.
  await visit.look();
  expect(tell).toHaveBeenCalledExactlyOnceWith("Mesa 9");
  expect(visit.getTableLabel()).toBe("Mesa 9");
});
