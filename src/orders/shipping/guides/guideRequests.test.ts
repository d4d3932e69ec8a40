/*
 * Takes orders through the whole course of a guide, from the desk to the played carrier and back,
 * and checks that no order is given a second guide by accident. The shop, its store and its
 * carrier account are set up once and shared, so guides pile up from test to test. That is why
 * each test takes an order of its own and compares the paid guides with those there before.
 * Devices are separate desks over the same cloud, which lets one hold an outdated copy of what
 * another has changed.
 */
import type { StoreRow } from "../../../core/rules/storeRow";
import "fake-indexeddb/auto";
import { beforeEach, expect, test, vi } from "vitest";
import { sampleAccount } from "../../../../backend/shipping/played/sampleAccounts";
import { findShipment, listShipments, saveShipment } from "../../../../backend/shipping/played/shipments";
import { switchesOf } from "../../../../backend/testing/switches";
import { type Fields, toFields } from "../../../core/rules/cloudValues";
import { openTestShop } from "../../../local-first/testing/openTestShop";
import type { ConfirmRequest } from "../../../ui/feedback/GlobalConfirmDialog";
import { createOrderTasks } from "../../flow/orderTasks";
import type { ShippingDesk } from "../shippingDesk";
import { quoteOrder, shippingOrigin } from "../testing/quotedOrder";
import { openTestDesk } from "../testing/shippingDesk";

const { backend, cloud, session } = await openTestShop();
/**
 * Static imports would be evaluated before openTestShop has run, so the modules under test are
 * loaded here, once the shop is open.
 */
const { shippingCenterClient } = await import("../../../core/backend/backendClients");
const { confirmGuideRequest, prepareOrderGuide, registerEnvios99GuideRequest, requestGuideForOrder } = await import(
  "./guideRequests"
);
const { markGuideExternal } = await import("./markGuideExternal");
const { voidMissingGuideRecord } = await import("./voidMissingGuideRecord");
const { runAutoGuideRequest } = await import("./autoGuideRequest");
const { retryGuideRequest } = await import("./retryGuideRequest");

const settings = { activeStoreId: "s1", shippingOwnerUid: session.ownerUid, shippingOrigin };

await cloud((store) => store.set("stores", "s1", { name: "Café Alma" }));
await shippingCenterClient.connectAccount({ storeId: "s1", ownerUid: session.ownerUid, ...sampleAccount });

// An answer that was set to fail once but never asked for would otherwise hit the next test.
beforeEach(() => void vi.restoreAllMocks());

/** The cloud has it, unless it is still on its way there. */
async function takeQuotedOrder({ isInCloud = true } = {}): Promise<StoreRow> {
  const order = await quoteOrder(settings);
  // The id is the key of the cloud's record, so it isn't stored among the fields.
  const { id, ...stored } = order;
  if (isInCloud) await cloud((store) => store.set("orders", id, stored));
  return order;
}

/** The page of orders on one device, which keeps what it hears. */
function openDevice(order: StoreRow, data: Fields = {}) {
  // Questions are collected instead of shown. A test says yes by calling the action of one, at the
  // moment it chooses.
  const questions: ConfirmRequest[] = [];
  const opened = openTestDesk({
    data: { orders: [order], ...data },
    settings,
    actions: { setConfirmDialog: (question) => questions.push(question) },
  });
  const { desk } = opened;
  // Reads the state anew each time, since an update may put another object in the order's place.
  const readOrder = () => desk.shell.getState().data.orders[0] as StoreRow;
  return { ...opened, questions, readOrder, readShipment: () => toFields(toFields(readOrder().shipping).envios99) };
}

/**
 * The first call isn't awaited, so the request it prepares has to be in the desk's state by the
 * time the second one confirms it.
 */
async function askForGuide(desk: ShippingDesk, order: StoreRow): Promise<void> {
  requestGuideForOrder(desk, order);
  await confirmGuideRequest(desk, "");
}

/**
 * Asks the carrier's side rather than the orders, so a surplus guide is found even if no order
 * mentions it.
 */
const listPaidGuides = () =>
  backend.database.change((draft) => listShipments(draft, sampleAccount.email).map(({ guideNumber }) => guideNumber));

/**
 * The real call is made first, so the backend has done its work by the time the error is thrown.
 * It is taken before the spy replaces it, or the spy would call itself. Only the next call is
 * affected.
 */
const loseAnswer = (method: "preShipment" | "guideStatus") => {
  const ask = shippingCenterClient[method];
  vi.spyOn(shippingCenterClient, method).mockImplementationOnce(async (payload) => {
    await ask(payload);
    throw new Error("La conexión se cortó.");
  });
};

type Device = ReturnType<typeof openDevice>;
test.each<{ when: string; ask: (device: Device, order: StoreRow) => Promise<unknown> }>([
  { when: "everything works", ask: ({ desk }, order) => askForGuide(desk, order) },
  {
    when: "somebody taps twice",
    ask({ desk }, order) {
      requestGuideForOrder(desk, order);
      // Both calls start before either has an answer.
      return Promise.all([confirmGuideRequest(desk, ""), confirmGuideRequest(desk, "")]);
    },
  },
  {
    when: "all that waits is being printed meanwhile",
    ask({ desk }, order) {
      // Registers a prepared guide directly, next to the usual way through the desk, so two
      // requests for the same order run side by side.
      const guide = { ...prepareOrderGuide(desk, order), observation: "", confirmedNoGuideInProvider: false };
      return Promise.all([registerEnvios99GuideRequest(desk, guide), askForGuide(desk, order)]);
    },
  },
  {
    when: "the answer gets lost",
    ask({ desk }, order) {
      loseAnswer("preShipment");
      return askForGuide(desk, order);
    },
  },
  {
    when: "the connection breaks after the guide was made, and somebody tries again",
    async ask({ desk }, order) {
      // Losing the first answer alone, as in the case above, leaves no failure. With the status
      // lost as well, the desk reports one although the guide exists, and the retry has to find
      // that guide instead of buying another.
      loseAnswer("preShipment");
      loseAnswer("guideStatus");
      await askForGuide(desk, order);
      expect(desk.state.getState().lastFailure?.message).toContain("verifica que esta guia no exista en el portal");
      await retryGuideRequest(desk);
    },
  },
  {
    when: "another device has asked already, and this one hasn't heard of it",
    async ask({ desk }, order) {
      // The other desk has its own state, so this one still holds the order as it was without a
      // guide.
      await askForGuide(openDevice(order).desk, order);
      await askForGuide(desk, order);
    },
  },
])("an order gets one guide, and shows it, when $when", async ({ ask }) => {
  const order = await takeQuotedOrder();
  const before = await listPaidGuides();
  const device = openDevice(order);
  await ask(device, order);

  // New guides come first in the list. With 2 before and 3 now, slice(0, -2) leaves the new one.
  // With none before, -0 is falsy and undefined keeps the whole list, where an end of 0 would give
  // nothing.
  const [guideNumber, ...others] = (await listPaidGuides()).slice(0, -before.length || undefined);
  expect(others).toEqual([]);
  expect(device.readShipment()).toMatchObject({ guideNumber, realGuideCreated: true });
  const { completionNotice, guideToPrint, lastFailure, guideRequestLabel } = device.desk.state.getState();
  expect({ lastFailure, guideRequestLabel }).toEqual({ lastFailure: null, guideRequestLabel: "" });
  expect(completionNotice?.message).toContain(`La guía ${guideNumber} quedó creada`);
  expect(guideToPrint).toMatchObject({ id: order.id, shipping: { envios99: { guideNumber } } });
});

test("an order that is still on its way to the cloud gets its guide once it is there", async () => {
  const order = await takeQuotedOrder({ isInCloud: false });
  // Marks the order as not yet in the cloud, which matches the record left out above.
  const localFirst = { pendingSync: true, status: "pending" };
  const wanted = { orderId: order.id, orderNumber: "QV-7", requestedAt: 1 };
  const { desk, readShipment } = openDevice({ ...order, localFirst }, { autoShippingGuideRequest: wanted });
  await runAutoGuideRequest(desk);
  expect(desk.state.getState().guideRequestLabel).toBe("");

  // Not awaited yet, because the order reaches the cloud only in the next lines. The label shows
  // that the request is already under way.
  const asking = askForGuide(desk, order);
  expect(desk.state.getState().guideRequestLabel).not.toBe("");
  const { id, ...stored } = order;
  await cloud((store) => store.set("orders", id, stored));
  // This copy has no localFirst mark, so the device now sees the order as synced.
  desk.shell.setState(({ data }) => ({ data: { ...data, orders: [order] } }));
  await asking;
  expect(readShipment()).toMatchObject({ realGuideCreated: true });
});

test("who has gone to another page hears there that an order got no guide", async () => {
  const order = await takeQuotedOrder();
  const { desk, notices } = openDevice(order);
  vi.spyOn(shippingCenterClient, "preShipment").mockRejectedValueOnce(new Error("Sin cobertura."));
  const asking = askForGuide(desk, order);
  // The page is left while the request is running. The failure then has to come as a notice, which
  // names the order because its banner is out of sight.
  desk.state.setState({ isPageLeft: true });
  await asking;
  expect(notices).toEqual([expect.stringMatching(/^Pedido QV-7: .*Sin cobertura\./)]);
});

test("after a request that nobody confirmed, only who has looked at 99Envios gets a guide", async () => {
  const order = await takeQuotedOrder();
  const before = await listPaidGuides();
  const { desk, questions, readOrder, readShipment } = openDevice(order);
  // Settles how a coming request ends. It is called again before the second attempt, and the last
  // retry, which goes without it, gets a guide.
  const leaveUnconfirmed = () =>
    switchesOf(backend).chooseOutcome({ functionName: "shippingCreatePreShipment99Envios", outcome: "unconfirmed" });
  await leaveUnconfirmed();
  await askForGuide(desk, order);
  expect(readShipment()).toMatchObject({ requiresProviderCheck: true, generationAttempt: 1 });
  // Kept for later: the order as it looked after attempt 1, before anybody tried again.
  const firstLook = readOrder();

  // Neither another device nor the sale screen asks for it unseen.
  const other = openDevice(order, { autoShippingGuideRequest: { orderId: order.id, orderNumber: "", requestedAt: 1 } });
  // This device still has the order from before the request. It must learn of the open check from
  // the backend and stop there, without a new attempt.
  await runAutoGuideRequest(other.desk);
  expect(other.desk.state.getState().lastFailure?.message).toContain("99Envíos recibió la solicitud");
  expect(other.readShipment()).toMatchObject({ requiresProviderCheck: true });

  requestGuideForOrder(desk, firstLook);
  // Nothing is pending until the question is answered, so confirming at this point would have no
  // request to send.
  expect(desk.state.getState().pendingRequest).toBeNull();
  expect(questions).toMatchObject([
    { confirmText: "Reintentar", msg: expect.stringContaining("ya revisaste 99Envíos") },
  ]);
  await leaveUnconfirmed();
  // Saying yes prepares the request and the confirmation sends it, which raises the attempt from 1
  // to 2.
  await questions[0]?.action?.();
  await confirmGuideRequest(desk, "");
  expect(readShipment()).toMatchObject({ requiresProviderCheck: true, generationAttempt: 2 });

  // Who looked before the second attempt can't know what that one left there.
  const late = openDevice(firstLook);
  // This device knows of attempt 1 while the cloud is at 2. Its retry confirms a check that is out
  // of date, so it only brings the device up to attempt 2 and buys nothing.
  await retryGuideRequest(late.desk);
  expect(await listPaidGuides()).toEqual(before);
  expect(late.readShipment()).toMatchObject({ generationAttempt: 2 });

  // Now the device has seen attempt 2, so the same call counts as a confirmation of that one and
  // gets the guide.
  await retryGuideRequest(late.desk);
  expect(late.readShipment()).toMatchObject({ realGuideCreated: true, requiresProviderCheck: false });
  expect(await listPaidGuides()).toHaveLength(before.length + 1);
});

test("a guide made elsewhere is marked, unless Quorvi's own came while somebody thought about it", async () => {
  const order = await takeQuotedOrder();
  const { desk, questions, notices, readShipment } = openDevice(order);
  // Only asks. The answer is given after another device has got a guide, so the action has to go
  // by the cloud's order, as this device's copy has none yet.
  markGuideExternal(desk, order);
  await askForGuide(openDevice(order).desk, order);
  await questions[0]?.action?.();
  expect(notices).toEqual(["Este pedido ya tiene una guia registrada."]);
  expect(await cloud((store) => store.get("orders", order.id))).toMatchObject({
    shipping: { envios99: { guideNumber: expect.stringMatching(/^\d+$/), status: "guide_created" } },
  });

  const unguided = await takeQuotedOrder();
  const second = openDevice(unguided);
  markGuideExternal(second.desk, unguided);
  await second.questions[0]?.action?.();
  // Marking adds to the shipment and keeps its quote.
  expect(second.readShipment()).toMatchObject({ manualExternalGuide: true, quoteId: expect.any(String) });
  const logs = await cloud((store) => store.list("authorization_logs"));
  // There is one entry in all, so the marking that was turned down above left none.
  expect(logs).toMatchObject([[expect.any(String), { orderId: unguided.id, status: "completed" }]]);
  await askForGuide(second.desk, second.readOrder());
  expect(second.notices.at(-1)).toBe("Este pedido ya tiene una guia 99Envios asociada.");
  expect(readShipment()).not.toHaveProperty("manualExternalGuide");
});

test("a guide that 99Envios doesn't have can be voided, and the order gets another one", async () => {
  const order = await takeQuotedOrder();
  const { desk, questions, notices, readOrder, readShipment } = openDevice(order);
  await askForGuide(desk, order);
  const guideNumber = String(readShipment().guideNumber);
  // The second number belongs to another guide and has to outlast the voiding.
  desk.state.setState({ printedGuideNumbers: [guideNumber, "other"] });
  const running: string[] = [];
  // Records the order whose guide is being reset, and an empty text once that is over. A finished
  // reset therefore reads as the order's id followed by "".
  const tasks = createOrderTasks(({ guideReset }) => running.push(guideReset ?? ""));
  voidMissingGuideRecord(desk, tasks, readOrder());
  await questions[0]?.action?.();
  expect(notices.at(-1)).toContain(`99Envios sí tiene la guía ${guideNumber}.`);
  // Drops what the refused try recorded, so that the list below holds the second try alone.
  running.length = 0;

  await backend.database.change((draft) => {
    const shipment = findShipment(draft, guideNumber);
    if (shipment) saveShipment(draft, { ...shipment, state: "canceled" });
  });
  // The same question is answered again. The outcome changes because the carrier is asked when the
  // action runs, not when the question is put.
  await questions[0]?.action?.();
  expect(notices.at(-1)).toBe("Registro anulado. Ya puedes volver a cotizar y generar la guía.");
  expect(running).toEqual([order.id, ""]);
  expect(desk.state.getState().printedGuideNumbers).toEqual(["other"]);

  // Takes the order as the voiding left it. Its count of attempts goes on, so the new guide is
  // attempt 2 and not another 1.
  await askForGuide(desk, readOrder());
  expect(readShipment()).toMatchObject({ realGuideCreated: true, generationAttempt: 2 });
  expect(readShipment().guideNumber).not.toBe(guideNumber);
});
