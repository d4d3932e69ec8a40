/*
 * Checks what a caller gets from the function clients: the name and payload that go out, the
 * answer that comes back, and above all how a failure is reworded. Tests about lost or foreign
 * answers run the real SDK against a local backend, because the exact wording of the SDK's errors
 * decides the outcome. The others use `answerWith`, which replaces the SDK with a scripted list of
 * answers and records the calls. Failures pass through `caught`, which turns a rejection into a
 * value to compare. The recurring question is whether `isNetworkError` holds, since a refusal is
 * final while a lost answer leaves the result unknown.
 */
import { httpsCallable } from "firebase/functions";
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { startBackend } from "../../../backend/startBackend";
import { connectClient } from "../../../backend/testing/connectClient";
import { openFragileLine } from "../../../backend/testing/fragileLine";
import { switchesOf } from "../../../backend/testing/switches";
import { isNetworkError } from "../runtime/networkErrors";
import type { CallableClientSettings } from "./callableClient";
import { createCatalogClient } from "./catalogClient";
import { create99EnviosClient } from "./envios99Client";
import type { InventoryMutationRequest } from "./inventoryMutation";
import { createInvoiceScanClient } from "./invoiceScanClient";
import { createMercadoLibreClient } from "./mercadoLibreClient";
import { createRestaurantClient } from "./restaurantClient";
import { createShippingCenterClient } from "./shippingCenterClient";
import { createStockClient } from "./stockClient";
import { buildSupportThreadActionPatch, createSupportClient } from "./supportClient";

// Some tests switch to fake timers. Left on, they would stall later tests that wait for a real
// backend.
afterEach(() => vi.useRealTimers());

/** Answers in turn, with an answer or a failure, and notes what was called. */
function answerWith(...answers: unknown[]) {
  const calls: [name: string, payload: object][] = [];
  // An empty object is enough as the instance: `createFunctionCaller` only checks that it is
  // truthy before it picks the factory.
  const settings = {
    functionsInstance: {},
    callableFactory: (_: unknown, name: string) => async (payload: object) => {
      calls.push([name, payload]);
      // The last answer is never removed, so it serves every further call. One scripted failure
      // thus also answers a retry.
      const answer = answers.length > 1 ? answers.shift() : answers[0];
      if (answer instanceof Error) throw answer;
      return answer;
    },
  } as CallableClientSettings;
  return { calls, settings };
}

const fail = (message: string, fields = {}) => Object.assign(new Error(message), fields);
/**
 * If the promise resolves after all, its answer is returned, and the comparison with the expected
 * failure then fails the test.
 */
const caught = (promise: Promise<unknown>) => promise.catch((error: unknown) => error);

const thread = { ownerUid: "ana", threadId: "s1", storeId: "s1" };

test("a person reads what the cloud said, and learns when it can't be reached", async () => {
  const backend = await startBackend({ port: 0 });
  const { functions, close } = await connectClient(backend);
  onTestFinished(() => Promise.all([close(), backend.close()]).then(() => {}));
  const client = createStockClient({ functionsInstance: functions, callableFactory: httpsCallable });
  const commit = () => caught(client.commitInventoryMutation({} as InventoryMutationRequest));

  const refusal = {
    status: "FAILED_PRECONDITION",
    message: "Ya no hay unidades.",
    details: { code: "stock" },
  } as const;
  // The backend is told to refuse the next call, so the empty mutation above is never judged on
  // its content.
  await switchesOf(backend).failNextCall({ functionName: "inventoryCommitMutation", ...refusal });
  const refused = await commit();
  // The cloud sent only `code` in the details. The client adds the other two fields with their
  // neutral values, so screens can read them without checking.
  expect(refused).toMatchObject({
    message: "Ya no hay unidades.",
    code: "functions/failed-precondition",
    details: { code: "stock", diagnosticId: "", whatsappAvailable: false },
  });
  expect(isNetworkError(refused)).toBe(false);

  await switchesOf(backend).dropConnections();
  const lost = await commit();
  // A call that never arrived ends in " [0]", which `NO_ANSWER` matches. The failure made for it
  // has no details, hence null, and the text is the client's own.
  expect(lost).toMatchObject({
    message: "No fue posible completar la operacion de pagos. Intenta nuevamente.",
    details: null,
  });
  expect(isNetworkError(lost)).toBe(true);
});

test("a client that isn't connected to the cloud says so in its own words", async () => {
  const page = { limit: 50, legacyFallback: true };
  // Empty settings leave `createFunctionCaller` nothing to send with, so it throws the client's
  // own text before any call is made.
  expect(await caught(createSupportClient({}).listThreads(page))).toMatchObject({ message: /soporte/ });
  expect(await caught(createShippingCenterClient({}).track("Coordinadora"))).toMatchObject({
    message: /Quorvi Envios/,
  });
  // The same shipping client uses another wording here, because labels come from 99Envios.
  expect(await caught(createShippingCenterClient({}).pdf())).toMatchObject({ message: /99Envios/ });
});

test("support answers within 15 seconds, and its failures are told without the cloud's own words", async () => {
  const generic = "No pudimos conectar con soporte. Intenta de nuevo en un momento.";
  // Taken in this order by the three calls below: one answer, then two failures.
  const { settings, calls } = answerWith(
    { data: { threads: [] } },
    fail("INTERNAL [500]"),
    fail("Escribe algo. [400]"),
  );
  const client = createSupportClient(settings);
  expect(await client.listThreads({ limit: 50, legacyFallback: true })).toEqual({ threads: [] });
  expect(calls).toEqual([["supportListThreads", { limit: 50, legacyFallback: true }]]);
  // "INTERNAL [500]" is in capitals, so it doesn't match the lower-case status pattern of
  // `NO_ANSWER`. Only its status is cut off, which is why the cause reads "INTERNAL", and the
  // support client then puts its generic text in front.
  expect(await caught(client.sendMessage({ ...thread, message: {} }))).toMatchObject({
    message: generic,
    cause: { message: "INTERNAL" },
  });
  expect(await caught(client.sendMessage({ ...thread, message: {} }))).toMatchObject({ message: "Escribe algo." });

  vi.useFakeTimers();
  // A promise that never settles stands for a cloud that stays silent, so only the client's own
  // time limit can end the call.
  const hanging = { ...settings, callableFactory: () => () => new Promise(() => {}) } as CallableClientSettings;
  // The call must start before the clock moves and be awaited afterwards: awaiting it here would
  // hang, as nothing would advance the fake time.
  const outcome = caught(createSupportClient(hanging).listMessages(thread));
  await vi.advanceTimersByTimeAsync(15_000);
  const tooLate = await outcome;
  expect(tooLate).toMatchObject({ message: generic });
  expect(isNetworkError(tooLate)).toBe(true);
  // The limit must not leave a timer running once the call has ended.
  expect(vi.getTimerCount()).toBe(0);
});

test("a resolved thread is kept for three calendar months", () => {
  const patch = buildSupportThreadActionPatch("resolve", "luis", "2025-11-30T12:00:00.000Z");
  // Three months after 30 November is 30 February, which rolls over to 2 March in 2026, a year
  // whose February has 28 days. Counting 90 days would give 28 February instead.
  expect(patch).toMatchObject({ status: "resolved", resolvedBy: "luis", retainedUntil: "2026-03-02T12:00:00.000Z" });
  expect(buildSupportThreadActionPatch("read", "luis", "t")).toEqual({ updatedAt: "t", updatedBy: "luis" });
});

/**
 * The details mix what the filter has to tell apart: plain facts, personal fields, secrets inside
 * a free text, a list that is too long and deep nesting. `providerStatus` varies because the retry
 * of a quote depends on it.
 */
const carrierFailure = (providerStatus: number) =>
  fail("No hay cobertura", {
    code: "functions/unavailable",
    details: {
      provider: "99envios",
      providerStatus,
      customerPhone: "3001234567",
      address: { street: "Calle 5" },
      note: "Bearer abc.def token=xyz",
      routes: Array.from({ length: 30 }, (_, index) => index),
      a: { b: { c: { d: { e: "deep" } } } },
    },
  });

test("what the carrier tells about a customer never reaches a screen", async () => {
  const { settings } = answerWith(carrierFailure(400));
  const failure = await caught(create99EnviosClient(settings).pdf());
  expect(failure).toMatchObject({ message: "No hay cobertura", code: "functions/unavailable" });
  // The shape survives while values are replaced: the number 400 becomes text, `address` stays an
  // object with its street hidden, only the secrets within `note` are masked, and 30 routes are
  // cut to 20.
  expect((failure as { details: object }).details).toEqual({
    provider: "99envios",
    providerStatus: "400",
    customerPhone: "[redactado]",
    address: { street: "[redactado]" },
    note: "Bearer [redactado] token=[redactado]",
    routes: Array.from({ length: 20 }, (_, index) => String(index)),
    a: { b: { c: { d: { e: "[redactado]" } } } },
  });
});

test("what the marketplace tells about a buyer never reaches a screen either", async () => {
  // Here `buyer` is hidden as a whole, unlike the carrier's `address`, which keeps its inner keys.
  const details = { status: 404, buyer: { nickname: "ROSA" }, orders: [{ email: "r@x.co", fee: 7_800 }] };
  // The details sit under `customData`, where the client must look when the error has no `details`
  // of its own. The second failure has no message, so the client's default text has to appear.
  const { settings } = answerWith(fail("FirebaseError: El pedido no existe", { customData: { details } }), fail(""));
  const { refreshOrder } = createMercadoLibreClient(settings);
  const request = { ownerUid: "ana", storeId: "s1", orderId: "o1" };
  expect(await caught(refreshOrder(request))).toMatchObject({
    message: "El pedido no existe",
    code: "marketplace/error",
    details: { status: "404", buyer: "[redactado]", orders: [{ email: "[redactado]", fee: "7800" }] },
  });
  expect(await caught(refreshOrder(request))).toMatchObject({ message: /operacion con Mercado Libre/, details: null });
});

test("no more than a glance of what the marketplace answers is kept", async () => {
  const list = (length: number) => Array.from({ length }, (_, index) => index);
  const members = Object.fromEntries(list(100).map((index) => [`item${index}`, index]));
  // Each part exceeds one limit. `fee` appears at two depths to show that depth alone decides: the
  // outer one is kept as "1", the one inside `d` is hidden.
  const details = { a: { b: { c: { fee: 1, d: { fee: 2 } } } }, list: list(40), members };
  const { settings } = answerWith(fail("No", { details: { ...details, text: "x".repeat(600) } }));
  const failure = await caught(createMercadoLibreClient(settings).syncAll({ ownerUid: "ana", storeId: "s1" }));
  // What remains is 30 of 40 list items, 80 of 100 members and 500 of 600 characters.
  expect((failure as { details: object }).details).toEqual({
    a: { b: { c: { fee: "1", d: { fee: "[redactado]" } } } },
    list: list(30).map(String),
    members: Object.fromEntries(list(80).map((index) => [`item${index}`, String(index)])),
    text: "x".repeat(500),
  });
});

// A quote is repeated once, and only when the carrier itself was failing. Status 400 is a refusal
// and is shown at once, 503 is followed by a good answer, and 502 fails both times and asks the
// person to try again. An error without the carrier's status isn't repeated.
test.each([
  { answers: [carrierFailure(400)], callCount: 1, outcome: { message: "No hay cobertura" } },
  { answers: [carrierFailure(503), { data: { price: 1 } }], callCount: 2, outcome: { price: 1 } },
  { answers: [carrierFailure(502)], callCount: 2, outcome: { message: /pulsa Cotizar para reintentar/ } },
  { answers: [fail("INTERNAL [500]")], callCount: 1, outcome: { message: /^No pudimos conectar con 99Envios/ } },
])("a quote is asked for $callCount times when it ends in $outcome", async ({ answers, callCount, outcome }) => {
  vi.useFakeTimers();
  const { settings, calls } = answerWith(...answers);
  const quote = caught(createShippingCenterClient(settings).quote({ city: "Cali" }));
  // The pause before the second attempt runs on the fake clock, so the quote would never finish
  // without this step.
  await vi.advanceTimersByTimeAsync(350);
  expect(await quote).toMatchObject(outcome);
  expect(calls).toHaveLength(callCount);
});

test("each shipment goes to the carrier that it names", async () => {
  const { settings, calls } = answerWith({});
  const client = createShippingCenterClient(settings);
  await client.createShipment("99envios", { shipmentRequest: { id: 1 } });
  await client.preShipment({ id: 2 });
  await client.createShipment("Coordinadora", { id: 3 });
  await client.cancelShipment("99Envios ", { id: 4 });
  await client.quote({ providerId: "Servientrega" });
  await client.connectProvider("99envios", { storeId: "s1", credentials: { email: "a" } });
  // The comparison is exact, in order and content. Carrier names are trimmed and put in lower
  // case, so "99Envios " becomes "99envios". New shipments for that carrier go to its own function
  // with the request repeated under `preShipmentRequest`, while cancelling uses the common
  // function. On connecting, the email is also copied out of the credentials.
  expect(calls).toEqual([
    ["shippingCreatePreShipment99Envios", { shipmentRequest: { id: 1 }, preShipmentRequest: { id: 1 } }],
    ["shippingCreatePreShipment99Envios", { id: 2, preShipmentRequest: { id: 2 } }],
    ["shippingCreateShipment", { id: 3, providerId: "coordinadora" }],
    ["shippingCancelShipment", { id: 4, providerId: "99envios" }],
    ["shippingQuote", { providerId: "servientrega" }],
    ["shippingConnectAccount99Envios", { storeId: "s1", credentials: { email: "a" }, email: "a" }],
  ]);
});

test("the scanner hides messages that could name a credential", async () => {
  // "not-found" comes without a status, so it isn't taken for a lost answer and may be read as it
  // is.
  const { settings } = answerWith(fail("bad access_token"), fail("not-found"));
  const client = createInvoiceScanClient(settings);
  expect(await caught(client.deleteSource())).toMatchObject({ message: /Escaner Inteligente/ });
  expect(await caught(client.deleteSource())).toMatchObject({ message: "not-found" });
});

test("of a failed payment a screen learns the message and three details", async () => {
  const details = { code: "x".repeat(200), diagnosticId: "d1", whatsappAvailable: "true", buyer: "Rosa" };
  const { settings, calls } = answerWith(fail("FirebaseError: La cotización venció [412]", { details }), fail(""));
  const client = createCatalogClient(settings);
  // The SDK's prefix and " [412]" are cut from the message. The code of 200 characters is
  // shortened to 120, and the text "true" counts as false because only a real boolean is accepted.
  expect(await caught(client.start())).toMatchObject({
    message: "La cotización venció",
    code: "catalog-payments/error",
    details: { code: "x".repeat(120), diagnosticId: "d1", whatsappAvailable: false },
  });
  const { restaurantShiftOpen } = createRestaurantClient(settings);
  expect(await caught(restaurantShiftOpen({ storeId: "s1" }))).toMatchObject({ message: /operacion de pagos/ });
  expect(calls.at(-1)).toEqual(["restaurantShiftOpen", { storeId: "s1" }]);
});

test("an answer that breaks off doesn't count as a refusal", async () => {
  const backend = await startBackend({ port: 0 });
  const line = await openFragileLine(backend);
  // The client connects to the line, not to the backend, so that the line can cut an answer on its
  // way back.
  const { functions, uid, close } = await connectClient(line, { email: "ana@quorvi.test" });
  onTestFinished(async () => {
    await close();
    line.close();
    await backend.close();
  });
  const client = createStockClient({ functionsInstance: functions, callableFactory: httpsCallable });
  // Both commits send this same request, with the same idempotency key, as a caller would when it
  // can't know whether the first one was carried out.
  const request = { ownerUid: uid, idempotencyKey: "sale", writes: [], inventoryDeltas: [] };
  const commit = () => client.commitInventoryMutation(request as unknown as InventoryMutationRequest);
  // Not awaited, because the break only happens during the commit that follows.
  void line.breakBefore(/"committedAt"/);
  expect(isNetworkError(await caught(commit()))).toBe(true);
  expect(await commit()).toHaveProperty("committedAt");
});

// With status 200 the SDK complains about the body: not JSON, or JSON without a data field. With
// the others it reports a lower-case word and the status, such as "unknown [502]". `NO_ANSWER`
// covers these forms, so even a 403 isn't taken for the function's own refusal.
test.each([
  { status: 200, page: "<html>Bienvenido al hotel</html>" },
  { status: 200, page: '{"login":true}' },
  { status: 403, page: "<html>Inicia sesión</html>" },
  { status: 404, page: "" },
  { status: 502, page: "<html>Bad Gateway</html>" },
])("a page with status $status that no function wrote doesn't count as a refusal: $page", async ({ status, page }) => {
  const backend = await startBackend({ port: 0 });
  const { functions, close } = await connectClient(backend);
  onTestFinished(() => Promise.all([close(), backend.close()]).then(() => {}));
  const client = createStockClient({ functionsInstance: functions, callableFactory: httpsCallable });
  // Replaced only once the client is connected, and restored before the clean-up. Each call gets a
  // new Response because a body can be read only once.
  const answer = vi.spyOn(globalThis, "fetch").mockImplementation(async () => new Response(page, { status }));
  const failure = await caught(client.commitInventoryMutation({} as InventoryMutationRequest));
  answer.mockRestore();
  expect(failure).toMatchObject({ message: /^No fue posible completar/, code: "functions/unavailable" });
  expect(isNetworkError(failure)).toBe(true);
});
